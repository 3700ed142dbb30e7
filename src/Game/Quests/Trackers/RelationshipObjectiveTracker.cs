/*
 * Passes on the difference between the new level and the step's current one: a step at 3 gets -1
 * when the level becomes 2. Steps already at the new level are left out.
 */
using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Follows how much somebody likes the player, up and down.</summary>
public sealed class RelationshipObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    public void OnRelationshipChanged(string characterId, int newLevel)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.RaiseRelationship, step => step.npcId == characterId && step.current != newLevel))
        {
            Quests.UpdateObjectiveProgress(quest.questId, objective.objectiveId, newLevel - objective.current);
        }
    }
}
