using Corvane.Engine.Animation;

namespace Corvane.Game.Player.States;

/// <summary>The short bending of the knees before the body leaves the ground.</summary>
public sealed class PlayerJumpState : IPlayerState
{
    private ClipState? _jumpAnimState;

    public void Enter(PlayerManager player)
    {
        player.PlaceFeet(false);
        _jumpAnimState = player.Animator?.PlayJump();
    }

    public void Update(PlayerManager player)
    {
        if (_jumpAnimState is { IsCurrent: false })
        {
            // A blow came in between, so the jump never comes.
            player.StateMachine.ChangeState<PlayerIdleState>();
            return;
        }

        if (_jumpAnimState != null && _jumpAnimState.NormalizedTime < player.Config.JumpLaunchTime)
        {
            player.Locomotion.ApplyGravityOnly(player.Gravity.StepVelocity);
            return;
        }

        player.Gravity.ApplyJumpVelocity();
        player.Ground?.ForceUngrounded();
        player.Animator?.PlayJumpSound();
        player.StateMachine.ChangeState<PlayerAirborneState>();
        player.StateMachine.Update();
    }

    public void Exit(PlayerManager player) => player.PlaceFeet(true);
}
