/*
 * Walks and runs the player by his input. Each frame first rules out what keeps him from walking,
 * then lets Brake judge whether input was let go, and then calculates the movement, before the
 * lean, the clip and the step that follow from it.
 */
using System.Numerics;

namespace Corvane.Game.Player.States;

public sealed class PlayerLocomotionState : IPlayerState
{
    /// <summary>Whoever only changes from one key to another lets go for a moment, and doesn't stop.</summary>
    private const float LeastPause = 0.04f;

    private float _letGoFor;
    private float _speedBefore;

    public void Enter(PlayerManager player) => _letGoFor = _speedBefore = 0f;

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

        // Without input he stays here until the blend has run down below 0.01, so slowing down
        // still happens in this state.
        if (!PlayerLocomotion.HasInput(player.Input.move) && locomotion.AnimationBlend < 0.01f)
        {
            player.StateMachine.ChangeState<PlayerIdleState>();
            return;
        }

        Brake(player);
        Vector3 direction = locomotion.CalculateMovement(player.Input.move, player.Input.analogMovement, player.IsRotationEnabled, player.Transform);
        locomotion.UpdateLean();
        player.Animator?.PlayLocomotion(locomotion.AnimationBlend, locomotion.AnimationGoal);
        player.Animator?.UpdateLandingState();
        player.ApplyLean();
        locomotion.ApplyMovement(direction, player.Gravity.StepVelocity);
    }

    public void Exit(PlayerManager player) { }

    private void Brake(PlayerManager player)
    {
        // The speed is noted while input lasts, since it may have dropped by the time the pause is
        // long enough.
        if (PlayerLocomotion.HasInput(player.Input.move))
        {
            (_letGoFor, _speedBefore) = (0f, player.Locomotion.Speed);
            player.Animator?.EndBrake();
            return;
        }

        _letGoFor += player.Time.FrameTime;
        // At 0.02 seconds a frame, the second frame without input reaches 0.04; with BrakesFrom at
        // 4, a speed of 5 then brakes and 3 doesn't.
        if (_letGoFor >= LeastPause && _speedBefore >= player.Config.BrakesFrom)
        {
            // Cleared so that one release brakes once; only new input fills it again.
            _speedBefore = 0f;
            player.Animator?.PlayBrake();
        }
    }
}
