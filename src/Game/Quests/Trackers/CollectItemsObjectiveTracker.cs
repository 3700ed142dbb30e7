using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Counts what comes into the backpack.</summary>
public sealed class CollectItemsObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnItemCollected(string itemId, int amount = 1)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.CollectItems, step => step.targetType == itemId))
        {
            Quests.UpdateObjectiveProgress(quest.questId, objective.objectiveId, amount);
        }
    }
}
