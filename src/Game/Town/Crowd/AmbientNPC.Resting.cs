using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    private bool _hasEntered;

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
        if (IsPinned && _seat != null)
        {
            Place(_seat.Position, FacingAt(_seat));
            Transform.Position = _seat.Position;
            _seat = null;
        }

        CurrentState = anchor.Activity;
        GoOnResting();
    }

    private void Rest()
    {
        Settle();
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
