using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests.Animals;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Things that are carried one on the other. Each press of the interact key puts one more on the pile; forward walks the way by itself,
/// and sideways only keeps the balance, which each step upsets the more, the higher the pile. Whatever falls is carried on by those who
/// walk behind. Here and there something stops him, and he has to hold still with it. Calls: a number, or its word, for each that is
/// taken, when=level, lean, falls, and what each stop says.
/// </summary>
[StepOrder(Late = 56)]
public sealed class Pile : StepPart
{
    private const float WalkSpeed = 1.55f, TurnSpeed = 160f, LeastForward = 0.3f, SecondsForEach = 0.35f;

    private const float WorryingLean = 0.55f, SecondsBetweenWorries = 7f, ThereWithinMetres = 1.2f, StopWithinMetres = 3.2f;

    /// <summary>The eye goes before him: from behind, his back would hide what he carries.</summary>
    private const float LensDegrees = 46f, ViewTurnRate = 3f, LensRoom = 0.35f;
    private const double LooksRoundEvery = 0.4;
    private const float DogsWithinMetres = 12f, DogsComeForSeconds = 25f;
    private const float FirstBehind = 1.9f, Between = 1.3f, Beside = 0.55f;
    private const int HookOrder = 60;

    /// <summary>Who stood where the pile lay comes along from there, and is in his place after so many metres.</summary>
    private const float StoodWithin = 15f, FallsInAfter = 5f;

    /// <summary>So near the goal nobody begins to worry: he would be heard when all is over.</summary>
    private const float AlmostThere = 15f;

    /// <summary>Where the lowest one lies, from his feet, and where his wrists are then.</summary>
    private const float High = 0.98f, Out = 0.42f, Apart = 0.11f, Wrist = 0.07f;
    private static readonly Vector3 s_eye = new(0.75f, 1.85f, 3.3f), s_looksAt = new(0f, 1.2f, 0.2f);

    /// <summary>How much larger the topmost is than the others, and how far the bubble runs in it and lies over its underside and before its middle, in sizes of a piece.</summary>
    private const float TopSize = 1.5f, Runs = 0.13f, BubbleHigh = 0.06f, BubbleOut = 0.045f;

    /// <summary>So many degrees one may look up or down at him, and to either side: from behind, nobody sees what he has to keep level.</summary>
    private const float Steepest = 25f, Farthest = 60f;

    /// <summary>What one sees of it: so far aside and so many degrees, from piece to piece.</summary>
    private const float Aside = 0.019f, Tilts = 3.2f;

    public string piece = "brick";

    /// <summary>What lies on top of it all, and what runs in it to the side that is higher: it is drawn larger, for it tells where to push.</summary>
    public string top = "";
    public string bubble = "";
    public float thickness = 0.09f;
    public float size = 1.25f;
    public int most = 9;

    /// <summary>Where it is carried, as the town's plan names it, and from there.</summary>
    public string goalNear = "";
    public Vector3 goalAt;
    public string prompt = "WORK_PILE";

    /// <summary>What the step says while he carries: which keys walk, and which keep the balance.</summary>
    [TextKey("Quest")] public string keys = "";

    /// <summary>Who comes along behind him, one after the other.</summary>
    public List<ClipPlayer> bearers = [];

    /// <summary>What stops him on his way.</summary>
    public List<PileStop> stops = [];

    [Inject] private QuestPlaces _places = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;

    private readonly List<Transform> _pieces = [];
    private readonly List<PersonFigure> _others = [];
    private readonly List<Vector3?> _stood = [];
    private readonly Trail _trail = new();
    private readonly Balance _balance = new(12);
    private readonly Action<BodyGoals> _carry;
    private PlayerManager? _carrier;
    private Footpath? _way;
    private Transform _goal = null!;
    private Transform? _onTop, _bubble;
    private Vector2 _looks;
    private float _yaw, _aside, _stands, _pace, _walked;
    private double _looksRoundAt;
    private double _nextAt, _worriesAt;
    private int _stop;
    private bool _isThere;

    public Pile() => _carry = Carry;

    /// <summary>How many he carries.</summary>
    public int Count { get; private set; }

    /// <summary>From -1 to 1 as one sees it who looks at him; beyond that the topmost falls.</summary>
    public float Lean => _balance.Lean;

    public bool IsCarried => _carrier.IsAlive();

    /// <summary>Whether he is on his way with it.</summary>
    public bool IsOnTheWay => _way != null;

    /// <summary>Whether something has stopped him, and he only has to keep the balance.</summary>
    public bool IsStopped => _stands > 0f;

    public override bool IsUnderWay => IsCarried;

    public override bool MayLeave => !IsCarried;

    public override Transform? Target => IsCarried ? _goal : Transform;

    public override string Task => IsCarried ? keys : "";

    internal override bool IsOffered => !IsOnTheWay;

    internal override bool HasKey => !_isThere && !IsOnTheWay && Count < most;

    internal override bool OnKey()
    {
        if (Time.Now < _nextAt || Player is not { Animator.Playback: { } body } player)
        {
            return false;
        }

        _nextAt = Time.Now + SecondsForEach;
        if (_carrier != player)
        {
            PutDown();
            _carrier = player;
            HoldPlayer(player, PlayerFreedom.Walk);
            body.AddHook(_carry, HookOrder);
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
        _stands = MathF.Max(0f, _stands - Time.FrameTime);
        bool walks = hands.Y > LeastForward && !IsStopped && !IsPlayerHeldByOthers;
        if (walks && _way == null)
        {
            SetOut(_carrier);
        }

        if (_way != null)
        {
            Walk(_carrier, walks);
            Steer(hands.X, walks);
        }
    }

    protected override void OnLateFrame()
    {
        if (!_carrier.IsAlive())
        {
            return;
        }

        View(_carrier.Transform);

        Transform body = _carrier.Transform;
        Vector3 up = Vector3.UnitY, left = -body.Right, place = HandsOf(body) - up * thickness;
        for (int i = 0; i < _pieces.Count; i++)
        {
            place += up * thickness + left * (Lean * Aside * i);
            _pieces[i].Place(place, body.Rotation * Maths.Turn(0f, 0f, Lean * Tilts * i));
        }

        if (_bubble != null && _pieces.Count > 0)
        {
            Transform level = _pieces[^1];
            _bubble.Place(level.Position + Vector3.Transform(new Vector3(Math.Clamp(Lean, -1f, 1f) * Runs, BubbleHigh, BubbleOut) * size, level.Rotation), level.Rotation);
        }

        _onTop?.Place(place + up * thickness * 2f, body.Rotation * Maths.Turn(0f, 0f, Lean * Tilts * _pieces.Count));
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
            // From where he stands there is none: they lie at their corner again.
            Log.Warning($"[Pile] No way leads from {player.Transform.Position} to '{goalNear}'.");
            PutDown();
            return;
        }

        (_way, _stop, _stands) = (way, 0, 0f);

        // Whoever has both hands full opens no doors on his way.
        _placesInReach.AreClosed = true;
        ShowBearers(true);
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
            speed = _way!.Go(WalkSpeed);
        }

        player.Animator?.PlayLocomotion(speed);
        Bring(player.Transform, speed);
        if (Maths.Level(_goal.Position - player.Transform.Position).Length() < ThereWithinMetres || _way!.IsOver)
        {
            PutDown();
            _isThere = true;
            Finish();
        }
        else if (_stop < stops.Count && Maths.Level(Transform.Position + stops[_stop].at - player.Transform.Position).Length() < StopWithinMetres)
        {
            Stop(player, stops[_stop++]);
        }
    }

    /// <summary>A wall walks through the town: whoever has a brick goes where he has gone.</summary>
    private void Bring(Transform first, float speed)
    {
        _trail.Add(first.Position);
        _walked += speed * Time.FrameTime;
        for (int i = 0; i < bearers.Count; i++)
        {
            Vector3 place = _trail.Behind(first, FirstBehind + i * Between, out Vector3 way) + Vector3.Cross(Vector3.UnitY, way) * (i % 2 == 0 ? Beside : -Beside);
            if (_stood[i] is { } stood && _walked < FallsInAfter)
            {
                place = Vector3.Lerp(stood, place, _walked / FallsInAfter);
                way = Maths.Level(place - bearers[i].Transform.Position) is var step && step.Length() > 0.001f ? step : bearers[i].Transform.Forward;
            }

            bearers[i].Transform.Place(place, Maths.Look(way));
            if (speed != _pace)
            {
                bearers[i].Play(Host.Animation.ClipOf(speed > 0f ? "walk" : "idle"), 0.2f);
            }
        }

        _pace = speed;
    }

    private void ShowBearers(bool areThere)
    {
        (_pace, _walked) = (-1f, 0f);
        _trail.Clear();
        _stood.Clear();
        foreach (ClipPlayer bearer in bearers)
        {
            bearer.Object.SetActive(areThere);
            _stood.Add(areThere && bearer.Get<PersonFigure>() is { } figure ? _questWorld.Relieve(figure.Person, Transform.Position, StoodWithin) : null);
            if (areThere && bearer.GetBelow<HeldThing>(true) == null)
            {
                HeldThing.Give(bearer, piece);
            }
        }
    }

    private void Stop(PlayerManager player, PileStop stop)
    {
        _stands = stop.seconds;
        Say(stop.says);
        if (stop.adds.Length > 0 && _onTop == null)
        {
            _onTop = Stone(stop.adds);
        }

        if (stop.hasDogs)
        {
            Run(Lead(player, stop.seconds));
        }
    }

    /// <summary>Those who have sat in his way come along.</summary>
    private IEnumerator Lead(PlayerManager player, float after)
    {
        yield return Wait.Seconds(after - 0.5f);
        List<Dog> dogs = [];
        World.FindAll(dogs);
        foreach (Dog dog in dogs)
        {
            if (player.IsAlive() && Vector3.Distance(dog.Transform.Position, player.Transform.Position) < DogsWithinMetres)
            {
                dog.Come(DogsComeForSeconds);
            }
        }
    }

    private static Vector3 HandsOf(Transform body) => body.Position + Vector3.UnitY * High + body.Forward * Out;

    /// <summary>Both hands under the lowest one.</summary>
    private void Carry(BodyGoals goals)
    {
        if (_carrier is not { Transform: { } body })
        {
            return;
        }

        Vector3 under = HandsOf(body) - Vector3.UnitY * 0.02f;
        (goals.RightHand.Place, goals.RightHand.PlaceWeight) = (under + body.Right * Apart - body.Forward * Wrist, 1f);
        (goals.LeftHand.Place, goals.LeftHand.PlaceWeight) = (under - body.Right * Apart - body.Forward * Wrist, 1f);
    }

    private void View(Transform body)
    {
        if (!IsLookedAt)
        {
            _yaw = body.Yaw;
        }

        if (!IsLookedAt || Time.Now >= _looksRoundAt)
        {
            _looksRoundAt = Time.Now + LooksRoundEvery;
            _aside = FindFreeSide(body);
            _yaw = IsLookedAt ? _yaw : body.Yaw + _aside;
        }

        _yaw += Maths.DeltaAngle(_yaw, body.Yaw + _aside) * (1f - MathF.Exp(-ViewTurnRate * Time.FrameTime));
        PlayerInputs input = _carrier!.Input;
        _looks += input.look * (input.IsMouse ? 1f : Time.FrameTime);
        _looks = Vector2.Clamp(_looks, new Vector2(-Farthest, -Steepest), new Vector2(Farthest, Steepest));
        Vector3 middle = MiddleOf(body, _yaw + _looks.X, out Vector3 way);
        way = Vector3.Transform(way, Quaternion.CreateFromAxisAngle(Maths.Normalize(Vector3.Cross(Vector3.UnitY, way)), -_looks.Y * Maths.DegreesToRadians));
        LookFrom(middle + Maths.Normalize(way) * Room(middle, way), middle, LensDegrees);
    }

    /// <summary>Beside a parked car, or with somebody right before him, he is seen from a little round: so many degrees from straight ahead.</summary>
    private float FindFreeSide(Transform body)
    {
        const float Step = 25f, Most = 50f, WorthStaying = 0.4f, PersonInWay = 2.5f;
        _others.Clear();
        World.FindAll(_others);
        float best = 0f, most = float.MinValue;
        for (float aside = -Most; aside <= Most; aside += Step)
        {
            Vector3 middle = MiddleOf(body, body.Yaw + aside, out Vector3 way);
            float worth = Room(middle, way) - 0.006f * MathF.Abs(aside) + (aside == _aside ? WorthStaying : 0f);
            for (int i = 0; i < _others.Count; i++)
            {
                worth -= _others[i].Object.IsActive && IsBetween(Maths.Level(_others[i].Transform.Position - middle), Maths.Level(way)) ? PersonInWay : 0f;
            }

            (best, most) = worth > most ? (aside, worth) : (best, most);
        }

        return best;
    }

    private static bool IsBetween(Vector3 person, Vector3 way)
    {
        const float HalfWide = 0.75f, Himself = 0.35f, BehindLens = 0.4f;
        float far = Vector3.Dot(person, Maths.Normalize(way));
        return person.Length() > Himself && far > 0f && far < way.Length() + BehindLens && (person - Maths.Normalize(way) * far).Length() < HalfWide;
    }

    private static Vector3 MiddleOf(Transform body, float yaw, out Vector3 way)
    {
        Quaternion turn = Maths.Turn(yaw);
        Vector3 middle = body.Position + Vector3.Transform(s_looksAt, turn);
        way = body.Position + Vector3.Transform(s_eye, turn) - middle;
        return middle;
    }

    private float Room(Vector3 middle, Vector3 way) =>
        Host.Physics.SweepSphere(middle, LensRoom, way, way.Length(), Layers.Closed, out Hit wall) ? wall.Distance : way.Length();

    private void Steer(float hand, bool walks)
    {
        // He is seen from the front; whoever has turned the view behind him pushes to the side that he sees, too.
        bool isFromBehind = _carrier != null && MathF.Abs(Maths.DeltaAngle(_carrier.Transform.Yaw, _yaw + _looks.X)) > 90f;
        _balance.Steer(isFromBehind ? -hand : hand, Count, walks, Time.FrameTime);
        if (MathF.Abs(Lean) > WorryingLean && Time.Now >= _worriesAt && Maths.Level(_goal.Position - _carrier!.Transform.Position).Length() > AlmostThere)
        {
            _worriesAt = Time.Now + SecondsBetweenWorries;
            Say("lean");
        }

        if (_balance.HasFallen)
        {
            Fall();
        }
    }

    /// <summary>The last one comes back: somebody behind him has caught it.</summary>
    private void Fall()
    {
        Vector3 place = _pieces.Count > 0 ? _pieces[^1].Position : Transform.Position;
        Host.Effects.Play("BreakPot", place, Vector3.UnitY);
        _audio.PlaySFXAtPosition("CrateBreak", place);
        Count = Math.Max(1, Count - 1);
        _balance.Clear();
        Show();
        Say("falls");
    }

    private void Show()
    {
        int above = Count + (top.Length > 0 ? 1 : 0);
        while (_pieces.Count > 0 && (_pieces.Count > above || top.Length > 0))
        {
            _pieces[^1].Object.Destroy();
            _pieces.RemoveAt(_pieces.Count - 1);
        }

        while (_pieces.Count < above)
        {
            bool isTop = top.Length > 0 && _pieces.Count == above - 1;
            _pieces.Add(Stone(isTop ? top : piece, isTop ? TopSize : 1f));
        }

        _bubble ??= bubble.Length > 0 ? Stone(bubble, TopSize) : null;
    }

    private Transform Stone(string mesh, float larger = 1f)
    {
        SceneObject stone = World.Create("Piece", scene: Object.Scene);
        stone.Add<MeshRenderer>().Meshes = [$"props/{mesh}"];
        stone.Transform.LocalScale = Vector3.One * size * larger;
        return stone.Transform;
    }

    private void PutDown()
    {
        if (IsOnTheWay)
        {
            _placesInReach.AreClosed = false;
        }

        if (_carrier.IsAlive())
        {
            FreePlayer();
            SwitchBody(_carrier, true);
            _carrier.Animator?.Playback?.RemoveHook(_carry);
        }

        ShowBearers(false);
        _onTop?.Object.Destroy();
        _bubble?.Object.Destroy();

        LookAway();

        foreach (Transform stone in _pieces)
        {
            stone.Object.Destroy();
        }

        _pieces.Clear();
        (_carrier, _way, _onTop, _bubble, Count, _looks) = (null, null, null, null, 0, default);
        _balance.Clear();
    }
}

/// <summary>Something on the way of whoever carries a pile.</summary>
public sealed class PileStop
{
    /// <summary>Where, from the place where the pile lay, and for how many seconds.</summary>
    public Vector3 at;
    public float seconds = 3f;

    /// <summary>The moment of its call.</summary>
    public string says = "";

    /// <summary>What is stuck into the pile meanwhile.</summary>
    public string adds = "";

    /// <summary>Whether dogs sit there, who come along afterwards.</summary>
    public bool hasDogs;
}
