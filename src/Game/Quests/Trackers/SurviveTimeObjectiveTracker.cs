using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

public sealed class SurviveTimeObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    /// <param name="questId">The quest that it happened for; many call their step the same.</param>
    public void OnSurvivalComplete(string objectiveId, string questId)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.SurviveTime, step => step.objectiveId == objectiveId))
        {
            if (quest.questId == questId)
            {
                Quests.SetObjectiveCompleted(questId, objective.objectiveId);
            }
        }
    }
}
