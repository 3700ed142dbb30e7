using Corvane.Game.Core;

namespace Corvane.Game.Quests.Trackers;

/// <summary>Turns something that happened into progress of the steps that wait for it.</summary>
public abstract class ObjectiveTracker(QuestManager quests, TimeManager time)
{
    protected QuestManager Quests => quests;

    /// <summary>The steps that could be done now and fit the event; steps that it opens have to wait for the next.</summary>
    protected IEnumerable<(RuntimeQuest Quest, QuestObjective Objective)> Waiting(ObjectiveType type, Func<QuestObjective, bool> fits) =>
        quests.OpenObjectives(type, time.CurrentTimeOfDay).Where(step => fits(step.Objective));

    protected bool IsAskedFor(ObjectiveType type) => quests.AskFor(type, time.CurrentTimeOfDay);

    protected bool CompleteFirst(ObjectiveType type, Func<QuestObjective, bool> fits)
    {
        if (Waiting(type, fits).FirstOrDefault() is not (not null, not null) first)
        {
            return false;
        }

        quests.SetObjectiveCompleted(first.Quest.questId, first.Objective.objectiveId);
        return true;
    }
}
