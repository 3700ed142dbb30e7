using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// Somebody whom the player takes along by the sleeve, and leaves where it suits him: at the place that the quest names as his
/// destination. Whoever comes willingly sits behind the player on his motorcycle. Calls: when=asks as the player comes, then come, stay, walks for what he has to say now and then on his way, and wrong at one of the other places.
/// </summary>
public sealed class ComesAlong : StepPart
{
    private const float TurnsDegrees = 420f, StepLength = 0.4f, HeelMetres = 1.1f, AsksWithinMetres = 6f;
    private const float WalkSpeed = 1.4f, RunSpeed = 7.8f, RunsFromSpeed = 2.6f;
    private const double SecondsBetweenTalks = 18.0;

    /// <summary>While they go he heads for a spot this far beyond his place, and makes up for each metre that he lags by so many metres a second.</summary>
    private const float AheadMetres = 0.7f, CatchUp = 2f, SlowestSpeed = 0.4f;

    /// <summary>Whoever is faded stays so until he stands so much farther beside the line.</summary>
    private const float StaysFaded = 1.3f;

    private const float BesideAhead = 0.35f;

    /// <summary>The room that somebody needs who walks beside another, and how high above the ground.</summary>
    private const float Room = 0.4f, Waist = 0.85f;

    /// <summary>The pavement beside a road is so much higher at most.</summary>
    private const float Kerb = 0.5f;

    /// <summary>How much slower or quicker than in their clip his steps may go, and which part of one he is ahead of the player's.</summary>
    private const float SlowestSteps = 0.7f, FastestSteps = 1.7f, OutOfStep = 0.3f;

    /// <summary>So far beside the saddle he stands who has got off.</summary>
    private const float OffSaddle = 0.95f;

    /// <summary>From the rider's hips to the feet of whoever sits behind him.</summary>
    private const float BehindRider = 0.42f, BelowRider = 0.84f;

    /// <summary>Three on one motorcycle sit closer.</summary>
    private const float BehindAnother = 0.34f;
    private const string Saddle = "ride";

    /// <summary>How near he has to be to a place, and those that don't suit him, named as his destination is.</summary>
    public float within = 4f;
    public List<string> wrongPlaces = [];

    /// <summary>Where exactly, from the place that his destination names.</summary>
    public Vector3 beside;

    /// <summary>Whether he comes by himself until the step is done, and how far beside the player he would like to walk.</summary>
    public bool isWilling;
    public float aside;
    public string take = "TAKE_SLEEVE", leave = "LEAVE_SLEEVE";

    /// <summary>What stands around him once he has got off for good.</summary>
    public SceneObject? luggage;

    [Inject] private QuestPlaces _places = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private PlacesBeside _besides = null!;
    [Inject] private Elbowroom _elbowroom = null!;

    private readonly HashSet<string> _said = [];

    /// <summary>How many sit between him and the rider.</summary>
    private int _before;
    private Footpath _way = null!;
    private SceneObject? _goal;
    private Vector3 _last;
    private string _gait = "";
    private WalksBeside? _beside;
    private double _talksAt;
    private bool _isThere, _hasAsked, _stands;

    public bool Comes { get; private set; }

    /// <summary>Whoever still waits to be fetched is nobody's company yet.</summary>
    public override bool IsUnderWay => Step.IsOpen && (isWilling || Comes);

    /// <summary>Whether he sits behind the player.</summary>
    public bool Rides { get; private set; }

    public override bool RidesAlong => Rides;

    public override bool MayLeave => !Comes || (isWilling && Step.IsDone);

    /// <summary>Where to take him, once he comes.</summary>
    public override Transform? Target => Comes ? _goal?.Transform : null;

    internal override bool HasKey => !_isThere && !isWilling;

    internal override bool OnlyStands => _gait.Length == 0;

    /// <summary>Whoever comes by himself needn't be asked, and walks before nobody's door with a sign.</summary>
    internal override bool IsOffered => !isWilling;

    internal override bool OnSpokenTo() => isWilling && (SayOnceToday("walks") || Say("walks"));

    internal override bool IsAwaited => Comes && HasKey && IsAt(Step.Spawn.protectNpcDestination, beside);

    internal override bool OnKey()
    {
        Comes = !Comes;
        _way.Clear();
        Show("");
        if (Comes)
        {
            // At the player's heels he would stand between him and the lens.
            WalkBeside();
            Offer(leave);
            SayOnce("come");
            return true;
        }

        LeaveSide();
        Offer(take);
        if (IsAt(Step.Spawn.protectNpcDestination, beside))
        {
            _isThere = true;
            Thing.Offer(Person.ShownName, InteractionType.DIALOGUE);
            Finish();
        }
        else
        {
            if (wrongPlaces.Exists(place => IsAt(place, default)))
            {
                Say("wrong");
            }
            else
            {
                SayOnce("stay");
            }
        }

        return true;
    }

    protected override void OnWake() => _way = new Footpath(this, TurnsDegrees);

    protected override void OnStart()
    {
        Step.BelongToTown(Object);
        if (_places.Find(Step.Spawn.protectNpcDestination, beside) is { } spot)
        {
            _goal = World.Create("Destination", scene: Object.Scene);
            _goal.Transform.Position = spot.Position;
        }

        if (Thing.IsDone && _goal != null)
        {
            // He has been brought there before the game was left.
            _isThere = true;
            Transform.Position = _elbowroom.Near(_goal.Transform.Position, Transform);
        }
        else if (!isWilling)
        {
            Offer(take);
        }
        else
        {
            WalkBeside();
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Person.figure?.IsInTheWay = Comes && !Rides && Player is { Transform.Position: var followed } && Host.Cameras.Main is { View.Position: var eye }
            && PlacesBeside.Covers(Transform.Position, eye, followed, Person.figure.IsInTheWay ? StaysFaded : 1f);
        Comes |= isWilling && Step.IsOpen;
        if (!_hasAsked && Step.IsOpen && IsPlayerWithin(AsksWithinMetres))
        {
            _hasAsked = true;
            Say("asks");
        }

        if (!Comes || Player is not { } player)
        {
            return;
        }

        if (isWilling && Time.Now >= _talksAt)
        {
            if (_talksAt > 0.0)
            {
                SayOnceToday("walks");
            }

            _talksAt = Time.Now + SecondsBetweenTalks;
        }

        SitBehind(isWilling && _ride.MountedVehicleKind == VehicleKind.Motorcycle && !IsHome);
        if (Rides)
        {
            // A talk on the way, or the next step, lets him stand up.
            Show(Saddle);
            return;
        }

        if (isWilling && Step.IsDone)
        {
            // He stays behind, and doesn't stand in what others have to say.
            Comes = false;
            _way.Clear();
            Show("");
            return;
        }

        // Where there is no room for two he walks behind.
        Vector3 place = player.Transform.Position, pace = _beside?.Velocity ?? Vector3.Zero;
        float ahead = 0f;
        bool isBeside = false;
        if (_beside?.Find(place, Transform.Position) is { } own)
        {
            Vector3 onward = own + Maths.Normalize(pace) * AheadMetres;
            ahead = pace != Vector3.Zero && HasRoom(place, onward) ? AheadMetres : 0f;
            isBeside = ahead > 0f || HasRoom(place, own);
            place = isBeside ? Host.Physics.OnGround(ahead > 0f ? onward : own, Kerb, Layers.Ground) : place;
        }

        if (Vector3.Distance(place, _last) > StepLength)
        {
            _last = place;
            if (isBeside && IsOpen(Transform.Position, place))
            {
                // Nothing is between them any more: no detour.
                _way.Clear();
            }

            _way.Add(place);
            _stands = false;
        }

        // Whoever has fallen behind catches up.
        float away = Vector3.Distance(place, Transform.Position);
        bool isGoing = pace != Vector3.Zero;
        float speed = isGoing ? _way.Go(Math.Clamp(pace.Length() + (away - (isBeside ? ahead : HeelMetres)) * CatchUp, SlowestSpeed, RunSpeed))
            : _stands ? _way.Go(WalkSpeed) : away < (isBeside ? StepLength : HeelMetres) ? 0f : _way.Go(Math.Clamp(away / HeelMetres * WalkSpeed, WalkSpeed, RunSpeed));
        if (speed <= 0f && !_stands && !isGoing)
        {
            // The player has stopped before somebody: he who comes after him doesn't stop in that one.
            _stands = true;
            if (_elbowroom.Near(Transform.Position, Transform) is var free && free != Transform.Position)
            {
                _way.Clear();
                _way.Add(free);
            }
        }

        Show(speed <= 0f ? "" : speed > RunsFromSpeed ? "run" : "walk");
        if (speed > 0f && Person.clips?.Current is { Clip: { GroundSpeed: > 0f } gait } steps)
        {
            steps.Speed = Math.Clamp(speed / gait.GroundSpeed, SlowestSteps, FastestSteps);
        }
    }

    /// <summary>He leans as the motorcycle does.</summary>
    protected override void OnLateFrame()
    {
        if (Rides && Player?.Object.GetBelow<MotorcycleRig>() is { playerSittingPosition: { } saddle } rig)
        {
            Transform bike = rig.Transform;
            Transform.Place(saddle.Position - bike.Forward * (BehindRider + _before * BehindAnother) - bike.Up * BelowRider, bike.Rotation);
        }
    }

    protected override void OnDestroy()
    {
        _goal?.Destroy();
        LeaveSide();
    }

    private void WalkBeside() => _besides.Join(_beside = new WalksBeside(Host, _besides, aside == 0f ? default : new Vector2(aside, BesideAhead)));

    private void LeaveSide()
    {
        if (_beside != null)
        {
            _besides.Leave(_beside);
            _beside = null;
        }
    }

    private protected override void OnInterrupted()
    {
        Comes = false;
        if (!isWilling)
        {
            LeaveSide();
        }
    }

    /// <summary>Several may stand together: the sign says who would come, or stay.</summary>
    private void Offer(string prompt) => Thing.Offer(Host.Texts.Get(prompt, values: [Person.ShownName]));

    /// <summary>Whoever takes him by the sleeve ten times hears it once.</summary>
    private void SayOnce(string moment)
    {
        if (_said.Add(moment))
        {
            Say(moment);
        }
    }

    /// <summary>Whether nothing stands in a place, nor between it and whoever he walks with, nor where he comes from.</summary>
    private bool HasRoom(Vector3 companion, Vector3 place) =>
        !Host.Physics.TouchesSphere(place + Vector3.UnitY * Waist, Room, Layers.Closed | (1 << Layers.Prop)) && IsOpen(companion, place) && IsOpen(_last, place);

    private bool IsOpen(Vector3 from, Vector3 to) =>
        Vector3.Distance(from, to) is var length && (length < 0.01f || !Host.Physics.Ray(from + Vector3.UnitY * Waist, (to - from) / length, length, Layers.Closed, out _));

    private bool IsAt(string place, Vector3 at) => _places.Find(place, at) is { } spot && Maths.Level(spot.Position - Transform.Position).Length() < within;

    private void SitBehind(bool rides)
    {
        if (rides == Rides)
        {
            return;
        }

        if (rides)
        {
            List<ComesAlong> others = [];
            World.FindAll(others);
            _before = others.Count(static other => other.Rides);
        }

        Rides = rides;
        _way.Clear();
        luggage?.SetActive(!rides && IsHome);
        if (Object.Get<CharacterBody>() is { } body)
        {
            body.Enabled = !rides;
        }

        // The camera looks through whatever stands before the player, and he is always before him.
        Person.figure?.StaysWhole = rides;
        Show(rides ? Saddle : "");
        if (!rides && Player is { } player)
        {
            GetOff(player.Transform.Position);
        }
    }

    /// <summary>Whether he is where he wanted to go. Between two parts of one way he keeps his seat.</summary>
    private bool IsHome
    {
        get
        {
            if (!Step.IsDone || Step.Quest is not { status: QuestStatus.Active } quest)
            {
                return Step.IsDone;
            }

            foreach (AdditionalQuestSpawn next in quest.additionalSpawns)
            {
                if (next.person == Step.Spawn.person && next.questObject == Step.Spawn.questObject && quest.GetObjective(next.tiedToObjectiveId) is { isCompleted: false })
                {
                    return false;
                }
            }

            return true;
        }
    }

    /// <summary>On the left, where the kerb is, or on the other side; never into what stands there.</summary>
    private void GetOff(Vector3 player)
    {
        Quaternion facing = Maths.Turn(Transform.Yaw);
        Vector3 saddle = Transform.Position with { Y = player.Y };
        _last = saddle;
        foreach (Vector3 way in (ReadOnlySpan<Vector3>)[new(-OffSaddle, 0f, 0f), new(OffSaddle, 0f, 0f), new(0f, 0f, -OffSaddle)])
        {
            Vector3 place = Host.Physics.OnGround(saddle + Vector3.Transform(way, facing), Kerb, Layers.Ground);
            if (way.X == 0f || (HasRoom(saddle, place) && Maths.Level(place - player).Length() > Room))
            {
                Transform.Place(place, facing);
                return;
            }
        }
    }

    private void Show(string gait)
    {
        bool isLost = gait.Length > 0 && _notices.Running == null && Person.clips is { } own && !own.IsPlaying(Host.Animation.ClipOf(gait));
        if (gait == _gait && !isLost)
        {
            return;
        }

        _gait = gait;
        if (Person.clips is not { } body)
        {
            return;
        }

        if (gait.Length > 0)
        {
            // Two who run beside each other don't lift the same leg at the same time.
            body.Play(Host.Animation.ClipOf(gait), ClipTransition.UsualFade).NormalizedTime = (Player?.Object.Get<ClipPlayer>()?.Current?.NormalizedTime ?? 0f) % 1f + OutOfStep;
        }
        else
        {
            body.Play(Person.rest);
        }
    }
}
