using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Something on wheels that the player pushes straight ahead, so many metres. The interact key takes hold of it and lets it go, forward
/// pushes, sideways and a look to the side steer, and one wheel pulls to the left all the way. Where it is wanted it stops by itself. Calls: when=one, two and
/// so on as the way goes by, and stands for whoever thinks too long.
/// </summary>
public sealed class Trolley : StepPart
{
    /// <summary>Metres a second forward and back, and how quickly it gets there.</summary>
    private const float PushSpeed = 2.1f, PullSpeed = 0.9f, PushAcceleration = 3f;

    /// <summary>Degrees a second that a hand steers and that the wheel pulls, and how quickly it comes round to where the player looks.</summary>
    private const float SteersDegrees = 62f, DriftsDegrees = 9f, FollowsDegrees = 160f;

    /// <summary>Whoever has steered it by so many degrees knows how.</summary>
    private const float LearntDegrees = 25f;

    /// <summary>The wheel pulls no farther from the right way than this. Whatever it runs against turns it back, so many degrees a second.</summary>
    private const float StraysDegrees = 30f, TurnsBackDegrees = 70f;

    /// <summary>The room that its load needs, where it is, and how far ahead it must be free.</summary>
    private const float LoadRoom = 0.32f, LoadAhead = 0.75f, LoadHeight = 0.6f, LooksAhead = 0.12f;

    /// <summary>By so many degrees it gives way to what stands there. After so many seconds it has been wedged in for long enough, and gets through.</summary>
    private static readonly float[] s_slides = [0f, 35f, 70f, 95f];
    private const float Wedged = 4f;

    /// <summary>It stands against something when it gets less far than this share of its way.</summary>
    private const float LeastShareOfWay = 0.4f;

    private const float ThereWithinMetres = 1.6f;

    /// <summary>Whoever has pushed it past the place has brought it there, so far to either side. The last metres it rolls by itself, so fast and for so long at most.</summary>
    private const float PastWithinMetres = 6f, RollsSpeed = 3.4f;
    private const double RollsSeconds = 2.5;

    /// <summary>Where the hands hold it: so high, so far apart and ahead.</summary>
    private const float HandleHeight = 1.03f, HandleAside = 0.24f, HandleAhead = 0.39f;

    /// <summary>It squeaks each time it has rolled so far, and standing still it turns with this share of its steering.</summary>
    private const float MetresBetweenSqueaks = 0.62f, SteeringAtRest = 0.4f;
    private const double ThinksAfterSeconds = 7.0;

    /// <summary>One sees the trolley over his shoulder, and where it is going.</summary>
    private static readonly Vector3 s_eye = new(-0.95f, 1.95f, -3.5f), s_target = new(-0.1f, 1.15f, 3f);

    /// <summary>How far it has to come, from where it stands now; or so far beside the place that the quest names as its destination.</summary>
    public float way = 16f;
    public Vector3 beside;

    /// <summary>The shares of the way after which something is said.</summary>
    public List<float> tellsAfter = [];
    public string take = "PUSH_TROLLEY", leave = "LEAVE_TROLLEY";

    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private QuestPlaces _places = null!;

    private readonly Action<BodyGoals> _bringHands;
    private PlayerManager? _pusher;
    private Transform _goal = null!;
    private Vector3 _home;
    private float _speed, _rolled, _looksAside, _steered, _slid;
    private double _stoodSince, _rollsUntil;
    private int _told;
    private bool _isThere;

    public Trolley() => _bringHands = BringHands;

    public override bool IsUnderWay => Step.IsOpen;

    public bool IsPushed => _pusher != null;

    public override bool IsInHand => false;

    public override bool MayLeave => !IsPushed;

    public override Transform? Target => IsPushed ? _goal : null;

    internal override bool IsForTarget => false;

    internal override bool IsOffered => !_isThere;

    internal override bool HasKey => !_isThere;

    internal override bool OnKey()
    {
        if (IsPushed)
        {
            LetGo();
        }
        else if (Player is { IsMovingToPosition: false, IsHeldByOthers: false } player)
        {
            TakeHold(player);
        }

        return true;
    }

    protected override void OnStart()
    {
        _home = Transform.Position;
        _goal = World.Create("Goal", scene: Object.Scene).Transform;
        Vector3 place = _places.Find(Step.Spawn.protectNpcDestination, beside)?.Position ?? _home + Transform.Forward * way;
        way = Maths.Level(place - _home).Length();
        _goal.Position = Host.Navigation.Nearest(place, 3f, out Vector3 ground) ? ground : place;
        Step.BelongToTown(Object);
        Thing.Offer(take);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isThere && _rollsUntil > 0.0)
        {
            RollOn();
        }

        if (_pusher is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        if (!player.IsAlive() || _fights.IsCombatModeEnabled || IsPlayerHeldByOthers)
        {
            // Whoever needs his fists has let go of it.
            LetGo();
            return;
        }

        Push(player);
        Remark();
        Vector3 left = Maths.Level(_goal.Position - Transform.Position);
        if (left.Length() < ThereWithinMetres || (left.Length() < PastWithinMetres && Vector3.Dot(left, Maths.Level(_goal.Position - _home)) < 0f))
        {
            Arrive();
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LetGo();
    }

    protected override void OnDestroy()
    {
        _goal?.Object.Destroy();
    }

    private protected override void OnInterrupted()
    {
        LetGo();
        Transform.Position = _home;
        (_told, _isThere, _rollsUntil) = (0, false, 0.0);
    }

    private void TakeHold(PlayerManager player)
    {
        _pusher = player;
        (_speed, _looksAside, _stoodSince) = (0f, 0f, Time.Now);
        Explain(_steered < LearntDegrees);
        HoldPlayer(player);
        player.Get<CharacterBody>()!.Enabled = false;
        player.Transform.Place(Transform.Position, Transform.Rotation);
        player.Get<CharacterBody>()!.Enabled = true;
        player.LookAhead();
        Film();
        player.Animator?.Playback?.AddHook(_bringHands, 60);
        Thing.Offer(leave);
    }

    private void LetGo()
    {
        if (_pusher is not { } player)
        {
            return;
        }

        _pusher = null;
        Explain(false);
        LookAway();
        FreePlayer();
        if (player.IsAlive())
        {
            player.Animator?.Playback?.RemoveHook(_bringHands);
        }

        Thing.Offer(take);
    }

    private void Push(PlayerManager player)
    {
        PlayerInputs input = player.Input;
        float wanted = input.move.Y > 0f ? input.move.Y * PushSpeed : input.move.Y * PullSpeed;
        _speed = Maths.MoveToward(_speed, wanted, PushAcceleration * Time.FrameTime);
        float rolls = MathF.Abs(_speed) / PushSpeed;
        float off = Maths.DeltaAngle(player.Transform.Yaw, Maths.Yaw(Maths.Level(_goal.Position - Transform.Position)));
        _looksAside += input.look.X * (input.IsMouse ? 1f : Time.FrameTime);
        float follows = Math.Clamp(_looksAside, -FollowsDegrees * Time.FrameTime, FollowsDegrees * Time.FrameTime);
        _looksAside -= follows;
        float share = MathF.Max(SteeringAtRest, rolls) * Time.FrameTime, steers = input.move.X * SteersDegrees * share + follows;
        player.Transform.Yaw += steers - DriftsDegrees * rolls * Maths.Clamp01(1f - off / StraysDegrees) * share;
        if (_steered < LearntDegrees && (_steered += MathF.Abs(steers)) >= LearntDegrees)
        {
            Explain(false);
        }

        Vector3 from = player.Transform.Position;
        player.Get<CharacterBody>()?.Move((FindWay(player.Transform, off) * _speed - Vector3.UnitY * 2f) * Time.FrameTime);
        if (_speed > PullSpeed && Maths.Level(player.Transform.Position - from).Length() < _speed * Time.FrameTime * LeastShareOfWay)
        {
            player.Transform.Yaw += Math.Clamp(off, -TurnsBackDegrees * Time.FrameTime, TurnsBackDegrees * Time.FrameTime);
        }

        player.Animator?.PlayLocomotion(MathF.Abs(_speed));
        player.Show(player.Transform.Position + player.Transform.Forward * 5f);
        Transform.Place(player.Transform.Position, player.Transform.Rotation);
        Film();
        Squeak(MathF.Abs(_speed) * Time.FrameTime);
    }

    /// <summary>Straight on, or past whatever the load would run against: first on the side where the goal is.</summary>
    private Vector3 FindWay(Transform pusher, float goal)
    {
        Vector3 load = pusher.Position + Vector3.UnitY * LoadHeight + pusher.Forward * LoadAhead;
        foreach (float aside in _speed > 0f ? s_slides : [])
        {
            foreach (float side in (ReadOnlySpan<float>)[goal < 0f ? -aside : aside, goal < 0f ? aside : -aside])
            {
                Vector3 way = Vector3.Transform(pusher.Forward, Maths.Turn(side));
                if (!Host.Physics.TouchesSphere(load + way * LooksAhead, LoadRoom, Layers.Closed))
                {
                    _slid = MathF.Max(0f, _slid + (side == 0f ? -Time.FrameTime : Time.FrameTime));
                    return _slid < Wedged ? way : pusher.Forward;
                }
            }
        }

        return pusher.Forward;
    }

    private void Explain(bool isNew) => World.Find<LessonsUI>()?.Insist(isNew ? "push" : "");

    private void Film() => LookFrom(Transform.PointToWorld(s_eye), Transform.PointToWorld(s_target), 54f, 0.5f);

    private void Remark()
    {
        _stoodSince = MathF.Abs(_speed) > 0.1f ? Time.Now : _stoodSince;
        if (Time.Now - _stoodSince > ThinksAfterSeconds)
        {
            _stoodSince = Time.Now;
            Say("stands");
        }

        float share = 1f - Maths.Level(_goal.Position - Transform.Position).Length() / way;
        if (_told < tellsAfter.Count && share >= tellsAfter[_told])
        {
            Say(++_told);
        }
    }

    private void Arrive()
    {
        (_isThere, _rollsUntil) = (true, Time.Now + RollsSeconds);
        LetGo();
    }

    /// <summary>To where it stands from then on: the wheel knows the way after all.</summary>
    private void RollOn()
    {
        Vector3 left = _goal.Position - Transform.Position;
        float step = RollsSpeed * Time.FrameTime;
        if (left.Length() > step && Time.Now < _rollsUntil)
        {
            Transform.Position += Maths.Normalize(left) * step;
            float turn = Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(Maths.Level(_goal.Position - _home)));
            Transform.Yaw += Math.Clamp(turn, -SteersDegrees * Time.FrameTime, SteersDegrees * Time.FrameTime);
            Squeak(step);
            return;
        }

        _rollsUntil = 0.0;
        Finish();
    }

    private void Squeak(float metres)
    {
        _rolled += metres;
        if (_rolled >= MetresBetweenSqueaks)
        {
            _rolled = 0f;
            _audio.PlaySFXAtPosition("TrolleyWheel", Transform.Position);
        }
    }

    /// <summary>Both hands lie on the bar, wherever the clip has them.</summary>
    private void BringHands(BodyGoals goals)
    {
        goals.RightHand.Place = Transform.PointToWorld(new Vector3(HandleAside, HandleHeight, HandleAhead));
        goals.LeftHand.Place = Transform.PointToWorld(new Vector3(-HandleAside, HandleHeight, HandleAhead));
        goals.RightHand.PlaceWeight = goals.LeftHand.PlaceWeight = 1f;
    }
}
