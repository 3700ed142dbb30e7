using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Quests;

namespace Corvane.Game.UI.Display;

/// <summary>A quest's step in one line, with a box that is ticked once it is done.</summary>
public static class StepText
{
    private const string Tick = "<sprite name=\"tick\">", Box = "<sprite name=\"box\">", Lock = "<sprite name=\"lock\">";

    public static string Describe(RuntimeQuest quest, QuestObjective step, Texts texts, TimeOfDay now, string doneColor, string countColor)
    {
        if (step.isCompleted)
        {
            return $"<color={doneColor}>{Tick}</color>  {step.description}";
        }

        if (!quest.IsObjectiveActive(step))
        {
            return $"{Box}  {step.description}";
        }

        if (RuntimeQuest.IsObjectiveTimeLocked(step, now))
        {
            // Where somebody waits, the step says when by itself.
            if (quest.IsAppointment)
            {
                return $"{Lock}  {step.description}";
            }

            return $"{Lock}  {step.description}  <color={countColor}>{RuntimeQuest.ResolveTimeLabel(step.timeRequirement, texts)}</color>";
        }

        return $"{Box}  <b>{WithCount(step, texts, countColor)}</b>";
    }

    /// <summary>What is to be done, and how much of it is, where it is counted. Time that runs has a clock of its own.</summary>
    public static string WithCount(QuestObjective step, Texts texts, string countColor) =>
        step.type is ObjectiveType.KillEnemies or ObjectiveType.CollectItems or ObjectiveType.RaiseRelationship
            || step is { type: ObjectiveType.FindHiddenObject or ObjectiveType.ReachLocation, required: > 1 }
            || step.HasShare
            ? $"{step.description}  <color={countColor}>{step.GetProgressText(texts)}</color>" : step.description;
}
