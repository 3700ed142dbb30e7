/*
 * Tries the blows of the enemies in the shared table on a player who stands 0.1 m inside each
 * blow's own reach. For each pair of stance and blow the player is restored, an enemy is set
 * before him and told to strike, and his health is watched. Misses are gathered and reported
 * together at the end.
 */
using System.Numerics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Tests.Fighters;

public sealed class ReachTests
{
    /// <summary>A blow that is seen to touch has to do something, whatever the clip makes of arms and legs.</summary>
    [Fact]
    public void Every_blow_lands_on_somebody_who_stands_at_its_own_distance()
    {
        using var field = new EnemyCourse();
        EnemyDatabase table = field.Host.Assets.Get<EnemyDatabase>(EnemyDatabase.SharedKey)!;
        var missed = new List<string>();
        var tried = new HashSet<(CombatStance, Attack)>();
        foreach (EnemyEntry row in table.entries)
        {
            // Bosses are left out, and so are rows without a stance or stats.
            if (row is not { rank: not Characters.EnemyRank.Boss, combatStance: { } stance, characterStats: { } who })
            {
                continue;
            }

            IEnumerable<Attack> blows = stance.EnemyAttacks.Concat(row.archetype is { GrabAttack: { } grab } ? [grab] : []);
            // Add gives false for a pair already tried, so rows that share a stance don't repeat
            // its blows.
            foreach (Attack blow in blows.Where(blow => !blow.IsRangedProjectile && tried.Add((stance, blow))))
            {
                // Health and place are put right before the new enemy comes, or the last blow
                // would tell on this one.
                field.Stats.Revive();
                field.Player.Object.Get<PlayerManager>()!.Teleport(Vector3.Zero, Quaternion.Identity);
                field.Wait(0.5f);
                EnemyAI enemy = field.Meet(who.characterId, EnemyAI.ReachOf(blow) - 0.1f);
                float health = field.Stats.CurrentHealth;
                enemy.StrikeNow(blow);
                // Stops at the first loss of health; a blow has 150 frames to land before it
                // counts as missed.
                for (int i = 0; i < 150 && field.Stats.CurrentHealth >= health; i++)
                {
                    field.Frame();
                }

                if (field.Stats.CurrentHealth >= health)
                {
                    missed.Add($"{stance.Key}: {blow.Key} from {EnemyAI.ReachOf(blow) - 0.1f:0.00} m");
                }

                enemy.Object.Destroy();
            }
        }

        Assert.True(missed.Count == 0, string.Join("\n", missed));
    }
}
