using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    /// <summary>A waypoint on the way counts as reached from here. Before the end of a path everybody stops where he likes, or they would all stand on one spot.</summary>
    private const float Passing = 0.9f, NearestStop = 0.3f, FarthestStop = 4.5f;

    private const float BeforeTaken = 1.8f, Berth = 0.8f, Elbowroom = 0.7f;

    /// <summary>Degrees. Whoever has to turn further stands still for it, until little is left.</summary>
    private const float FarTurn = 70f, NearTurn = 25f;

    /// <summary>How near the player may stand in his way before he waits, in metres.</summary>
    private const float Reserve = 0.85f;

    private const float LeastPatience = 1.2f, MostPatience = 3.5f, SlowestStep = 0.2f, AsideSpeed = 0.9f;

    /// <summary>How many of those who come to the end of a path look around before they turn.</summary>
    private const float ShareWhoStop = 0.4f;

    private const int MostFailures = 3;

    private readonly NavigationPath _corners = new();

    private Transform?[] _path = [];
    private bool _isForward;
    private int _reached;
    private int _next = -1;
    private float _walkSpeed;
    private float _lane;
    private float _waited;
    private float _patience;
    private float _stopsBefore;
    private bool _isTurning;
    private int _failures;

    /// <summary>So many degrees beside his face his feet may carry him.</summary>
    private const float MostShoulder = 25f;

    /// <summary>How fast he steps aside for somebody in this frame.</summary>
    private float _aside;

    /// <summary>Whether what he walks on is gone with its part of the town.</summary>
    public bool IsStranded => Array.Exists(_path, static waypoint => waypoint is { Object.IsDestroyed: true }) || PinnedAnchor is { IsDestroyed: true };

    /// <summary>Whoever stands on the waypoint keeps it; the others go on from where they are.</summary>
    private bool IsNextTaken => _agent!.RemainingDistance <= BeforeTaken && _pool?.IsSomebodyAt(_agent.Destination, Berth, this) == true;

    /// <summary>Whether the years have slowed him down.</summary>
    internal bool IsOld { get; set; }

    private Mixer? Gait => IsOld ? _config?.oldWalk ?? _config?.walk : _config?.walk;

    private float FullSpeed => IsOld && _config!.oldWalk != null ? _config.oldWalkFullSpeed : _config!.walkFullSpeed;

    /// <summary>Whether no way leads on from where he is.</summary>
    public bool IsLost => _failures > MostFailures;

    /// <summary>Whether he is walking right now.</summary>
    public bool IsUnderWay => _agent is { IsStopped: false, HasPath: true } && _agent.Velocity.LengthSquared() > SlowestStep * SlowestStep;

    /// <summary>Whether nothing keeps him where he is.</summary>
    internal bool CanStepAside => (CurrentState is AmbientNPCState.Walking or AmbientNPCState.Idle && !_isBarring) || StandsAbout;

    /// <summary>How fast he walks now, and when nobody is in his way.</summary>
    internal float Pace => _agent?.Velocity.Length() ?? 0f;

    internal float FullPace => _walkSpeed;

    private Vector3 Ahead => _agent is { HasPath: true } ? Maths.Level(_agent.NextCorner - Transform.Position) : Vector3.Zero;

    /// <summary>Lets somebody past, on whatever ground there is, and turns where his feet carry him.</summary>
    internal void StepAside(Vector3 speed)
    {
        const float TurnsWalking = 600f, TurnsStanding = 300f;
        bool isWalking = CurrentState == AmbientNPCState.Walking;
        Vector3 way = isWalking && _agent != null ? speed + _agent.Velocity : speed;
        Transform.Yaw = MathF.Abs(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(way))) > MostShoulder ? Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(way), (isWalking ? TurnsWalking : TurnsStanding) * Time.FrameTime) : Transform.Yaw;
        _hasStepped = true;
        (_aside, _backAt) = (speed.Length(), Time.Now + SecondsAside);
        Vector3 wanted = Transform.Position + speed * Time.FrameTime;
        Transform.Position = Host.Navigation.Nearest(wanted, Elbowroom, out Vector3 ground) ? ground : wanted;
    }

    private void EnterWalking()
    {
        StopWalking();
        CurrentState = AmbientNPCState.Walking;
        if (Gait is { } walk && _clips != null)
        {
            _clips.Play(walk);
            _clips.StateOf(walk).Parameter = 0f;
        }

        if (_agent != null && _path.Length > 0)
        {
            _agent.MovesObject = true;
            _agent.Speed = _walkSpeed;
            StartLeg();
        }
    }

    private void StopWalking()
    {
        EndPause();
        _agent?.ResetPath();
        _next = -1;
        _waited = 0f;
        _failures = 0;
        _until = 0.0;
        _isTurning = false;
    }

    private void Walk()
    {
        if (_isReturning)
        {
            GoBack();
            return;
        }

        if (_isBarring)
        {
            StandInTheWay();
            return;
        }

        if (_agent == null || _path.Length == 0)
        {
            return;
        }

        if (_claimed != null)
        {
            GoToRest();
            if (CurrentState != AmbientNPCState.Walking)
            {
                return;
            }
        }
        else if (Leader is { } leader)
        {
            GoAlong(leader);
        }
        else
        {
            FollowPath();
        }

        _agent.IsStopped = Listens() || MustTurn() || MustWait() || _pool?.MustLetPass(this) == true || _pool?.IsClosedAhead(this) == true;
        LosePatience();
        KeepOutOfOthers();
        float share = Leader is { } beside ? PaceBeside(beside) : 1f;
        _agent.Speed = _walkSpeed * MathF.Min(share, _pool?.PaceAmongStrangers(this) ?? share);
        if (Gait is { } walk && _clips != null)
        {
            _clips.StateOf(walk).Parameter = MathF.Max(_agent.Velocity.Length(), _aside) / FullSpeed;
            Pause();
            _aside = 0f;
        }
    }

    /// <summary>Two in one body come apart at once, and as slowly as feet can follow.</summary>
    private void KeepOutOfOthers()
    {
        if (_pool?.PushOn(this) is { } push && push != Vector3.Zero
            && Host.Navigation.Nearest(Transform.Position + Maths.Normalize(push) * MathF.Min(push.Length(), AsideSpeed * Time.FrameTime), Elbowroom, out Vector3 ground))
        {
            Transform.Position = ground;
        }
    }

    private void FollowPath()
    {
        if (Time.Now < _until && _pool?.IsSomebodyAt(Transform.Position, Elbowroom, this) == true)
        {
            // Somebody else wants to stand here.
            _until = 0.0;
        }

        if (Time.Now >= _until)
        {
            if (_next < 0)
            {
                StartLeg();
            }
            else if (_agent!.RemainingDistance <= (IsEnd(_next) ? _stopsBefore : Passing) || IsNextTaken)
            {
                Arrive();
            }
            else
            {
                LookForRest();
            }
        }
    }

    private bool IsEnd(int waypoint) => waypoint == 0 || waypoint == _path.Length - 1;

    /// <summary>At most once a frame, or a path whose waypoints lie on one spot would never let go.</summary>
    private void Arrive()
    {
        _reached = _next;
        _next = -1;
        if (IsEnd(_reached) && Host.Chance.Happens(ShareWhoStop))
        {
            _agent!.ResetPath();
            _until = Time.Now + Host.Chance.Between(_config!.idleDurationMin, _config.idleDurationMax);
        }
        else
        {
            StartLeg();
        }
    }

    private void StartLeg()
    {
        int next = _reached + (_isForward ? 1 : -1);
        if (next < 0 || next >= _path.Length)
        {
            _isForward = !_isForward;
            next = _reached + (_isForward ? 1 : -1);
        }

        if (next < 0 || next >= _path.Length || _path[next] is not { Object.IsDestroyed: false } waypoint)
        {
            return;
        }

        if (NPCPathNavigation.TryCalculateCorners(Host.Navigation, Transform.Position, waypoint.Position, _config!.navMeshSampleRadius, _config.navMeshFloorTolerance, _lane, _corners)
            && _agent!.SetPath(_corners))
        {
            _next = next;
            _failures = 0;
            _patience = Host.Chance.Between(LeastPatience, MostPatience);
            _stopsBefore = Host.Chance.Between(NearestStop, FarthestStop);
        }
        else
        {
            _isForward = !_isForward;
            _failures++;
        }
    }

    private int NearestWaypoint(Vector3 place)
    {
        int nearest = 0;
        float least = float.PositiveInfinity;
        for (int i = 0; i < _path.Length; i++)
        {
            if (_path[i] is { } waypoint && Vector3.DistanceSquared(waypoint.Position, place) < least)
            {
                (nearest, least) = (i, Vector3.DistanceSquared(waypoint.Position, place));
            }
        }

        return nearest;
    }

    /// <summary>Where nobody gets past, not everybody waits for ever: after a while one turns back.</summary>
    private void LosePatience()
    {
        bool isHeldUp = _next >= 0 && !_isTurning && Time.Now >= _listensUntil && Time.Now >= _until && _agent!.Velocity.LengthSquared() < SlowestStep * SlowestStep;
        _waited = isHeldUp ? _waited + Time.FrameTime : 0f;
        if (_waited > _patience)
        {
            Leader?._company.Remove(this);
            Leader = null;
            _reached = _next;
            _next = -1;
            _isForward = !_isForward;
            _waited = 0f;
        }
    }

    private void FaceTheWay()
    {
        if (Ahead is var ahead && ahead.LengthSquared() > 0.01f)
        {
            Transform.Yaw = Maths.Yaw(ahead);
        }
    }

    private bool MustTurn()
    {
        Vector3 ahead = Ahead;
        if (ahead.LengthSquared() < 0.04f)
        {
            return _isTurning = false;
        }

        float left = MathF.Abs(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(ahead)));
        _isTurning = left > (_isTurning ? NearTurn : FarTurn);
        if (_isTurning && _agent!.Velocity.LengthSquared() < 0.04f)
        {
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(ahead), _config!.rotationSpeed * Time.FrameTime);
        }

        return _isTurning;
    }

    /// <summary>He goes round the player where there is room; where there is none he waits, and in the end turns back.</summary>
    private bool MustWait()
    {
        if (_players.PlayerTransform is not { } player || Ahead is var ahead && ahead == Vector3.Zero)
        {
            return false;
        }

        Vector3 between = player.Position - Transform.Position;
        bool isInTheWay = MathF.Abs(between.Y) < 1.5f && Maths.Level(between).LengthSquared() < Reserve * Reserve
            && Vector3.Dot(Maths.Normalize(Maths.Level(between)), Maths.Normalize(ahead)) > 0.5f;
        return isInTheWay;
    }
}
