/*
 * Keeps the agents sorted by id and, whenever the host runs the navigation step, lets them decide
 * and go; the list must not change meanwhile, as that breaks the loops.
 */
namespace Corvane.Engine.Navigation;

public sealed partial class NavigationWorld
{
    private readonly List<NavigationAgent> _agents = [];

    internal List<NavigationAgent> Agents => _agents;

    internal void Add(NavigationAgent agent)
    {
        int at = _agents.Count;
        // Equal ids keep the order they came in. With 3, 5 and 9 present, 7 passes only 9 and goes
        // in at 2.
        while (at > 0 && _agents[at - 1].Id > agent.Id)
        {
            at--;
        }

        _agents.Insert(at, agent);
    }

    internal void Remove(NavigationAgent agent) => _agents.Remove(agent);

    private void Step()
    {
        float time = _host.Time.FrameTime;
        if (time <= 0f)
        {
            return;
        }

        // First everybody decides, then everybody goes, so that nobody sees others half a step ahead.
        foreach (NavigationAgent agent in _agents)
        {
            agent.Decide(time);
        }

        foreach (NavigationAgent agent in _agents)
        {
            agent.Go(time);
        }
    }
}
