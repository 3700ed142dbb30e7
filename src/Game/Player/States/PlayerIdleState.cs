/*
 * Holds the player still until he leaves the ground or input sets him walking, and meanwhile lets
 * the lean fade and gravity work.
 */
namespace Corvane.Game.Player.States;

public sealed class PlayerIdleState : IPlayerState
{
    public void Enter(PlayerManager player)
    {
        player.Locomotion.StopImmediate();
        player.Animator?.PlayIdle();
    }

    public void Update(PlayerManager player)
    {
        player.Locomotion.UpdateRecoveryTimer();
        if (player.LeavesGround())
        {
            return;
        }

        // Input during recovery is passed over, not stored; if it is still held when recovery
        // ends, it starts the walk.
        if (PlayerLocomotion.HasInput(player.Input.move) && !player.Locomotion.IsInRecovery)
        {
            player.StateMachine.ChangeState<PlayerLocomotionState>();
            return;
        }

        if (player.Animator is { IsLanding: true })
        {
            player.Animator.PlayIdle();
        }

        player.Animator?.Rest(player.Time.FrameTime);
        player.Locomotion.DecayLean();
        player.ApplyLean();
        player.Locomotion.ApplyGravityOnly(player.Gravity.StepVelocity);
    }

    public void Exit(PlayerManager player) { }
}
