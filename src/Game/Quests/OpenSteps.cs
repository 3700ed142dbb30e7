using Corvane.Game.Core;

namespace Corvane.Game.Quests;

/// <summary>Finds the steps that an event can count for.</summary>
public static class OpenSteps
{
    /// <summary>All steps of a kind that could be done at this moment, in the order of their quests.</summary>
    public static List<(RuntimeQuest Quest, QuestObjective Objective)> OpenObjectives(this QuestManager quests, ObjectiveType type, TimeOfDay now)
    {
        var open = new List<(RuntimeQuest, QuestObjective)>();
        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            if (!quests.AreLeaderboardRankRequirementsMet(quest))
            {
                continue;
            }

            foreach (QuestObjective objective in quest.objectives)
            {
                if (objective.type == type && !objective.isCompleted && quest.IsObjectiveActionable(objective, now))
                {
                    open.Add((quest, objective));
                }
            }
        }

        return open;
    }

    /// <summary>What the story wants done before its own step of a kind; nothing where it wants no such step, or wants it now.</summary>
    public static QuestObjective? FindWhatComesBefore(this QuestManager quests, ObjectiveType type, TimeOfDay now)
    {
        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            if (quest.questType == QuestType.Main && quest.objectives.Exists(step => step.type == type && !step.isCompleted && !quest.IsObjectiveActionable(step, now)))
            {
                return quest.GetCurrentObjective(now);
            }
        }

        return null;
    }

    /// <summary>Whether there is a step of a kind that could be done at this moment, with this friend if one is named. It may be asked in each frame.</summary>
    public static bool AskFor(this QuestManager quests, ObjectiveType type, TimeOfDay now, string? npcId = null)
    {
        IReadOnlyList<RuntimeQuest> active = quests.GetActiveQuests();
        for (int i = 0; i < active.Count; i++)
        {
            if (!quests.AreLeaderboardRankRequirementsMet(active[i]))
            {
                continue;
            }

            for (int k = 0; k < active[i].objectives.Count; k++)
            {
                QuestObjective step = active[i].objectives[k];
                if (step.type == type && !step.isCompleted && (npcId == null || step.npcId == npcId) && active[i].IsObjectiveActionable(step, now))
                {
                    return true;
                }
            }
        }

        return false;
    }

    /// <summary>Whether the story waits for a present to this friend: he takes that even when he has no more time today.</summary>
    public static bool WaitForPresent(this QuestManager quests, string npcId, TimeOfDay now) =>
        quests.OpenObjectives(ObjectiveType.GiftNPC, now).Exists(step => step.Quest.questType == QuestType.Main && step.Objective.npcId == npcId);

    /// <summary>Whether anything asks for a present to this friend: he takes that, too, when he has no more time today.</summary>
    public static bool AskForPresent(this QuestManager quests, string npcId, TimeOfDay now) => quests.AskFor(ObjectiveType.GiftNPC, now, npcId);

    /// <summary>Whether it is this present that somebody asks for.</summary>
    public static bool AskForPresent(this QuestManager quests, string npcId, string itemId, TimeOfDay now) =>
        quests.OpenObjectives(ObjectiveType.GiftNPC, now).Exists(step => step.Objective.npcId == npcId && step.Objective.targetType == itemId);

    /// <summary>Whether a quest needs what the player has got for it: until that is over it is nobody's present.</summary>
    public static bool Need(this QuestManager quests, string itemId) => quests.GetActiveQuests().Any(quest => quest.objectives.Exists(step =>
        step.type is ObjectiveType.PurchaseItem or ObjectiveType.CollectItems or ObjectiveType.GiftNPC && step.targetType == itemId));

    /// <summary>Whether an errand of the day asks for a friendly match, with whomever.</summary>
    public static bool AskForMatch(this QuestManager quests, TimeOfDay now) =>
        quests.OpenObjectives(ObjectiveType.WinSparring, now).Exists(static step => step.Quest.questType == QuestType.Daily);
}
