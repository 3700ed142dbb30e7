using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Walkers who sit down, talk or look into a shop on their way, and go on after a while.</summary>
public sealed partial class AmbientNPC
{
    /// <summary>So near to his place he turns round; then he takes it, and what is left of the way with it.</summary>
    private const float Reach = 0.25f, Turned = 15f;

    private const float SettlePace = 0.7f, SettleTurn = 240f;

    /// <summary>Whoever isn't there by now has met too many people.</summary>
    private const float SecondsToGetThere = 14f;

    /// <summary>After a rest he has had enough of it for a while.</summary>
    private const float SecondsRested = 45f;

    /// <summary>Where he still settles down.</summary>
    private Transform? _seat;
    private Vector3 _cameFrom;
    private bool _isLeaving;
    private double _nextLook;
    private double _leavesAt;
    private bool _isWaiting;

    /// <summary>Where he stands or sits at the anchor that he has claimed.</summary>
    private Transform? ClaimedPlace => _claimed?.PlaceOf(this);

    private Quaternion FacingAt(Transform place) => _claimed?.FacingAt(place) ?? place.Rotation;

    private void LookForRest()
    {
        if (_pool == null || HasCompany || Time.Now < _nextLook)
        {
            return;
        }

        _nextLook = Time.Now + _config!.behaviorCheckInterval;
        bool wantsRest = Host.Chance.Happens(_config.behaviorAttachChance);
        if (_pool.FindRest(Transform.Position, _config.anchorSearchRadius, wantsRest) is not { } anchor || !anchor.TryClaim(this))
        {
            return;
        }

        _claimed = anchor;
        if (ClaimedPlace is { } place
            && NPCPathNavigation.TryCalculateCorners(Host.Navigation, Transform.Position, place.Position, _config.navMeshSampleRadius, _config.navMeshFloorTolerance, 0f, _corners)
            && Maths.Level(_corners.Corners[^1] - place.Position).Length() < Reach * 2f && _agent!.SetPath(_corners))
        {
            _next = -1;
            _leavesAt = Time.Now + SecondsToGetThere;
        }
        else
        {
            ReleaseAnchor();
        }
    }

    private void GoToRest()
    {
        if (ClaimedPlace is not { } place || Time.Now >= _leavesAt)
        {
            GoOnWalking();
        }
        else if (!_agent!.HasPath || _agent.RemainingDistance <= Reach)
        {
            _agent.ResetPath();
            float yaw = Maths.Yaw(Vector3.Transform(Vector3.UnitZ, FacingAt(place)));
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, _config!.rotationSpeed * Time.FrameTime);
            if (MathF.Abs(Maths.DeltaAngle(Transform.Yaw, yaw)) < Turned)
            {
                _leavesAt = Time.Now + _claimed!.StaySeconds(_config);
                _cameFrom = Transform.Position;
                EnterAnchor(_claimed);
            }
        }
    }

    private void GoOnWalking()
    {
        _nextLook = Time.Now + SecondsRested;
        ReleaseAnchor();
        SetTalking(false);
        EnterWalking();
    }

    /// <summary>Nobody jumps onto a bench, or off it.</summary>
    private void Settle()
    {
        if (_isLeaving)
        {
            Transform.Position = Maths.MoveToward(Transform.Position, _cameFrom, SettlePace * Time.FrameTime);
            if (Transform.Position == _cameFrom)
            {
                // He may have come to a halt a little farther on than he settled from.
                _agent?.Warp(_cameFrom);
                GoOnWalking();
            }

            return;
        }

        if (_seat is not { Object.IsDestroyed: false } seat)
        {
            return;
        }

        float yaw = Maths.Yaw(Vector3.Transform(Vector3.UnitZ, FacingAt(seat)));
        Transform.Position = Maths.MoveToward(Transform.Position, seat.Position, SettlePace * Time.FrameTime);
        Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, SettleTurn * Time.FrameTime);
        if (Transform.Position == seat.Position && MathF.Abs(Maths.DeltaAngle(Transform.Yaw, yaw)) < 0.1f)
        {
            _seat = null;
        }
    }

    /// <summary>Whoever came by himself goes by himself; one who waits for company stays longer when somebody joins him.</summary>
    private bool IsTimeToLeave()
    {
        if (IsPinned || Time.Now < _leavesAt)
        {
            return false;
        }

        if (_isWaiting && _claimed is { IsWaitingForCompany: false })
        {
            _isWaiting = false;
            _leavesAt = Time.Now + _claimed.StaySeconds(_config!);
            return false;
        }

        return true;
    }
}
