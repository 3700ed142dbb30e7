using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Friends;

/// <content>Coming from a door, and leaving through one.</content>
public sealed partial class SocialNPC
{
    /// <summary>So near to its end a way is walked; the last step is a small one aside.</summary>
    private const float Arrived = 0.15f;

    /// <summary>Who can't get on for so long has arrived where he is.</summary>
    private const double LongestStand = 6.0;

    public float walkSpeed = 1.5f;

    /// <summary>The speed at which the walk is played as it was made.</summary>
    public float walkFullSpeed = 1.2885f;

    /// <summary>So long he waits for somebody who comes up to him.</summary>
    private const double Waits = 4.0;

    private Action? _arrived;
    private double _movedAt, _waitsUntil;

    /// <summary>Where he was going when somebody spoke to him.</summary>
    private (Vector3 Place, float Yaw, Action? Arrived)? _goesOn;

    public bool IsWalking { get; private set; }

    /// <summary>Walks to his place, and then looks where he is to look there. False if no way leads there.</summary>
    public bool WalkInTo(Vector3 place, float yaw, Action? arrived = null) => SetOut(place, yaw, arrived);

    /// <summary>Walks to a door. Whoever sent him takes him away there.</summary>
    public bool WalkToExitAndDespawn(Vector3 door, Action? arrived) => SetOut(door, Body.Yaw, arrived);

    private bool SetOut(Vector3 place, float yaw, Action? arrived)
    {
        if (agent == null || !Host.Navigation.Nearest(place, 2f, out Vector3 ground))
        {
            return false;
        }

        agent.Enabled = true;
        agent.Warp(Body.Position);
        agent.Speed = walkSpeed;
        if (!agent.SetDestination(ground) || agent.PathStatus != Engine.Navigation.PathStatus.Complete)
        {
            agent.Enabled = false;
            return false;
        }

        (_goesOn, _waitsUntil) = (null, 0.0);
        Leave();
        (IsWalking, _arrived, _restYaw, _wantedYaw, _movedAt) = (true, arrived, yaw, yaw, Time.Now);
        SetSolid(false);
        if (walkAnimation != null)
        {
            clips?.Play(walkAnimation);
        }

        return true;
    }

    internal override void Await() => _waitsUntil = Time.Now + Waits;

    private void StopOnWay()
    {
        if (IsWalking)
        {
            _goesOn = (agent!.Destination, _restYaw, _arrived);
            StopWalking();
            PlayRandomIdleAnimation();
        }
    }

    private void GoOn()
    {
        if (_goesOn is { } way)
        {
            _goesOn = null;
            SetOut(way.Place, way.Yaw, way.Arrived);
        }
    }

    private void Walk()
    {
        agent!.IsStopped = Time.Now < _waitsUntil;
        _movedAt = agent.IsStopped ? Time.Now : _movedAt;
        float speed = agent!.Velocity.Length();
        if (walkAnimation != null && clips != null)
        {
            clips.StateOf(walkAnimation).Parameter = speed / walkFullSpeed;
        }

        if (speed > 0.1f)
        {
            _movedAt = Time.Now;
        }

        if (agent.RemainingDistance > Arrived && Time.Now - _movedAt < LongestStand)
        {
            return;
        }

        Action? arrived = _arrived;
        StopWalking();
        PlayRandomIdleAnimation();
        arrived?.Invoke();
    }

    private void StopWalking()
    {
        (IsWalking, _arrived) = (false, null);
        if (agent is { IsDestroyed: false })
        {
            agent.Enabled = false;
        }

        SetSolid(true);
    }

    private void SetSolid(bool isSolid)
    {
        if (solid is { IsDestroyed: false })
        {
            solid.Enabled = isSolid;
        }
    }
}
