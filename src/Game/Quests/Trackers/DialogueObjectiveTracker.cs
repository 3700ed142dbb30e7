using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Hears who was talked to.</summary>
public sealed class DialogueObjectiveTracker(QuestManager quests, TimeManager time) : ObjectiveTracker(quests, time)
{
    /// <param name="questId">The quest that the talk belongs to; nothing lets it count for all.</param>
    public void OnNPCDialogue(string npcId, string? questId = null)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.TalkToNPC, step => step.npcId == npcId))
        {
            if (questId == null || quest.questId == questId)
            {
                Quests.SetObjectiveCompleted(quest.questId, objective.objectiveId);
            }
        }
    }
}
