/*
 * Adds to the progress of each waiting CollectItems step whose targetType is the id that came in,
 * either through the inventory's Collected event or by a direct call to OnItemCollected.
 */
using Corvane.Game.Core;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Counts what comes into the backpack.</summary>
public sealed class CollectItemsObjectiveTracker : ObjectiveTracker
{
    public CollectItemsObjectiveTracker(QuestManager quests, TimeManager time, InventoryManager? things = null) : base(quests, time)
    {
        if (things != null)
        {
            // The event brings only an id, so each firing counts as one.
            things.Collected += id => OnItemCollected(id);
        }
    }

    public void OnItemCollected(string itemId, int amount = 1)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.CollectItems, step => step.targetType == itemId))
        {
            Quests.UpdateObjectiveProgress(quest.questId, objective.objectiveId, amount);
        }
    }
}
