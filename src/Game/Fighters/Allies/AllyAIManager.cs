using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Allies;

/// <summary>Keeps the player's friends apart: not more than two strike one opponent at a time, and only one beside the player.</summary>
public sealed class AllyAIManager(EnemyAIManager fighters, ICombatModeService fights)
{
    public const int MaxAlliesPerEnemy = 2, BesidePlayer = 1;

    public bool RequestAttackToken(AllyAI requester)
    {
        requester.HasAttackToken = false;
        requester.HasAttackToken = !fights.IsGlobalFinisherActive && requester.TargetEnemy is { IsDead: false } enemy && CountOn(enemy, requester, true) < (requester.IsPlayersOwn(enemy) ? BesidePlayer : MaxAlliesPerEnemy);
        return requester.HasAttackToken;
    }

    /// <summary>How many of the others fight somebody, or are striking him right now.</summary>
    public int CountOn(EnemyAI enemy, AllyAI except, bool isStriking = false)
    {
        int count = 0;
        IReadOnlyList<BaseCharacterAI> allies = fighters.GetActiveAllies();
        for (int i = 0; i < allies.Count; i++)
        {
            count += allies[i] is AllyAI { IsDead: false } other && other != except && other.TargetEnemy == enemy && (!isStriking || other.HasAttackToken) ? 1 : 0;
        }

        return count;
    }

    /// <summary>Which of the friends somebody is, from 0.</summary>
    public int IndexOf(AllyAI ally)
    {
        IReadOnlyList<BaseCharacterAI> allies = fighters.GetActiveAllies();
        for (int i = 0; i < allies.Count; i++)
        {
            if (allies[i] == ally)
            {
                return i;
            }
        }

        return 0;
    }
}
