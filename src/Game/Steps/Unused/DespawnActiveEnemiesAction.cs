/*
 * Removes the living active enemies and then leaves combat mode, all within one Execute. A missing
 * EnemyAIManager is only logged, and the step still goes on to end combat.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Takes all who still fight out of the scene, and ends the fight.</summary>
public sealed class DespawnActiveEnemiesAction : ActionTask
{
    public override string Summary => "☠ Despawn Active Enemies";

    protected override void Execute()
    {
        if (Host.World.Find<EnemyAIManager>() is { } director)
        {
            int count = 0;
            // The copy keeps the loop steady should the director's own collection change while
            // enemies are destroyed.
            foreach (EnemyAI enemy in director.GetActiveEnemies().ToArray())
            {
                if (enemy.IsAlive())
                {
                    enemy.Object.Destroy();
                    count++;
                }
            }

            Log.Info($"[DespawnActiveEnemiesAction] Despawned {count} active enemy(ies).");
        }
        else
        {
            Log.Warning("[DespawnActiveEnemiesAction] No EnemyAIManager in scene — nothing to despawn.");
        }

        // With combat mode already off, neither the forced mode nor the exit is touched.
        if (Service<ICombatModeService>() is { IsCombatModeEnabled: true } fights)
        {
            fights.SetForceCombatMode(false);
            fights.ExitCombat();
        }

        EndAction();
    }
}
