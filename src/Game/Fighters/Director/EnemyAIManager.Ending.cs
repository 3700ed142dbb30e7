using System.Collections;
using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.Trackers;

namespace Corvane.Game.Fighters.Director;

/// <content>Who has fallen is counted here: his own body may be gone before anybody has time to.</content>
public sealed partial class EnemyAIManager
{
    private const float AfterCloseUp = 0.1f;

    [Inject] private KillObjectiveTracker _killTracker = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private LastHitCameraEffect _closeUp = null!;

    /// <summary>How many have been beaten since the scene began.</summary>
    public int DefeatedCount { get; private set; }

    /// <summary>Pays at once. The quest hears of it when the close-up is over.</summary>
    public void ReportDeath(EnemyAI enemy, float experience, bool isFriends)
    {
        DefeatedCount++;
        _fallen++;
        _friendsLead += isFriends ? 1 : -1;
        _gestures?.Mourn(enemy, _activeEnemies);
        if (_players.GetComponent<PlayerStats>() is { } stats && experience > 0f)
        {
            stats.GainXp(experience);
            _styles.AwardKillXp(stats.CombatMastery);
        }

        Run(Report(enemy.enemyType, enemy.questSourceId));
    }

    /// <summary>Lets the player lower his fists when nobody is left, unless somebody holds him in the fight: its next round, for one.</summary>
    public void EndFightIfOver()
    {
        if (_fights.IsCombatModeEnabled && !_fights.IsInCombatIntro && !_fights.IsCombatModeForced() && !IsFightOn)
        {
            _fights.ExitCombat();
        }
    }

    private IEnumerator Report(string enemyType, string questSourceId)
    {
        yield return null;
        if (_closeUp.IsPendingOrActive)
        {
            while (_closeUp.IsPendingOrActive)
            {
                yield return null;
            }

            yield return Wait.UnscaledSeconds(AfterCloseUp);
        }

        _killTracker.OnEnemyKilled(enemyType, questSourceId);
        EndFightIfOver();
    }
}
