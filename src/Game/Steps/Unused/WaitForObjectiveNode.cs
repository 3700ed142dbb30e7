/*
 * Holds a talk until an objective is completed. Execute goes straight on if it already is;
 * otherwise it listens to the quest manager, begins the task and pauses the tree. With autoResume,
 * OnObjectiveUpdated resumes the talk once this wait and those directly after it are complete.
 * OnTreeStopped resets the waiting and stops listening.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>
/// Lets the player do what he was asked for. Meanwhile the talk waits: he rides, fights, opens menus and talks to others.
/// Several of these in a row go on together.
/// </summary>
public sealed class WaitForObjectiveNode : DialogueNode
{
    /// <summary>Nothing finds the quest by its step.</summary>
    public string questId = "";
    public string objectiveId = "";

    /// <summary>Goes on by itself; otherwise when the player comes back and talks again.</summary>
    public bool autoResume;

    /// <summary>The fight that belongs to the talk begins only when the talk is over.</summary>
    public bool deferQuestObjectStartUntilDialogueEnds;

    private QuestManager? _quests;
    private Log? _log;
    /// <summary>
    /// The quest found by its objective when questId is empty, kept until the tree stops. A search
    /// without result is repeated next time.
    /// </summary>
    private string? _found;
    /// <summary>
    /// _hasBegun keeps the task from beginning again when Execute runs more than once before the
    /// tree stops.
    /// </summary>
    private bool _isWaiting, _isSubscribed, _hasBegun;

    public override string Summary => $"Wait for '{objectiveId}'";

    [NotAuthored]
    public bool IsComplete
    {
        get
        {
            if (_quests == null || ResolveQuestId() is not { } id)
            {
                return false;
            }

            // A quest the manager returns is judged by its objective; if it returns none, the
            // quest must count as completed.
            return _quests.GetQuest(id) is { } quest ? quest.GetObjective(objectiveId) is { isCompleted: true } : _quests.IsQuestCompleted(id);
        }
    }

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        Prepare(agent);
        if (IsComplete)
        {
            Subscribe(false);
            Status = NodeStatus.Success;
            Tree.Continue();
            return NodeStatus.Success;
        }

        _isWaiting = true;
        Subscribe(true);
        if (!_hasBegun)
        {
            _hasBegun = true;
            BeginTask(agent);
        }

        Tree.Pause();
        return NodeStatus.Running;
    }

    protected internal override void OnTreeStopped()
    {
        _isWaiting = _hasBegun = false;
        _found = null;
        Subscribe(false);
    }

    private void Prepare(Component agent)
    {
        _log = agent.Log;
        _quests ??= agent.Object.Scene.Services.Resolve<QuestManager>();
    }

    private void BeginTask(Component agent)
    {
        // Without a trigger above the agent nothing is begun, but the talk waits all the same.
        if (agent.GetAbove<DialogueTrigger>() is not { } trigger)
        {
            return;
        }

        if (!deferQuestObjectStartUntilDialogueEnds)
        {
            trigger.StartQuestObjectOnce();
        }

        agent.Object.Scene.Services.Resolve<DialogueObjectiveTracker>()?.OnNPCDialogue(trigger.npcId);
    }

    /// <summary>
    /// Neither argument is looked at: any update makes the node check its own objective again.
    /// </summary>
    private void OnObjectiveUpdated(string quest, string objective)
    {
        if (!_isWaiting || !autoResume || !IsComplete)
        {
            return;
        }

        if (!AreAllFollowingWaitsComplete())
        {
            _log?.Info($"[WaitForObjective] Objective '{objectiveId}' done but next wait not complete yet. Holding.");
            return;
        }

        _log?.Info("[WaitForObjective] All objectives in chain complete! Resuming dialogue.");
        // Cleared before resuming, so that a further update doesn't resume the talk twice.
        _isWaiting = false;
        Tree.Controller?.Resume();
    }

    private bool AreAllFollowingWaitsComplete()
    {
        // Follows first successors up to the first node that isn't a wait. With three waits in a
        // row, the first resumes only if the second and third are complete too.
        for (DialogueNode? next = After(this); next is WaitForObjectiveNode wait; next = After(next))
        {
            // A later wait may not have run yet and then has no manager of its own.
            wait._quests ??= _quests;
            if (wait.Record != null && Tree.Controller is { } controller)
            {
                // Filled from its record first, because IsComplete reads the ids of that node.
                controller.Host.Assets.Fill(wait, wait.Record, Tree.MeaningOf);
            }

            if (!wait.IsComplete)
            {
                return false;
            }
        }

        return true;
    }

    private static DialogueNode? After(DialogueNode node) => node.Next.Count > 0 ? node.Next[0] : null;

    /// <summary>
    /// A given questId wins; otherwise active quests are searched before completed ones.
    /// </summary>
    private string? ResolveQuestId() => questId.Length > 0 ? questId
        : _found ??= _quests == null ? null : CompleteObjectiveNode.Holder(_quests.GetActiveQuests(), objectiveId) ?? CompleteObjectiveNode.Holder(_quests.GetCompletedQuests(), objectiveId);

    private void Subscribe(bool subscribes)
    {
        // Subscribing twice would call the handler twice for one update, so a repeated request is
        // ignored.
        if (subscribes == _isSubscribed || _quests == null)
        {
            return;
        }

        _isSubscribed = subscribes;
        if (subscribes)
        {
            _quests.OnObjectiveUpdated += OnObjectiveUpdated;
        }
        else
        {
            _quests.OnObjectiveUpdated -= OnObjectiveUpdated;
        }
    }
}
