/*
 * Starts a side quest when the talk comes to this node, unless the quest is already active or
 * completed. Each outcome is logged, and coming here again while either holds doesn't start it a
 * second time.
 */
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

public sealed class StartSideQuestNode : ServiceNode<QuestManager>
{
    public string questId = "";

    public override string Summary => $"Side quest '{questId}'";

    protected override string Service => "QuestService";

    protected override void Act(QuestManager quests, Log log)
    {
        // The empty id is sorted out first, so the manager is asked only about a filled one.
        if (questId.Length == 0)
        {
            log.Warning("[StartSideQuestNode] No questId specified.");
        }
        else if (quests.IsQuestActive(questId))
        {
            log.Info($"[StartSideQuestNode] Quest '{questId}' already active.");
        }
        else if (quests.IsQuestCompleted(questId))
        {
            log.Info($"[StartSideQuestNode] Quest '{questId}' already completed.");
        }
        else
        {
            quests.StartSideQuest(questId);
            log.Info($"[StartSideQuestNode] Started side quest '{questId}'");
        }
    }
}
