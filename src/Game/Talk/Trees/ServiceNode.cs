using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>A step that asks one service for something and goes on. Without the service the talk ends without success.</summary>
public abstract class ServiceNode<T> : DialogueNode where T : class
{
    protected virtual string Service => typeof(T).Name.TrimStart('I');

    protected internal override NodeStatus Execute(Component agent, Blackboard blackboard)
    {
        if (agent.Object.Scene.Services.Resolve<T>() is not { } service)
        {
            agent.Log.Error($"[{GetType().Name}] {Service} not found!");
            Status = NodeStatus.Failure;
            Tree.Stop(false);
            return NodeStatus.Failure;
        }

        Act(service, agent.Log);
        Status = NodeStatus.Success;
        Tree.Continue();
        return NodeStatus.Success;
    }

    protected abstract void Act(T service, Log log);
}
