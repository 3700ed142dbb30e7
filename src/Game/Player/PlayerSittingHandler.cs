/*
 * Seats the player, after a walk to the chair or at once, and gets him up again, with a clip or at
 * once. Both ways in pass CanSit and end in Sit; both ways out end in Finish, which clears the
 * seat before it tells whoever waits. Initialize comes first: it hands over the body, the animator
 * and the mover that the rest works with, each of which may be null.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using ClipState = Corvane.Engine.Animation.ClipState;

namespace Corvane.Game.Player;

/// <summary>Seats the player on a chair and lets him stand up again.</summary>
public sealed class PlayerSittingHandler : Component
{
    /// <summary>From the chair to the seated body, in the chair's axes.</summary>
    public Vector3 SitPositionOffset;

    private CharacterBody? _controller;
    private PlayerAnimator? _animator;
    private PlayerAutoMover? _autoMover;

    private Routine? _rising;
    private Action? _onStoodUp;

    public bool IsSitting { get; private set; }

    public Transform? CurrentChair { get; private set; }

    public Action? OnSitStarted { get; set; }

    public Action? OnSitEnded { get; set; }

    public void Initialize(CharacterBody? controller, PlayerAnimator? animator, PlayerAutoMover? autoMover)
    {
        _controller = controller;
        _animator = animator;
        _autoMover = autoMover;
    }

    public void SitOnChair(Transform? chair, Action? onSeated)
    {
        if (!CanSit(chair, nameof(SitOnChair)))
        {
            // Called on refusal too, so whoever waits can go on; the call alone doesn't prove that
            // he took this chair.
            onSeated?.Invoke();
            return;
        }

        // Set from the start of the walk, while IsSitting stays false until Sit runs.
        CurrentChair = chair;
        _autoMover?.MoveToPosition(chair, () =>
        {
            Sit(chair!);
            onSeated?.Invoke();
        });
    }

    public void SitOnChairImmediate(Transform? chair)
    {
        if (CanSit(chair, nameof(SitOnChairImmediate)))
        {
            Sit(chair!);
        }
    }

    public void StandUp(Action? onStoodUp)
    {
        if (!IsSitting)
        {
            Log.Warning("[PlayerSittingHandler] StandUp called but player is not sitting!");
            onStoodUp?.Invoke();
            return;
        }

        // Everybody who asks is told once, also somebody who asks while the player is already getting up.
        _onStoodUp += onStoodUp;
        // IsSitting holds until Finish, so a second request during the clip gets this far; it only
        // joins the list and starts no second clip.
        if (_rising is { IsRunning: true })
        {
            return;
        }

        if (_animator?.PlayStandUp() is { } clip)
        {
            _rising = Run(Rise(clip));
        }
        else
        {
            Finish();
        }
    }

    public void ForceStandUp()
    {
        if (IsSitting)
        {
            Finish();
        }
    }

    private bool CanSit(Transform? chair, string operation)
    {
        if (chair == null)
        {
            Log.Warning($"[PlayerSittingHandler] {operation} called with null chair!");
            return false;
        }

        if (IsSitting)
        {
            Log.Warning("[PlayerSittingHandler] Player is already sitting!");
        }

        return !IsSitting;
    }

    private void Sit(Transform chair)
    {
        CurrentChair = chair;
        if (_controller != null)
        {
            _controller.Enabled = false;
        }

        // The offset turns with the chair: (0, 0, 0.5) lies half a unit along the chair's own z
        // axis, whichever way it faces.
        Transform.Place(chair.Position + chair.DirectionToWorld(SitPositionOffset), chair.Rotation);
        if (_controller != null)
        {
            _controller.Enabled = true;
        }

        IsSitting = true;
        OnSitStarted?.Invoke();
        _animator?.PlaySit();
    }

    /// <summary>A clip that is cut short ends the sitting as well.</summary>
    private IEnumerator Rise(ClipState clip)
    {
        while (clip.IsCurrent && clip.NormalizedTime < 1f)
        {
            yield return null;
        }

        Finish();
    }

    private void Finish()
    {
        // When ForceStandUp leads here, Rise may still be waiting; left running, it would call
        // Finish again.
        _rising?.Stop();
        CurrentChair = null;
        IsSitting = false;
        OnSitEnded?.Invoke();
        _animator?.ForceIdle(0.2f);
        // Emptied before the call, so a callback that asks to stand up again joins a new list.
        Action? told = _onStoodUp;
        _onStoodUp = null;
        told?.Invoke();
    }
}
