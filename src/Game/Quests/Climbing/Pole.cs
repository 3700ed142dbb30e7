/*
 * Lets the player climb a pole, either alone with fixed slips or along a swaying tower of figures.
 * OnKey binds the climber and clears the height; from then on OnFrame turns input into Height,
 * picks the clip and hands over to Slip or Build, depending on whether there are floors. Those two
 * set off a drop through _drops, which the following frames work off, or end the climb through
 * End. Lean is shared by the climber and the figures, so Build moves the figures before OnFrame
 * places the climber. LetGo undoes what OnKey did to the player and is the common way out for
 * finishing, interruption and disabling.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Climbing;

/// <summary>
/// A pole to climb: the interact key takes hold of it, and forward climbs. Alone one slides down from where the grease is, and after the
/// last time it is clear that nobody gets up there alone. Over the shoulders of others one climbs from floor to floor, and sideways keeps
/// the tower upright; when it falls, one is a floor lower. Calls: when=slide, falls, lean, and floor1, floor2 … for each pair of shoulders.
/// </summary>
public sealed class Pole : StepPart
{
    private const string Climbs = "climb_pole", Clings = "climb_cling";
    private const float ClimbSpeed = 1.15f, SlideSpeed = 5.5f, LeastForward = 0.3f;
    private const float WorryingLean = 0.55f, SecondsBetweenWorries = 7f;

    /// <summary>From one pair of shoulders to the next, and how far aside each stands when the tower leans.</summary>
    private const float FloorHeight = 1.43f, LeansAsideMetres = 0.17f, LeansDegrees = 4f;
    /// <summary>
    /// The first three are metres back from the pole: for a lone climber, for one on the tower, and
    /// for the figures themselves, who stand closer in than he does.
    /// </summary>
    private const float AtPole = 0.3f, Behind = 0.62f, Near = 0.34f, LensDegrees = 52f;
    private static readonly Vector3 s_eye = new(1.1f, 1.5f, -5.4f);

    /// <summary>How high he gets each time before he slides down.</summary>
    public List<float> slips = [];

    /// <summary>Who stands on whose shoulders, from below.</summary>
    public List<ClipPlayer> floors = [];
    public ClipTransition? stands;
    public string prompt = "WORK_CLIMB";

    /// <summary>What the step says while he climbs: which keys do it.</summary>
    [TextKey("Quest")] public string keys = "";

    [Inject] private AudioManager _audio = null!;

    private readonly Balance _balance = new(5);
    private Doubles? _doubles;
    private PlayerManager? _climber;
    /// <summary>
    /// Metres still to slide. While it is above zero, forward does nothing.
    /// </summary>
    private float _drops;
    private double _worriesAt;
    /// <summary>
    /// The highest floor announced so far. It doesn't sink with a fall, so climbing back to a floor
    /// doesn't announce it again.
    /// </summary>
    private int _floor;
    /// <summary>
    /// _moves tells which of the two clips is running, so that Move starts one only on a change.
    /// </summary>
    private bool _moves, _isOver;

    /// <summary>How high his feet are.</summary>
    public float Height { get; private set; }

    /// <summary>
    /// Slides and tower falls together. It outlasts letting go, and without a tower it is also the
    /// index of the next height in slips.
    /// </summary>
    public int Falls { get; private set; }

    public float Lean => _balance.Lean;

    public bool IsClimbing => _climber.IsAlive();

    public override bool IsInHand => IsClimbing;

    public override bool MayLeave => !IsClimbing;

    public override string Task => IsClimbing ? keys : "";

    internal override bool IsOffered => !IsClimbing;

    internal override bool HasKey => !_isOver;

    private bool HasTower => floors.Count > 0;

    internal override bool OnKey()
    {
        if (IsClimbing || Player is not { Animator.Playback: { } body } player)
        {
            return false;
        }

        _climber = player;
        HoldPlayer(player);
        player.SetExternalAnimationActive(true);
        player.PlaceFeet(false);
        SwitchBody(player, false);
        body.Play(Host.Animation.ClipOf(Clings), 0.2f);
        (Height, _drops, _moves) = (0f, 0f, false);
        HideDoubles();
        Look();
        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        foreach (ClipPlayer floor in floors)
        {
            floor.Play(stands);
        }

        HideDoubles();
        Show();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_climber.IsAlive())
        {
            _climber = null;
            return;
        }

        // A long frame counts as 0.05 seconds at most, so one frame climbs no more than about 0.06
        // m and slides no more than 0.275 m.
        float time = MathF.Min(Time.FrameTime, 0.05f);
        Vector2 hands = IsPlayerHeldByOthers ? Vector2.Zero : _climber.Input.move;
        bool climbs = _drops <= 0f && hands.Y > LeastForward;
        if (_drops > 0f)
        {
            float step = MathF.Min(_drops, SlideSpeed * time);
            (_drops, Height) = (_drops - step, MathF.Max(0f, Height - step));
        }
        else
        {
            Height += climbs ? ClimbSpeed * time : 0f;
        }

        Move(climbs);
        if (HasTower)
        {
            Build(hands.X, climbs, time);
        }
        else
        {
            Slip();
        }

        // Slip or Build may just have ended the climb, and then LetGo has already cleared the
        // climber.
        if (_climber != null)
        {
            Place(_climber.Transform);
            Look();
        }
    }

    protected override void OnDisable()
    {
        _doubles?.Show();
        LetGo();
        base.OnDisable();
    }

    /// <summary>
    /// Show comes after LetGo, so that the figures are placed with the balance already cleared.
    /// </summary>
    private protected override void OnInterrupted()
    {
        LetGo();
        (Falls, _isOver, _floor) = (0, false, 0);
        Show();
    }

    private void HideDoubles()
    {
        // The doubles are made once, and only for a tower. OnDisable shows them again, which is
        // why OnKey hides them anew.
        if (HasTower)
        {
            (_doubles ??= new Doubles(Object)).Hide();
        }
    }

    private void Slip()
    {
        // With slips of 2 and 3, he slides from 2 m to the ground, may climb again, slides from 3
        // m, and the step ends when he is back at 0.
        if (Falls < slips.Count && Height >= slips[Falls])
        {
            Falls++;
            _drops = Height;
            _audio.PlaySFXAtPosition("Skid", _climber!.Transform.Position);
            Say("slide");
        }
        else if (Falls == slips.Count && Height <= 0f)
        {
            End();
        }
    }

    private void Build(float hand, bool climbs, float time)
    {
        // Whole floors below his feet, capped at the number of figures: at 3 m it is 2, since 3 /
        // 1.43 is about 2.1.
        int floor = Math.Min(floors.Count, (int)(Height / FloorHeight));
        _balance.Steer(hand, floor + 2, climbs, time);
        if (MathF.Abs(Lean) > WorryingLean && Time.Now >= _worriesAt)
        {
            _worriesAt = Time.Now + SecondsBetweenWorries;
            Say("lean");
        }

        if (_balance.HasFallen)
        {
            _balance.Clear();
            Falls++;
            // One floor down, but never below the ground: from 2 m he drops to 0.57 m, from 1 m to
            // 0.
            _drops = MathF.Min(Height, FloorHeight);
            _audio.PlaySFXAtPosition("BodyRoll", _climber!.Transform.Position);
            Say("falls");
        }

        if (floor > _floor)
        {
            _floor = floor;
            Say($"floor{floor}");
        }

        Show();
        if (Height >= floors.Count * FloorHeight)
        {
            End();
        }
    }

    private void End()
    {
        _isOver = true;
        // LetGo sets Height back to 0 and forgets the climber, so nothing after it may rely on
        // either.
        LetGo();
        Finish();
    }

    private void Move(bool climbs)
    {
        if (climbs != _moves && _climber?.Animator?.Playback is { } body)
        {
            _moves = climbs;
            body.Play(Host.Animation.ClipOf(climbs ? Climbs : Clings), 0.12f);
        }
    }

    /// <summary>At the pole, or outside on the backs of the others.</summary>
    private void Place(Transform body)
    {
        // A fraction, not a whole floor, so he drifts aside smoothly as he climbs. At 2.86 m with
        // a Lean of 0.5 it is 2, which gives 0.17 m aside and 4 degrees of tilt, the same as Show
        // gives the figure with index 2.
        float floor = Height / FloorHeight;
        Vector3 place = Transform.Position - Transform.Forward * (HasTower ? Behind : AtPole) + Vector3.UnitY * Height;
        body.Place(place + Transform.Right * (HasTower ? Lean * LeansAsideMetres * floor : 0f), Transform.Rotation * Maths.Turn(0f, 0f, HasTower ? -Lean * LeansDegrees * floor : 0f));
    }

    private void Show()
    {
        for (int i = 0; i < floors.Count; i++)
        {
            // Shift and tilt grow with the index, so the lowest figure stays put and the tower
            // bends more the higher it gets.
            floors[i].Transform.Place(Transform.Position - Transform.Forward * Near + Vector3.UnitY * (FloorHeight * i) + Transform.Right * (Lean * LeansAsideMetres * i), Transform.Rotation * Maths.Turn(0f, 0f, -Lean * LeansDegrees * i));
        }
    }

    private void Look()
    {
        // The eye rises more slowly than the point it looks at: at the ground it is 0.4 m above
        // that point, at 3 m it is 0.5 m below, so the view tips upwards.
        Vector3 eye = Transform.Position + Vector3.Transform(s_eye, Transform.Rotation) + Vector3.UnitY * (Height * 0.6f);
        LookFrom(eye, Transform.Position + Vector3.UnitY * (1.1f + Height * 0.9f), LensDegrees);
    }

    private void LetGo()
    {
        if (_climber.IsAlive())
        {
            _climber.SetExternalAnimationActive(false);
            _climber.PlaceFeet(true);
            // He is set down 1.1 m from the pole before his body is switched back on and his
            // movement is reset.
            _climber.Transform.Place(Transform.Position - Transform.Forward * 1.1f, Transform.Rotation);
            SwitchBody(_climber, true);
            FreePlayer();
            _climber.ResetMovementState();
            _climber.ForceIdleAnimation(0.2f);
        }

        LookAway();
        (_climber, Height, _drops) = (null, 0f, 0f);
        _balance.Clear();
    }
}
