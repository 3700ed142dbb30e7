/*
 * Tests whether one objective of one quest is completed.
 */
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

public sealed class IsObjectiveComplete : ConditionTask
{
    public string questId = "";
    public string objectiveId = "";

    public override string Summary => $"Objective [{objectiveId}] in [{questId}] is Complete";

    protected override string? Initialize() => Service<QuestManager>() == null ? "QuestService not found!" : null;

    /// <summary>
    /// A quest or objective that isn't found ends as null, which fails the pattern and counts as
    /// not complete.
    /// </summary>
    protected override bool Check() =>
        questId.Length > 0 && objectiveId.Length > 0 && Service<QuestManager>()!.GetQuest(questId)?.GetObjective(objectiveId) is { isCompleted: true };
}
