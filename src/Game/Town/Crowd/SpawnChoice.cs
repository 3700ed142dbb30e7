using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>One waypoint out of all that were offered, each with the same chance, without a list of them.</summary>
public struct SpawnChoice
{
    private int _offered;
    private int _index;

    public NPCPath? Path { get; private set; }

    public readonly Transform? Waypoint => Path?.waypoints[_index];

    /// <summary>At the ends of a path there is one way to go, between them either.</summary>
    public readonly bool GoesForward(Chance chance) => _index == 0 || (_index < Path!.waypoints.Length - 1 && chance.Happens(0.5f));

    public void Offer(NPCPath path, int index, Chance chance)
    {
        _offered++;
        if (chance.Whole(0, _offered) == 0)
        {
            (Path, _index) = (path, index);
        }
    }
}
