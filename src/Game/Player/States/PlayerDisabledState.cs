namespace Corvane.Game.Player.States;

/// <summary>Somebody else has the body, or nobody.</summary>
public sealed class PlayerDisabledState : IPlayerState
{
    public void Enter(PlayerManager player) => player.Locomotion.StopImmediate();

    public void Update(PlayerManager player)
    {
        if (player.IsSitting)
        {
            // His seat holds him. A step, even down, would push him out of it.
            return;
        }

        player.Gravity.UpdateGravityOnly();
        bool isBusy = player.Stats is { IsKnockedDown: true } || player.Animator is { IsExternalAnimationActive: true } || player.IsMovingToPosition;
        if (player.Grounded && !isBusy)
        {
            player.Animator?.ClearLanding();
            player.Animator?.PlayIdle();
        }

        player.Locomotion.ApplyGravityOnly(player.Gravity.StepVelocity);
    }

    public void Exit(PlayerManager player) { }
}
