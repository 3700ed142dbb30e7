/*
 * Walks the agent to a target through an AgentWay. Execute checks both and takes the first step,
 * OnFrame steps on until the way arrives or fails, and OnStop stops and drops it.
 */
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps.Unused;

/// <summary>Lets somebody walk to a mark, and follow it when it moves.</summary>
public sealed class MoveAgentToTransformAction : ActionTask
{
    public Transform? target;
    public float arrivalTolerance = 0.1f;

    private AgentWay? _way;

    public override string Summary => $"Move to {target?.Object.Name ?? "NONE"}";

    protected override void Execute()
    {
        NavigationAgent? walker = Agent.Get<NavigationAgent>();
        if (target == null || !AgentWay.IsUsable(walker))
        {
            EndAction(false);
            return;
        }

        if (!walker!.AvoidsOthers)
        {
            Fail($"'{Agent.Name}' has to avoid others to walk among them.");
            return;
        }

        _way = new AgentWay(walker, target);
        if (_way.Step(arrivalTolerance) == null)
        {
            EndAction(false);
        }
    }

    protected override void OnFrame()
    {
        // Step answers false while still walking, true on arrival and null on failure; the last
        // two end the action, and only true as a success.
        if (_way!.Step(arrivalTolerance) is not false and var arrived)
        {
            EndAction(arrived == true);
        }
    }

    /// <summary>
    /// There is no way yet if Execute ended early.
    /// </summary>
    protected override void OnPause() => _way?.Pause();

    protected override void OnStop(bool interrupted)
    {
        _way?.Stop();
        _way = null;
    }
}
