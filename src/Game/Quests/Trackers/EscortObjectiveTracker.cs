using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Hears how it went with people who have to come somewhere safely.</summary>
public sealed class EscortObjectiveTracker(QuestManager quests, TimeManager time, LostQuests lost) : ObjectiveTracker(quests, time)
{
    public void OnEscortCompleted(string npcId)
    {
        foreach ((RuntimeQuest quest, QuestObjective objective) in Waiting(ObjectiveType.EscortNPC, step => step.npcId == npcId)
            .Concat(Waiting(ObjectiveType.ProtectNPC, step => step.npcId == npcId)).Take(1))
        {
            Quests.SetObjectiveCompleted(quest.questId, objective.objectiveId);
        }
    }

    /// <summary>Whoever was under the player's protection and fell takes the quest along.</summary>
    public void OnEscortFailed(string npcId)
    {
        if (npcId.Length > 0 && Waiting(ObjectiveType.ProtectNPC, step => step.npcId == npcId).FirstOrDefault().Quest is { } quest)
        {
            Quests.FailQuest(quest);
            lost.Show(quest);
        }
    }
}
