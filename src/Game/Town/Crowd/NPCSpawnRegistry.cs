namespace Corvane.Game.Town.Crowd;

/// <summary>Everybody who owns paths, one for each loaded part of the town, in the order of their coming.</summary>
public sealed class NPCSpawnRegistry
{
    private readonly List<NPCSpawnManager> _managers = [];

    public IReadOnlyList<NPCSpawnManager> Managers => _managers;

    public void Register(NPCSpawnManager manager) => _managers.Add(manager);

    public void Unregister(NPCSpawnManager manager) => _managers.Remove(manager);
}
