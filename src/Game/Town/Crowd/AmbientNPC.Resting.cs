using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    private const float RoomForPlayer = 0.95f;

    /// <summary>So long he leaves room for a vehicle that he has let past.</summary>
    private const double SecondsAside = 1.0;

    private bool _hasEntered;
    private double _backAt;

    private bool StandsAbout => CurrentState is AmbientNPCState.Chat or AmbientNPCState.Shop or AmbientNPCState.Pose && !_isLeaving && _seat == null && ClaimedPlace != null && _claimed is not PoseAnchor { isStall: true };

    private void EnterAnchor(AmbientAnchorBase anchor)
    {
        StopWalking();
        _claimed = anchor;
        _hasEntered = false;
        _isLeaving = false;
        _isWaiting = anchor.IsWaitingForCompany;
        _seat = ClaimedPlace;

        // A seat is no ground to walk on, but others go round it.
        _agent?.MovesObject = false;
        if (IsPinned && !_isReturning && _seat != null)
        {
            Place(_seat.Position, FacingAt(_seat));
            Transform.Position = _seat.Position;
            _seat = null;
        }

        _isReturning = false;
        CurrentState = anchor.Activity;
        GoOnResting();
    }

    /// <summary>Who stands about makes room for a player who wants past, and comes back.</summary>
    private void StepAside()
    {
        if (!StandsAbout || Time.Now < _backAt || ClaimedPlace is not { } home || _players.PlayerTransform is not { } player)
        {
            return;
        }

        Vector3 away = Maths.Level(home.Position - player.Position), wanted = home.Position;
        float distance = away.Length();
        if (distance < RoomForPlayer)
        {
            away = distance > 0.05f ? away / distance : Vector3.Transform(Vector3.UnitX, home.Rotation);
            wanted += away * (RoomForPlayer - distance);
            wanted = Host.Physics.TouchesSphere(wanted + Vector3.UnitY * 0.9f, 0.2f, Layers.Closed) ? Transform.Position : wanted;
        }

        Transform.Position = Maths.MoveToward(Transform.Position, wanted, SettlePace * Time.FrameTime);
    }

    private void Rest()
    {
        if (Greets())
        {
            return;
        }

        if (!Plays())
        {
            Settle();
            StepAside();
        }

        if (_isLeaving)
        {
            return;
        }

        if (IsTimeToLeave())
        {
            _isLeaving = true;
            SetTalking(false);
            Play(_config!.idleAnimationName);
        }
        else if (Time.Now >= _until)
        {
            GoOnResting();
        }
    }

    private void GoOnResting()
    {
        AnchorAct act = _claimed!.NextAct(this, _config!, !_hasEntered);
        _hasEntered = true;
        _until = Time.Now + act.Seconds;
        SetTalking(act.IsTalking);
        if (act.Clip != null)
        {
            Play(act.Clip);
        }
    }
}
