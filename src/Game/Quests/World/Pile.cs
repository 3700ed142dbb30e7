using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Things that are carried one on the other. Each press of the interact key puts one more on the pile; forward walks the way by itself,
/// and sideways only keeps the balance, which each step upsets the more, the higher the pile. Whatever falls is carried on by those who
/// walk behind. Calls: a number, or its word, for each that is taken, when=level, lean, falls, half and nearly.
/// </summary>
[StepOrder(Late = 56)]
public sealed class Pile : StepPart
{
    private const string Source = "Pile";
    private const float Walks = 1.55f, TurnSpeed = 160f, Stride = 0.55f, Forward = 0.3f, Taking = 0.35f;

    /// <summary>How quickly a leaning pile leans farther, with so much more for each piece, and what a hand does against it.</summary>
    private const float Leans = 1.4f, AtLeast = 0.5f, ForEach = 0.12f, Steers = 2f, Fades = 1.4f;

    /// <summary>Each step shakes it by as much.</summary>
    private const float Jolt = 0.25f, JoltForEach = 0.08f;

    private const float Worrying = 0.55f, BetweenWorries = 7f, There = 1.2f;

    /// <summary>What one sees of it: so far aside and so many degrees, from piece to piece.</summary>
    private const float Aside = 0.011f, Tilts = 2.6f;

    public string piece = "brick";

    /// <summary>What lies on top of it all.</summary>
    public string top = "";
    public float thickness = 0.072f;
    public int most = 9;

    /// <summary>Where it is carried, as the town's plan names it, and from there.</summary>
    public string goalNear = "";
    public Vector3 goalAt;
    public string prompt = "WORK_PILE";

    [Inject] private QuestPlaces _places = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Transform> _pieces = [];
    private readonly Random _chance = new(12);
    private readonly Action<BodyGoals> _bringHands;
    private PlayerManager? _carrier;
    private HeldThing? _held;
    private Footpath? _way;
    private Transform _goal = null!;
    private Vector3 _from;
    private float _speed, _stride;
    private double _nextAt, _worriesAt;
    private int _told;
    private bool _isThere;

    public Pile() => _bringHands = goals => _held?.BringHands(goals);

    /// <summary>How many he carries.</summary>
    public int Count { get; private set; }

    /// <summary>From -1 to 1; beyond that the topmost falls.</summary>
    public float Lean { get; private set; }

    public bool IsCarried => _carrier.IsAlive();

    /// <summary>Whether he is on his way with it.</summary>
    public bool IsOnTheWay => _way != null;

    public override bool IsInHand => IsCarried;

    public override bool MayLeave => !IsCarried;

    public override Transform? Target => IsCarried ? _goal : Transform;

    internal override bool IsOffered => !IsOnTheWay;

    internal override bool HasKey => !_isThere && !IsOnTheWay && Count < most;

    internal override bool OnKey()
    {
        if (Time.Now < _nextAt || Player is not { Animator.Playback: { } body } player)
        {
            return false;
        }

        _nextAt = Time.Now + Taking;
        if (_carrier != player)
        {
            PutDown();
            _carrier = player;
            player.Hold(Source, PlayerFreedom.Walk);
            _held = HeldThing.Give(body, piece);
            if (_held != null)
            {
                _held.InBothHands = true;
                body.AddHook(_bringHands, 5);
            }
        }

        Count++;
        Show();
        _audio.PlaySFXAtPosition("Block", Transform.Position);
        Say(Count);
        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        _goal = World.Create("PileGoal", scene: Object.Scene).Transform;
        if (_places.Find(goalNear, goalAt) is { } spot)
        {
            _goal.Position = Host.Navigation.Nearest(spot.Position, 3f, out Vector3 ground) ? ground : spot.Position;
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_carrier == null)
        {
            return;
        }

        if (!_carrier.IsAlive() || _fights.IsCombatModeEnabled)
        {
            // Nobody fights with it: it lies at its corner again.
            PutDown();
            return;
        }

        Vector2 hands = _carrier.Input.move;
        bool walks = hands.Y > Forward && !_carrier.IsHeldBeside(Source);
        if (walks && _way == null)
        {
            SetOut(_carrier);
        }

        if (_way != null)
        {
            Walk(_carrier, walks);
            Balance(hands.X, walks);
        }
    }

    protected override void OnLateFrame()
    {
        if (!_held.IsAlive())
        {
            return;
        }

        Transform lowest = _held.Transform;
        Vector3 up = Vector3.UnitY, right = lowest.Right, place = lowest.Position;
        for (int i = 0; i < _pieces.Count; i++)
        {
            place += up * thickness + right * (Lean * Aside * (i + 1));
            _pieces[i].Place(place, lowest.Rotation * Maths.Turn(0f, 0f, -Lean * Tilts * (i + 1)));
        }
    }

    protected override void OnDisable()
    {
        PutDown();
        base.OnDisable();
    }

    private protected override void OnInterrupted()
    {
        PutDown();
        _isThere = false;
    }

    private void SetOut(PlayerManager player)
    {
        var way = new Footpath(player, TurnSpeed);
        if (!way.SetOut(_goal.Position))
        {
            Log.Error($"[Pile] No way leads from {player.Transform.Position} to '{goalNear}'.");
            PutDown();
            _isThere = true;
            Finish();
            return;
        }

        (_way, _from, _told) = (way, player.Transform.Position, 0);
        player.LookAhead();
        Say("level");
    }

    private void Walk(PlayerManager player, bool walks)
    {
        float speed = 0f;
        if (walks)
        {
            // On his way he needs no capsule: whoever stands there steps aside.
            SwitchBody(player, false);
            speed = _way!.Go(Walks);
        }

        player.Animator?.PlayLocomotion(speed);
        float left = Maths.Level(_goal.Position - player.Transform.Position).Length(), all = Maths.Level(_goal.Position - _from).Length();
        if (left < There || _way!.IsOver)
        {
            PutDown();
            _isThere = true;
            Finish();
        }
        else if (_told < 2 && left < all * (_told == 0 ? 0.55f : 0.25f))
        {
            Say(_told++ == 0 ? "half" : "nearly");
        }
    }

    private void Balance(float hand, bool walks)
    {
        float frame = MathF.Min(Time.FrameTime, 0.05f);
        _speed += (Leans * (AtLeast + ForEach * Count) * Lean + Steers * hand - Fades * _speed) * frame;
        _stride += walks ? frame : 0f;
        if (_stride >= Stride)
        {
            _stride = 0f;
            _speed += (2f * _chance.NextSingle() - 1f) * Jolt * (AtLeast + JoltForEach * Count);
        }

        Lean += _speed * frame;
        if (MathF.Abs(Lean) > Worrying && Time.Now >= _worriesAt)
        {
            _worriesAt = Time.Now + BetweenWorries;
            Say("lean");
        }

        if (MathF.Abs(Lean) >= 1f)
        {
            Fall();
        }
    }

    /// <summary>The last one comes back: somebody behind him has caught it.</summary>
    private void Fall()
    {
        Vector3 place = _pieces.Count > 0 ? _pieces[^1].Position : _held?.Transform.Position ?? Transform.Position;
        Host.Effects.Play("BreakPot", place, Vector3.UnitY);
        _audio.PlaySFXAtPosition("CrateBreak", place);
        (Count, Lean, _speed) = (Math.Max(1, Count - 1), 0f, 0f);
        Show();
        Say("falls");
    }

    private void Show()
    {
        int above = Count - 1 + (top.Length > 0 ? 1 : 0);
        while (_pieces.Count > 0 && (_pieces.Count > above || top.Length > 0))
        {
            _pieces[^1].Object.Destroy();
            _pieces.RemoveAt(_pieces.Count - 1);
        }

        while (_pieces.Count < above)
        {
            SceneObject stone = World.Create("Piece", scene: Object.Scene);
            stone.Add<MeshRenderer>().Meshes = [$"props/{(top.Length > 0 && _pieces.Count == above - 1 ? top : piece)}"];
            _pieces.Add(stone.Transform);
        }
    }

    private void PutDown()
    {
        if (_carrier.IsAlive())
        {
            _carrier.Release(Source);
            SwitchBody(_carrier, true);
            _carrier.Animator?.Playback?.RemoveHook(_bringHands);
        }

        if (_held.IsAlive())
        {
            _held.Object.Destroy();
        }

        foreach (Transform stone in _pieces)
        {
            stone.Object.Destroy();
        }

        _pieces.Clear();
        (_carrier, _held, _way, Count, Lean, _speed) = (null, null, null, 0, 0f, 0f);
    }

    private static void SwitchBody(PlayerManager player, bool isOn)
    {
        if (player.Get<CharacterBody>() is { } body)
        {
            body.Enabled = isOn;
        }
    }
}
