/*
 * Decides whom each enemy fights and keeps the choice in one table, which slots and attack turns
 * read through GetAssignedTarget. GetOrAssignTarget sends leaders through a search of their own;
 * the others fill the gap at the player first, then look for an ally with room, and fall back on
 * the player. New choices go through ForceAssignTarget, which checks eligibility and the limit for
 * allies and has the old claims released before it writes.
 */
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <content>Whom each enemy fights: somebody always keeps the player busy, the others spread over his allies.</content>
public sealed partial class EnemyAIManager
{
    private const float ClearlyNearer = 1.5f;
    private const double LeadersLook = 0.75;

    private readonly Dictionary<EnemyAI, Transform> _assignments = [];
    /// <summary>
    /// One clock for all leaders: whoever looks around puts off the next look of the others too, as
    /// long as their own targets remain eligible.
    /// </summary>
    private double _leadersLookAgainAt;

    public static bool IsLivingTarget(Transform? target)
    {
        if (!target.IsHere())
        {
            return false;
        }

        // A fighter is judged by IsDead alone. Anything else needs PlayerStats with health left,
        // so an object with neither is no target.
        return target.Object.Get<BaseCharacterAI>() is { } fighter ? !fighter.IsDead : target.Object.Get<PlayerStats>() is { CurrentHealth: > 0f };
    }

    /// <summary>
    /// The entry may have become unfit since it was made, by death or distance for example, so
    /// callers who act on it check IsTargetEligibleForEnemy as well.
    /// </summary>
    public Transform? GetAssignedTarget(EnemyAI? enemy) => enemy != null && _assignments.TryGetValue(enemy, out Transform? target) ? target : null;

    public bool IsTargetEligibleForEnemy(EnemyAI? enemy, Transform? target)
    {
        if (!enemy.IsAlive() || !IsLivingTarget(target))
        {
            return false;
        }

        // The player is eligible at any distance and without a way to him. An ally must be near
        // enough and reachable, and the way is looked up only when the cheaper tests have passed.
        return target == Player || (!enemy.IsOneToOne && Distance(enemy, target!) <= targetAssignmentMaxDistance && Host.Navigation.CanReach(enemy.Transform.Position, target!.Position));
    }

    public bool ForceAssignTarget(EnemyAI? enemy, Transform? newTarget)
    {
        if (!IsTargetEligibleForEnemy(enemy, newTarget))
        {
            return false;
        }

        if (GetAssignedTarget(enemy) == newTarget)
        {
            return true;
        }

        // The limit protects allies only; any number may be set on the player. The asker is left
        // out of the count, so with a limit of 2 he is refused when two others are already there.
        if (newTarget != Player && CountAssignedEnemies(newTarget!, enemy) >= maxEnemyAttackally)
        {
            return false;
        }

        ReleaseCombatClaims(enemy);
        _assignments[enemy!] = newTarget!;
        return true;
    }

    /// <summary>Asked by every enemy once a frame.</summary>
    public Transform? GetOrAssignTarget(EnemyAI? enemy)
    {
        if (enemy == null)
        {
            return null;
        }

        if (enemy.rank == EnemyRank.Boss)
        {
            return FindLeadersTarget(enemy);
        }

        Transform? player = Player;
        // Others are counted, not the asker: the only one on the player sees 0 and stays. This
        // comes before focus and token are looked at, so an enemy busy with an ally is called over
        // too when nobody else who is ready has the player.
        bool isPlayerAlone = CountAssignedEnemies(player, enemy) == 0;
        if (isPlayerAlone && ForceAssignTarget(enemy, player))
        {
            return player;
        }

        Transform? current = GetAssignedTarget(enemy);
        if (current != null)
        {
            if (IsTargetEligibleForEnemy(enemy, current))
            {
                // Only somebody on the player may leave for an ally, and only while another stays
                // behind. Of two on the player the first to ask may go; the second then finds
                // himself alone there and remains.
                bool mayGo = !enemy.IsTargetFocusActive && !enemy.HasAttackToken && current == player && !isPlayerAlone;
                return mayGo && FindAllyFor(enemy) is { } ally && ForceAssignTarget(enemy, ally) ? ally : current;
            }

            ReleaseCombatClaims(enemy);
        }

        // Allies come first because the player either has somebody already or has just been
        // refused as a target. Null means that neither would do.
        return FindAllyFor(enemy) is { } free && ForceAssignTarget(enemy, free) ? free : ForceAssignTarget(enemy, player) ? player : null;
    }

    /// <summary>A leader takes whoever is nearest, and changes his mind only for somebody who is clearly nearer.</summary>
    private Transform? FindLeadersTarget(EnemyAI leader)
    {
        Transform? current = GetAssignedTarget(leader);
        bool keeps = IsTargetEligibleForEnemy(leader, current);
        // Focus, a turn or the clock holds him only to a target that is still eligible; if he has
        // lost it, he looks again at once.
        if (keeps && (leader.IsTargetFocusActive || leader.HasAttackToken || Time.Now < _leadersLookAgainAt))
        {
            return current;
        }

        _leadersLookAgainAt = Time.Now + LeadersLook;
        // The player is the first candidate and no limit applies to him, so an ally has to be
        // strictly nearer to replace him.
        Transform? nearest = IsTargetEligibleForEnemy(leader, Player) ? Player : null;
        float least = nearest == null ? float.MaxValue : Distance(leader, nearest);
        for (int i = 0; enableAllyTargeting && i < _activeAllies.Count; i++)
        {
            Transform ally = _activeAllies[i].Transform;
            if (Distance(leader, ally) is var distance && distance < least && CountAssignedEnemies(ally, leader) < maxEnemyAttackally && IsTargetEligibleForEnemy(leader, ally))
            {
                (nearest, least) = (ally, distance);
            }
        }

        // With the current target at 6, somebody at 4.8 isn't enough, since 4.8 + 1.5 is 6.3; at
        // 4.4 the sum is 5.9 and he changes.
        if (nearest == null || nearest == current || (keeps && least + ClearlyNearer >= Distance(leader, current!)))
        {
            return keeps ? current : nearest;
        }

        return ForceAssignTarget(leader, nearest) ? nearest : keeps ? current : null;
    }

    /// <summary>The nearest ally who isn't busy enough yet.</summary>
    private Transform? FindAllyFor(EnemyAI enemy)
    {
        Transform? nearest = null;
        float least = float.MaxValue;
        for (int i = 0; enableAllyTargeting && i < _activeAllies.Count; i++)
        {
            Transform ally = _activeAllies[i].Transform;
            float distance = Distance(enemy, ally);
            if (distance < least && CountAssignedEnemies(ally, enemy) < maxEnemyAttackally && IsTargetEligibleForEnemy(enemy, ally))
            {
                (nearest, least) = (ally, distance);
            }
        }

        return nearest;
    }

    private int CountAssignedEnemies(Transform? target, EnemyAI? exclude)
    {
        int count = 0;
        for (int i = 0; target != null && i < _activeEnemies.Count; i++)
        {
            EnemyAI enemy = _activeEnemies[i];
            // Whoever is assigned but not ready doesn't count, so he neither fills up an ally's
            // limit nor passes for the one who keeps the player busy.
            count += enemy != exclude && GetAssignedTarget(enemy) == target && IsReady(enemy) ? 1 : 0;
        }

        return count;
    }
}
