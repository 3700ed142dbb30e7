/*
 * Carries the player through the air, after a jump or a step off an edge, until he lands and goes
 * idle. Enter notes which of the two it was; Update moves the body, then looks for the landing,
 * and only then for the moment to start the fall clip.
 */
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Player.States;

public sealed class PlayerAirborneState : IPlayerState
{
    private bool _enteredFromJump;
    private bool _playingAirborne;
    private bool _hasLeftGround;
    private ClipState? _jumpAnimState;

    public void Enter(PlayerManager player)
    {
        // PlayerJumpState applies the jump velocity before it changes to this state; zero or less
        // means he came without a jump.
        _enteredFromJump = player.Gravity.VerticalVelocity > 0f;
        _playingAirborne = false;
        _hasLeftGround = false;
        player.PlaceFeet(false);
        player.Locomotion.BeginAirMovement(player.Transform);
        _jumpAnimState = _enteredFromJump ? player.Animator?.PlayJump() : null;
    }

    public void Update(PlayerManager player)
    {
        player.Gravity.Update(false);
        player.Locomotion.ApplyAirMovement(player.Input.move, player.IsRotationEnabled, player.Transform, player.Gravity.StepVelocity);
        player.Locomotion.DecayLean();
        player.ApplyLean();
        // Grounded may still be true just after take-off, so a landing counts only after a frame
        // off the ground, and not while he rises.
        if (!player.Grounded)
        {
            _hasLeftGround = true;
        }
        else if (_hasLeftGround && player.Gravity.VerticalVelocity <= 0f)
        {
            if (player.Ground is { JustLanded: true })
            {
                player.Animator?.PlayLandingSound();
                if (!IsBusy(player))
                {
                    player.Animator?.PlayLand();
                }
            }

            player.StateMachine.ChangeState<PlayerIdleState>();
            return;
        }

        if (!_playingAirborne && Falls(player) && player.Combat is not { CurrentState: PlayerState.Attacking })
        {
            _playingAirborne = true;
            player.Animator?.PlayFall();
        }
    }

    public void Exit(PlayerManager player) => player.PlaceFeet(true);

    private static bool IsBusy(PlayerManager player) =>
        player.Dodge is { IsDodging: true } || player.Stats is { IsKnockedDown: true } || player.Combat is { CurrentState: PlayerState.Attacking };

    /// <summary>
    /// After a jump the fall clip waits for the top of the arc or the end of the jump clip.
    /// </summary>
    private bool Falls(PlayerManager player) => _enteredFromJump
        ? player.Gravity.VerticalVelocity <= 0f || _jumpAnimState == null || _jumpAnimState.NormalizedTime >= 1f
        : player.Gravity.ShouldPlayFallAnimation;
}
