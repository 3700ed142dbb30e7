using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Those who run beside the player's car and put a hand in through its window. The interact key puts something into it; whoever
/// waits too long takes a page, and comes again for the rest. Then he falls back. Calls: when=start, 10s and so on for the seconds
/// of the drive, and what each hand says.
/// </summary>
[StepOrder(Frame = 11)]
public sealed class AtTheWindow : StepPart
{
    /// <summary>How far beside the middle of the car one runs, and how far before it the window is.</summary>
    private const float Aside = 1.5f, Ahead = 0.55f, Window = 0.8f, Sill = 1.42f;

    /// <summary>From where one comes, how much faster than the car, and from where one may be served.</summary>
    private const float From = -12f, ComesUp = 3.2f, FallsBack = 3.6f, Near = -2.5f;

    private const float Driving = 1f, Drop = 4f, Reaches = 5f, Shows = 1.6f;

    /// <summary>Whoever presses once more, out of joy, doesn't want to get off.</summary>
    private const double Joy = 1.0;

    /// <summary>Who comes, in turn.</summary>
    public List<WindowHand> hands = [];

    /// <summary>What they get, and what they take.</summary>
    public string gives = "bread";
    public string loses = "page";
    public string prompt = "GIVE_BREAD";

    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MoneyManager _money = null!;

    private readonly Trail _trail = new();
    private AskedSpot? _window;
    private double _servedAt = double.NegativeInfinity;
    private float _seconds;
    private int _told;

    /// <summary>Whether somebody holds out his hand.</summary>
    public bool IsAsked => Next != null;

    public int Served => hands.Count(static hand => hand.IsServed);

    private bool IsDriving => _ride.MountedVehicleKind == VehicleKind.Car && Step.IsOpen;

    private WindowHand? Next
    {
        get
        {
            for (int i = 0; i < hands.Count; i++)
            {
                if (hands[i] is { IsServed: false, IsBeside: true, Along: > Near })
                {
                    return hands[i];
                }
            }

            return null;
        }
    }

    protected override void OnStart()
    {
        Step.BelongToTown(Object);
        foreach (WindowHand hand in hands)
        {
            hand.runner!.AddHook(goals => Reach(goals, hand), 60);
        }

        _window = Interactable.Place<AskedSpot>(Object.Scene!, "Window", Transform.Position, 0f, spot =>
            (spot.interactionType, spot.IsUrgent, spot.IsForRiders, spot.Asked) = (InteractionType.INTERACT, true, true, Give));
        Clear();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!IsDriving || Player is not { } player || Time.FrameTime <= 0f)
        {
            _window?.Offer("");
            hands.ForEach(static hand => hand.runner!.Object.SetActive(false));
            return;
        }

        Transform car = player.Transform;
        _window!.Transform.Position = car.Position;
        if (_ride.Speed > Driving)
        {
            _seconds += Time.FrameTime;
            _trail.Add(car.Position);
            Tell();
        }

        foreach (WindowHand hand in hands)
        {
            if (hand.IsBeside)
            {
                Accompany(hand, car);
            }
            else if (!hand.IsServed && _seconds >= hand.after)
            {
                (hand.IsBeside, hand.Along, hand.Waits, hand.Reach) = (true, From, 0f, 0f);
            }
        }

        _window.Offer(Next != null || Time.Now - _servedAt < Joy ? prompt : "");
    }

    protected override void OnDestroy()
    {
        if (_window.IsAlive())
        {
            _window.Object.Destroy();
        }
    }

    private protected override void OnInterrupted() => Clear();

    private void Clear()
    {
        _trail.Clear();
        (_seconds, _told) = (0f, 0);
        foreach (WindowHand hand in hands)
        {
            (hand.IsBeside, hand.IsServed, hand.HasTaken) = (false, false, false);
            hand.runner!.Object.SetActive(false);
            DropThings(hand);
        }
    }

    private void Tell()
    {
        if (_told == 0)
        {
            _told = 1;
            Say("start");
        }
        else if (_seconds >= _told)
        {
            Say($"{_told++}s");
        }
    }

    private void Give()
    {
        if (Next is not { } hand)
        {
            return;
        }

        (hand.IsServed, _servedAt) = (true, Time.Now);
        Take(hand, gives);
        if (hand.pays > 0)
        {
            _money.AddCurrency(CurrencyType.Gold, hand.pays);
            _audio.PlaySFXAtPosition("Coin", hand.runner!.Transform.Position);
        }

        if (hand.thanks.Length > 0)
        {
            Say(hand.thanks);
        }
    }

    private void Take(WindowHand hand, string thing)
    {
        DropThings(hand);
        hand.Thing = HeldThing.Give(hand.runner!, thing, hand.isLeft ? Bone.RightHand : Bone.LeftHand);
        hand.Waits = 0f;
        _audio.PlaySFXAtPosition("Cloth", hand.runner!.Transform.Position);
    }

    private static void DropThings(WindowHand hand)
    {
        if (hand.Thing.IsAlive())
        {
            hand.Thing.Object.Destroy();
        }

        hand.Thing = null;
    }

    private void Accompany(WindowHand hand, Transform car)
    {
        float time = Time.FrameTime;
        bool leaves = hand.IsServed || hand.HasTaken;
        hand.Waits += hand.Along >= Ahead || leaves ? time : 0f;
        if (leaves)
        {
            hand.Along -= hand.Waits > Shows ? FallsBack * time : 0f;
        }
        else if (hand.Along < Ahead)
        {
            hand.Along = MathF.Min(Ahead, hand.Along + ComesUp * time);
            if (hand.Along >= Ahead && hand.says.Length > 0)
            {
                Say(hand.says);
            }
        }
        else if (hand.Waits > hand.stays)
        {
            hand.HasTaken = true;
            Take(hand, loses);
            Say("page");
        }

        hand.Reach = Maths.MoveToward(hand.Reach, hand.Along > Near ? 1f : 0f, Reaches * time);
        if (hand.Along < From)
        {
            // Whoever has only got a page comes again.
            (hand.IsBeside, hand.HasTaken) = (false, false);
            hand.runner!.Object.SetActive(false);
            DropThings(hand);
            return;
        }

        Place(hand, car);
    }

    private void Place(WindowHand hand, Transform car)
    {
        Vector3 place = _trail.Behind(car, -hand.Along, out Vector3 way);
        place += Vector3.Cross(Vector3.UnitY, way) * (hand.isLeft ? -Aside : Aside);
        if (Host.Physics.Ray(place + Vector3.UnitY * Drop * 0.5f, -Vector3.UnitY, Drop, Layers.Ground, out Hit ground))
        {
            place.Y = ground.Point.Y;
        }

        ClipPlayer runner = hand.runner!;
        runner.Transform.Place(place, Maths.Look(way));
        bool runs = _ride.Speed > Driving;
        if (!runner.Object.ActiveSelf || runs != hand.Runs)
        {
            runner.Object.SetActive(true);
            runner.Play(Host.Animation.ClipOf(runs ? "sprint" : "idle"), 0.2f);
            hand.Runs = runs;
        }
    }

    /// <summary>In through the window, and then up, for all to see.</summary>
    private void Reach(BodyGoals goals, WindowHand hand)
    {
        if (hand.Reach <= 0f || Player is not { } player)
        {
            return;
        }

        LimbGoal arm = hand.isLeft ? goals.RightHand : goals.LeftHand;
        Transform car = player.Transform, body = hand.runner!.Transform;
        Vector3 side = hand.isLeft ? -car.Right : car.Right;
        arm.Place = hand.IsServed || hand.HasTaken ? arm.Start + Vector3.UnitY * 0.5f + body.Forward * 0.15f : car.Position + side * Window + Vector3.UnitY * Sill + car.Forward * (hand.Along + 0.1f);
        arm.PlaceWeight = hand.Reach;
    }
}

/// <summary>A hand that comes in through the window of a car.</summary>
public sealed class WindowHand
{
    /// <summary>Whose it is.</summary>
    [MustBeSet] public ClipPlayer? runner;

    /// <summary>After so many seconds of driving he comes, and waits so many.</summary>
    public float after;
    public float stays = 2.4f;

    /// <summary>On which side of the car.</summary>
    public bool isLeft;

    /// <summary>What he pays, in gold.</summary>
    public int pays;

    /// <summary>The moments of the calls when he is there, and when he has got something.</summary>
    public string says = "";
    public string thanks = "";

    internal bool IsBeside { get; set; }

    internal bool IsServed { get; set; }

    internal bool HasTaken { get; set; }

    internal bool Runs { get; set; }

    internal float Along { get; set; }

    internal float Waits { get; set; }

    internal float Reach { get; set; }

    internal HeldThing? Thing { get; set; }
}
