/*
 * Works through its tasks in order, keeping its place in _at. Execute starts from the first, and
 * GoOn begins tasks until one stays running. OnFrame advances that one and then goes on; behind
 * the last, the tree continues.
 */
using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>Does one thing after the other. One that fails is told in the log, and the talk goes on.</summary>
public sealed class ActionNode : DialogueNode
{
    public List<ActionTask> tasks = [];

    private int _at;
    private Component? _agent;

    internal bool IsRepeatable => tasks.TrueForAll(static task => task.IsRepeatable);

    internal bool IsDispensable => tasks.TrueForAll(static task => task.IsDispensable);

    public override string Summary => string.Join(", ", tasks.Select(task => task.Summary));

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        _agent = agent;
        _at = 0;
        return GoOn();
    }

    protected internal override void OnFrame()
    {
        if (tasks[_at].Advance(_agent!.Time.FrameTime) != NodeStatus.Running)
        {
            _at++;
            GoOn();
        }
    }

    protected internal override void OnTreePaused()
    {
        if (_at < tasks.Count)
        {
            tasks[_at].Pause();
        }
    }

    protected internal override void OnTreeStopped()
    {
        // Nodes that were never reached are told too; there _at is 0, and Interrupt passes over a
        // task that isn't active.
        if (_at < tasks.Count)
        {
            tasks[_at].Interrupt();
        }
    }

    private NodeStatus GoOn()
    {
        for (; _at < tasks.Count; _at++)
        {
            if (tasks[_at].Begin(_agent!, Tree) == NodeStatus.Running)
            {
                return Status = NodeStatus.Running;
            }
        }

        // Set before Continue, which may enter this node again in a circle and make it Running
        // anew.
        Status = NodeStatus.Success;
        Tree.Continue();
        return NodeStatus.Success;
    }
}
