/*
 * Splices the named talk into the running tree: its rows are built on the same Tree, become this
 * node's only successor, and are handed the former first successor to lead back to.
 */
using Corvane.Engine;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Trees;

/// <summary>Goes through another talk, with the same people and the same memory, and comes back.</summary>
public sealed class SubTreeNode : DialogueNode
{
    public string talk = "";

    public override string Summary => $"Talk '{talk}'";

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        if (agent.Host.Services.Resolve<Talks>() is not { } talks || talks.Find(talk) is not { } inner)
        {
            agent.Log.Error($"[SubTreeNode] There is no talk '{talk}'.");
            Tree.Stop(false);
            return NodeStatus.Failure;
        }

        // Read before Next is cleared, or the way back would be lost; null where nothing followed.
        DialogueNode? back = Next.Count > 0 ? Next[0] : null;
        Next.Clear();
        Next.Add(new TalkBuilder(agent.Host, Tree).AddRows(inner, back));
        Status = NodeStatus.Success;
        Tree.Continue();
        return Status;
    }
}
