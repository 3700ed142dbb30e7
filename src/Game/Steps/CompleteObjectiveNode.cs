/*
 * Completes one objective through the QuestManager when a talk tree reaches this node, looking up
 * the quest by the objective if no quest is named.
 */
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Ticks off a step of a quest.</summary>
public sealed class CompleteObjectiveNode : ServiceNode<QuestManager>
{
    /// <summary>Nothing finds the quest by its step, running ones first.</summary>
    public string questId = "";
    public string objectiveId = "";

    public override string Summary => $"Complete '{objectiveId}'";

    protected override string Service => "QuestService";

    protected override void Act(QuestManager quests, Log log)
    {
        // A given questId is used unchecked. With an empty one, an objective held by both an
        // active and an available quest goes to the active one.
        string? id = questId.Length > 0 ? questId : Holder(quests.GetActiveQuests(), objectiveId) ?? Holder(quests.GetAvailableQuests(), objectiveId);
        if (id == null)
        {
            log.Warning($"[CompleteObjectiveNode] No active quest found with objective '{objectiveId}'");
            return;
        }

        quests.SetObjectiveCompleted(id, objectiveId);
        log.Info($"[CompleteObjectiveNode] Completed objective '{objectiveId}' on quest '{id}'");
    }

    /// <summary>
    /// The first quest in list order wins if several hold the objective; null means none does.
    /// </summary>
    internal static string? Holder(IReadOnlyList<RuntimeQuest> quests, string objectiveId) => quests.FirstOrDefault(quest => quest.GetObjective(objectiveId) != null)?.questId;
}
