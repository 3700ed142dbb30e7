using Corvane.Game.Core;
using Corvane.Game.Gangs.Brawls;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Counts defeated enemies.</summary>
public sealed class KillObjectiveTracker(QuestManager quests, TimeManager time, BrawlManager brawls) : ObjectiveTracker(quests, time)
{
    /// <param name="enemyType">The gang of an ordinary fighter, the first name of a leader.</param>
    /// <param name="questSourceId">The quest that brought the enemy; empty for everybody else.</param>
    public void OnEnemyKilled(string enemyType, string questSourceId = "")
    {
        // Whoever falls there, falls for the brawl.
        if (brawls.IsBrawlActive)
        {
            return;
        }

        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.KillEnemies, step => step.targetType == enemyType))
        {
            if (Counts(quest, questSourceId))
            {
                Quests.UpdateObjectiveProgress(quest.questId, objective.objectiveId, 1);
            }
        }
    }

    /// <summary>Who came for one quest counts only there; a daily quest with enemies of its own counts only those.</summary>
    private static bool Counts(RuntimeQuest quest, string source) =>
        source.Length > 0 ? quest.questId == source : quest.questType != QuestType.Daily || !quest.additionalSpawns.Any(static spawn => spawn.IsFight);
}
