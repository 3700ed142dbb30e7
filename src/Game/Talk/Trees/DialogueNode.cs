using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Talk.Trees;

/// <summary>
/// One step of a talk. It either goes on by itself, inside <see cref="Execute"/>, or answers <see cref="NodeStatus.Running"/>
/// and goes on later.
/// </summary>
public abstract class DialogueNode
{
    /// <summary>Whose step it is; without a name, or where nobody is called that, the agent's.</summary>
    public string actor = "";

    /// <summary>The steps that may follow, by the index that <see cref="DialogueTree.Continue"/> takes.</summary>
    internal List<DialogueNode?> Next { get; } = [];

    /// <summary>Its fields as the talk's file has them; they are read each time it is reached.</summary>
    internal ContentValue? Record { get; set; }

    [NotAuthored]
    public NodeStatus Status { get; internal set; }

    /// <summary>What it says of itself where makers read along.</summary>
    public virtual string Summary => GetType().Name;

    protected internal DialogueTree Tree { get; internal set; } = null!;

    protected internal abstract NodeStatus Execute(Component agent, Blackboard blackboard);

    /// <summary>Once a frame, for as long as it is the current step and the tree isn't paused.</summary>
    protected internal virtual void OnFrame() { }

    protected internal virtual void OnTreePaused() { }

    /// <summary>However the talk ended; every node of it is told.</summary>
    protected internal virtual void OnTreeStopped() { }
}

public enum NodeStatus
{
    Failure = 0,
    Success = 1,
    Running = 2,
}
