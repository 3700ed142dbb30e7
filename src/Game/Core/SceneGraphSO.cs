using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Core;

/// <summary>Which area leads to which, and where in the town the doors into an area are.</summary>
public sealed class SceneGraphSO : Asset
{
    public List<SceneEdge> edges = [];
    public List<AreaDoorChunks> doorChunks = [];

    private Dictionary<SpawnArea, List<SpawnArea>>? _adjacency;
    private Dictionary<SpawnArea, AreaDoorChunks>? _doorChunkLookup;

    public sealed class SceneEdge
    {
        public SpawnArea from;

        /// <summary>Directly reachable areas, the preferred first. The way back is an edge of its own.</summary>
        public List<SpawnArea>? to;
    }

    public sealed class AreaDoorChunks
    {
        public SpawnArea area;
        public List<string>? chunkScenes;

        /// <summary>Where each chunk's door stands, in the order of the chunks.</summary>
        public List<Vector3>? doorPositions;
    }

    /// <summary>The area to enter first on the shortest way; test the answer before using it, since 0 is an area too.</summary>
    public bool TryGetFirstHop(SpawnArea from, SpawnArea to, out SpawnArea firstHop)
    {
        firstHop = 0;
        EnsureLookups();
        if (from == to)
        {
            return false;
        }

        var hops = new Dictionary<SpawnArea, SpawnArea> { [from] = from };
        var queue = new Queue<SpawnArea>([from]);
        while (queue.TryDequeue(out SpawnArea at))
        {
            if (!_adjacency.TryGetValue(at, out List<SpawnArea>? neighbours))
            {
                continue;
            }

            foreach (SpawnArea next in neighbours)
            {
                SpawnArea hop = at == from ? next : hops[at];
                if (!hops.TryAdd(next, hop))
                {
                    continue;
                }

                if (next == to)
                {
                    firstHop = hop;
                    return true;
                }

                queue.Enqueue(next);
            }
        }

        return false;
    }

    public bool TryGetDoors(SpawnArea area, [NotNullWhen(true)] out List<string>? chunkScenes, [NotNullWhen(true)] out List<Vector3>? doorPositions)
    {
        EnsureLookups();
        bool found = _doorChunkLookup.TryGetValue(area, out AreaDoorChunks? doors) && doors.chunkScenes is { Count: > 0 };
        chunkScenes = found ? doors!.chunkScenes : null;
        doorPositions = found ? doors!.doorPositions ?? [] : null;
        return found;
    }

    public bool TryGetDoorChunks(SpawnArea area, [NotNullWhen(true)] out List<string>? chunkScenes) => TryGetDoors(area, out chunkScenes, out _);

    protected override void OnLoaded() => _adjacency = null;

    [MemberNotNull(nameof(_adjacency), nameof(_doorChunkLookup))]
    private void EnsureLookups()
    {
        if (_adjacency != null && _doorChunkLookup != null)
        {
            return;
        }

        _adjacency = [];
        _doorChunkLookup = [];
        foreach (SceneEdge edge in edges)
        {
            _adjacency[edge.from] = edge.to ?? [];
        }

        foreach (AreaDoorChunks doors in doorChunks)
        {
            _doorChunkLookup[doors.area] = doors;
        }
    }
}
