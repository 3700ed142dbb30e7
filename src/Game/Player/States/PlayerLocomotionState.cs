using System.Numerics;

namespace Corvane.Game.Player.States;

public sealed class PlayerLocomotionState : IPlayerState
{
    public void Enter(PlayerManager player) { }

    public void Update(PlayerManager player)
    {
        PlayerLocomotion locomotion = player.Locomotion;
        locomotion.UpdateRecoveryTimer();
        if (player.LeavesGround())
        {
            return;
        }

        if (player.Animator is { IsExternalAnimationActive: true })
        {
            locomotion.StopImmediate();
            locomotion.ApplyGravityOnly(player.Gravity.StepVelocity);
            return;
        }

        if (!PlayerLocomotion.HasInput(player.Input.move) && locomotion.AnimationBlend < 0.01f)
        {
            player.StateMachine.ChangeState<PlayerIdleState>();
            return;
        }

        Vector3 direction = locomotion.CalculateMovement(player.Input.move, player.Input.analogMovement, player.IsRotationEnabled, player.Transform);
        locomotion.UpdateLean();
        player.Animator?.PlayLocomotion(locomotion.AnimationBlend);
        player.Animator?.UpdateLandingState();
        player.ApplyLean();
        locomotion.ApplyMovement(direction, player.Gravity.StepVelocity);
    }

    public void Exit(PlayerManager player) { }
}
