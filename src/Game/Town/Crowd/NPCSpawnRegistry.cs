using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Everybody who owns paths, one for each loaded part of the town, in the order of their coming. The first one answers.</summary>
public sealed class NPCSpawnRegistry : INPCSpawnService
{
    private readonly List<INPCSpawnService> _implementations = [];

    public IReadOnlyList<INPCSpawnService> Implementations => _implementations;

    public void RegisterImplementation(INPCSpawnService? service)
    {
        if (service != null && !_implementations.Contains(service))
        {
            _implementations.Add(service);
        }
    }

    public void UnregisterImplementation(INPCSpawnService service) => _implementations.Remove(service);

    public Transform? RequestPathAndSpawnPoint(out Transform?[]? path, out bool shouldMoveForward)
    {
        path = null;
        shouldMoveForward = true;
        return _implementations.Count == 0 ? null : _implementations[0].RequestPathAndSpawnPoint(out path, out shouldMoveForward);
    }
}
