/*
 * Ends the whole talk when it is reached, handing success to the controller, which concludes the
 * talk only if it is true.
 */
using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

public sealed class FinishNode : DialogueNode
{
    public bool success = true;

    public override string Summary => success ? "End" : "End without success";

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        Status = success ? NodeStatus.Success : NodeStatus.Failure;
        Tree.Stop(success);
        return Status;
    }
}
