/*
 * Tests whether the quest manager counts a quest as active.
 */
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

public sealed class IsQuestActive : ConditionTask
{
    public string questId = "";

    public override string Summary => $"Quest [{questId}] is Active";

    protected override string? Initialize() => Service<QuestManager>() == null ? "QuestService not found!" : null;

    /// <summary>
    /// An empty questId gives false before the manager is asked.
    /// </summary>
    protected override bool Check() => questId.Length > 0 && Service<QuestManager>()!.IsQuestActive(questId);
}
