using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Steps.Unused;

/// <summary>Somebody on his way to a mark that may move. In the end he is as free or as held as before.</summary>
internal sealed class AgentWay(NavigationAgent agent, Transform goal)
{
    /// <summary>Goals as near as this are the same.</summary>
    private const float Same = 1e-10f;

    private readonly bool _wasStopped = agent.IsStopped;
    private Vector3? _asked;

    public static bool IsUsable(NavigationAgent? agent) => agent is { IsDestroyed: false, IsActiveAndEnabled: true, IsOnMesh: true };

    /// <summary>True once he is there, false while he walks, nothing when he can't get there.</summary>
    public bool? Step(float tolerance)
    {
        if (goal.Object.IsDestroyed || !IsUsable(agent))
        {
            return null;
        }

        if (_asked is not { } asked || Vector3.DistanceSquared(asked, goal.Position) >= Same)
        {
            agent.IsStopped = false;
            _asked = goal.Position;
            return agent.SetDestination(goal.Position) ? false : null;
        }

        return agent.PathStatus != PathStatus.Complete ? null : agent.RemainingDistance <= agent.StoppingDistance + MathF.Max(0f, tolerance);
    }

    /// <summary>The next step asks for the way again.</summary>
    public void Pause()
    {
        if (IsUsable(agent))
        {
            agent.ResetPath();
        }

        _asked = null;
    }

    public void Stop()
    {
        Pause();
        if (IsUsable(agent))
        {
            agent.IsStopped = _wasStopped;
        }
    }
}
