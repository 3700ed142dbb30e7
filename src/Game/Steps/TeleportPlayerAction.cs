/*
 * Puts the player at a fixed position and rotation in one step, then ends. Initialize reports a
 * missing player service, while Execute fails if no player manager can be had at that moment.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Player;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

public sealed class TeleportPlayerAction : ActionTask
{
    public Vector3 targetPosition;

    /// <summary>Pitch, yaw and roll in degrees.</summary>
    public Vector3 targetRotation;

    public override string Summary => $"🚶 Teleport Player to {targetPosition}";

    protected override string? Initialize() => Service<IPlayerService>() == null ? "IPlayerService not found in DI container!" : null;

    protected override void Execute()
    {
        if (Service<IPlayerService>()?.PlayerManager is not { } player)
        {
            Fail("Cannot teleport: PlayerManager is not available!", true);
            return;
        }

        // Yaw goes first here, so Y comes before X although the field is ordered pitch, yaw, roll.
        player.Teleport(targetPosition, Maths.Turn(targetRotation.Y, targetRotation.X, targetRotation.Z));
        EndAction();
    }
}
