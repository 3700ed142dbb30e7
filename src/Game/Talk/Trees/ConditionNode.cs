/*
 * Asks its condition and continues at index 0 or 1; where no step stands there, the talk ends with
 * success.
 */
using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>Goes the first way where something holds, else the second.</summary>
public sealed class ConditionNode : DialogueNode
{
    public ConditionTask? condition;

    public override string Summary => $"If {condition?.Summary}";

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        // No condition counts as holding, since null differs from false.
        bool holds = condition?.Ask(agent, Tree) != false;
        Status = holds ? NodeStatus.Success : NodeStatus.Failure;
        Tree.Continue(holds ? 0 : 1);
        return Status;
    }
}
