using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

/// <content>While people fight: he looks on from afar, cowers when it comes nearer, gets out of its way, and goes back to his place afterwards.</content>
public sealed partial class AmbientNPC
{
    /// <summary>He runs a little farther than he must.</summary>
    private const float Margin = 1.5f;

    /// <summary>Nearer than the first a fight frightens; from beyond the second it is something to look at.</summary>
    private const float Frightening = 6f, Calming = 7.5f;

    private const float FleeingSpeed = 3.4f, FleeingSeconds = 2.5f;

    /// <summary>How far a chair may stand from ground to walk on, how fast he gets there, and at which height nothing may be in between.</summary>
    private const float FromSeat = 1.3f, GettingUpSpeed = 1.6f, TableHeight = 0.6f;

    /// <summary>Somebody this near to his place has never left it.</summary>
    private const float AtPlace = 0.3f;

    /// <summary>Degrees by which he may look past the fight before he turns.</summary>
    private const float Sideways = 40f;

    /// <summary>Every so manieth one films.</summary>
    private const int Bold = 3;

    /// <summary>What those do who look on, and for how many seconds.</summary>
    private static readonly string[] s_looks = ["stand_point", "stand_cheer", "stand_folded", "stand_chin", "stand_watch", "stand_hips", "stand_lean", "stand_fist"];
    private const float LeastLook = 2.5f, MostLook = 7f;

    private double _takesSidesAt;
    private bool _isFleeing;
    private bool _isCowering;
    private double _fleesUntil;

    /// <summary>Where he gets out of its way.</summary>
    private Vector3 _refuge;

    /// <summary>The ground beside his chair, while he gets up from it.</summary>
    private Vector3? _ground;

    /// <summary>On his way back to where he always is.</summary>
    private bool _isReturning;

    /// <summary>Where he stands, or soon will while he runs out of a fight.</summary>
    internal Vector3 Stand => _isFleeing ? _refuge : Transform.Position;

    private bool IsAtPlace => PinnedAnchor != null && ClaimedPlace is { } place && Maths.Level(place.Position - Transform.Position).Length() < AtPlace;

    private bool IsSitting => !_isCowering && (_satAs == AmbientNPCState.Sit || (IsAtPlace && PinnedAnchor is SitAnchor));

    /// <summary>Told in every frame of a fight where it is, and how many metres around that belong to it.</summary>
    internal void Beware(Vector3 fight, float room)
    {
        if (CurrentState != AmbientNPCState.Scared || _agent == null || _clips == null)
        {
            return;
        }

        if (IsChild)
        {
            RunHome(fight, room);
            return;
        }

        Vector3 away = Maths.Level(Transform.Position - fight);
        float distance = away.Length();
        if (_ground is { } ground)
        {
            GetUp(ground);
        }
        else if (_isFleeing)
        {
            if (distance > room + Margin || Time.Now > _fleesUntil || _agent.RemainingDistance < NearestStop)
            {
                _isFleeing = false;
                _agent.ResetPath();
                Transform.Rotation = Maths.Turn(Maths.Yaw(-away));
                Cower(Object.Id % Bold != 0);
            }
        }
        else if (distance < room && CanLeave() && FindWayOut(fight, away, room, out Vector3 place) && _agent.SetDestination(place))
        {
            _refuge = place;
            Flee();
        }
        else if (_ground == null)
        {
            Watch(away, distance);
        }
    }

    private void Flee()
    {
        _isFleeing = true;
        _fleesUntil = Time.Now + FleeingSeconds;
        _agent!.MovesObject = true;
        _agent.IsStopped = false;
        _agent.Speed = FleeingSpeed;
        MotionClip run = Host.Animation.ClipOf("run");
        _clips!.Play(run, 0.15f).Speed = FleeingSpeed / MathF.Max(0.1f, run.GroundSpeed);
    }

    /// <summary>Whoever sits or stands at his work goes on with it until the fight comes near; the others turn to it.</summary>
    private void Watch(Vector3 away, float distance)
    {
        if (_isCowering ? distance > Calming : distance < Frightening && (!IsSitting || StandsUp()))
        {
            Cower(!_isCowering);
        }

        float yaw = Maths.Yaw(-away);
        bool isSitting = _satAs != null && !_isCowering;
        if (!_isCowering && !IsAtPlace && !isSitting && Object.Id % Bold != 0 && Time.Now >= _takesSidesAt)
        {
            TakeSides();
        }

        if (!IsAtPlace && !isSitting && MathF.Abs(Maths.DeltaAngle(Transform.Yaw, yaw)) > Sideways)
        {
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, _config!.rotationSpeed * Time.FrameTime);
        }
    }

    private void Cower(bool isAfraid)
    {
        _isCowering = isAfraid;
        if (isAfraid || Object.Id % Bold == 0 || !Object.IsActive)
        {
            Play(isAfraid ? _config!.scaredAnimationName : _config!.filmingAnimationName);
            return;
        }

        TakeSides();
    }

    /// <summary>Points, cheers, can't look any more: each in his own time, and soon something else.</summary>
    private void TakeSides()
    {
        _takesSidesAt = Time.Now + Host.ShowChance.Between(LeastLook, MostLook);
        _clips!.Play(Host.Animation.ClipOf(Host.ShowChance.Pick(s_looks)), 0.35f).NormalizedTime = Host.ShowChance.Between(0f, 1f);
    }

    /// <summary>Whether he stands on ground to walk on. From a chair he gets up first; behind a counter he is as safe as anywhere.</summary>
    private bool CanLeave()
    {
        Vector3 place = Transform.Position;
        if (_agent!.Warp(place))
        {
            return true;
        }

        if (Host.Navigation.Nearest(place, FromSeat, out Vector3 ground) && Maths.Level(ground - place) is var way
            && !Host.Physics.Ray(place + Vector3.UnitY * TableHeight, Maths.Normalize(way), way.Length(), Layers.Closed, out _))
        {
            _ground = ground;
            Cower(true);
        }

        return false;
    }

    /// <summary>Nobody crouches inside his bench: he steps before it first, or stays sitting where there is no room.</summary>
    private bool StandsUp()
    {
        const float BeforeSeat = 0.5f;
        _ground = Host.Navigation.Nearest(Transform.Position + Transform.Forward * BeforeSeat, BeforeSeat, out Vector3 ground) ? ground : null;
        return _ground != null;
    }

    private void GetUp(Vector3 ground)
    {
        Transform.Position = Maths.MoveToward(Transform.Position, ground, GettingUpSpeed * Time.FrameTime);
        if (Transform.Position == ground)
        {
            _ground = null;
            _agent!.Warp(ground);
        }
    }

    /// <summary>The fight is over: back to his stall or his chair, on foot.</summary>
    private void ReturnTo(Transform place)
    {
        StopWalking();
        _isReturning = true;
        Vector3 goal = Host.Navigation.Nearest(place.Position, FromSeat, out Vector3 ground) ? ground : place.Position;
        if (!_agent!.Warp(Transform.Position) || !_agent.SetDestination(goal))
        {
            EnterAnchor(PinnedAnchor!);
            return;
        }

        _leavesAt = Time.Now + SecondsToGetThere;
        CurrentState = AmbientNPCState.Walking;
        (_agent.MovesObject, _agent.IsStopped) = (true, false);
        _agent.Speed = _config!.minWalkSpeed;
        if (Gait is { } walk)
        {
            _clips!.Play(walk);
        }
    }

    private void GoBack()
    {
        if (_agent!.HasPath && _agent.RemainingDistance > Reach && Time.Now < _leavesAt)
        {
            if (Gait is { } walk)
            {
                _clips!.StateOf(walk).Parameter = _agent.Velocity.Length() / FullSpeed;
            }

            return;
        }

        EnterAnchor(PinnedAnchor!);
    }

    /// <summary>Straight away from the fight, else past it to one side; beside whoever stands there already.</summary>
    private bool FindWayOut(Vector3 fight, Vector3 away, float room, out Vector3 place)
    {
        away = away.LengthSquared() > 1e-4f ? Vector3.Normalize(away) : Transform.Forward;
        foreach (float turn in (ReadOnlySpan<float>)[0f, 18f, -18f, 50f, -50f, 100f, -100f])
        {
            Vector3 wanted = fight + Vector3.Transform(away, Maths.Turn(turn)) * (room + Margin + 0.3f);
            if (Host.Navigation.Nearest(wanted, 0.8f, out place) && Maths.Level(place - fight).Length() > room && _pool?.IsSomebodyAt(place, Elbowroom, this) != true && Host.Navigation.CanReach(Transform.Position, place))
            {
                return true;
            }
        }

        place = default;
        return false;
    }
}
