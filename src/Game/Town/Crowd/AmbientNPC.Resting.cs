using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    private const float RoomForPlayer = 0.95f, BackAgain = 0.1f;

    /// <summary>So long he leaves room for a vehicle that he has let past.</summary>
    private const double SecondsAside = 1.0;

    /// <summary>Slower than this nobody sees his feet glide, and faster he has been put somewhere.</summary>
    private const float Glides = 0.25f, Journey = 6f;

    private bool _hasEntered;

    /// <summary>Whether he has left his place to let somebody by, and isn't quite back; and whether he shows steps.</summary>
    private bool _hasStepped, _isStepping;
    private Vector3 _stoodAt;
    private double _backAt;

    private bool StandsAbout => CurrentState is AmbientNPCState.Chat or AmbientNPCState.Shop or AmbientNPCState.Pose && !_isLeaving && _seat == null && ClaimedPlace != null && _claimed is not PoseAnchor { isStall: true };

    private void EnterAnchor(AmbientAnchorBase anchor)
    {
        StopWalking();
        _claimed = anchor;
        _hasEntered = _hasStepped = _isStepping = false;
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
        if (_hasStepped)
        {
            Vector3 way = Maths.Level(wanted - Transform.Position);
            float yaw = Maths.Yaw(way.Length() > BackAgain ? way : Vector3.Transform(Vector3.UnitZ, FacingAt(home)));
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, SettleTurn * Time.FrameTime);
            _hasStepped = way.Length() > BackAgain || MathF.Abs(Maths.DeltaAngle(Transform.Yaw, yaw)) > 0.1f;
        }
    }

    /// <summary>Nobody glides: whoever comes to his place, leaves it or makes way there does it on his feet.</summary>
    private void ShowSteps()
    {
        float pace = Time.FrameTime > 0f ? Maths.Level(Transform.Position - _stoodAt).Length() / Time.FrameTime : 0f;
        _stoodAt = Transform.Position;
        if (_clips != null && Gait is { } walk && pace is > Glides and < Journey && CurrentState != AmbientNPCState.Sit)
        {
            if (!_isStepping)
            {
                _isStepping = true;
                _clips.Play(walk, 0.15f);
            }

            _clips.StateOf(walk).Parameter = pace / FullSpeed;
        }
        else if (_isStepping)
        {
            _isStepping = false;
            if (!_isLeaving)
            {
                GoOnResting();
            }
        }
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
            ShowSteps();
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
