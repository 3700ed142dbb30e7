using System.Collections.Concurrent;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Town;

/// <summary>A built place: its folder of meshes, which the renderer shows, and the solid shape that it walks on.</summary>
public sealed class Scenery : Component
{
    /// <summary>Its folder below the built content.</summary>
    public string place = "";

    /// <summary>The file of its solid shape in that folder; empty for places that nobody touches.</summary>
    public string collision = "";

    /// <summary>Shows only what is seen from afar: the town where its parts are not loaded.</summary>
    public bool isDistant;

    /// <summary>The camera may stand behind its walls and look through them.</summary>
    public bool hasOpenWalls;

    public string Folder => Path.Combine(Host.Options.ContentFolder, place);

    /// <summary>Its solid shape; whoever makes the scene reads it beforehand, since a whole town takes longer than a frame.</summary>
    internal CollisionMesh? Solid { get; set; }

    /// <summary>The shapes that somebody still stands on: who comes back soon, or plays beside another game, finds them sorted.</summary>
    private static readonly ConcurrentDictionary<(string File, DateTime Written), WeakReference<CollisionMesh>> s_solids = [];

    /// <summary>Reads the solid shape of a place; any thread may do that.</summary>
    internal static CollisionMesh ReadSolid(Host host, string place, string collision)
    {
        string path = Path.Combine(host.Options.ContentFolder, place, collision);
        (string, DateTime) key = (path, File.GetLastWriteTimeUtc(path));
        if (s_solids.TryGetValue(key, out WeakReference<CollisionMesh>? known) && known.TryGetTarget(out CollisionMesh? solid))
        {
            return solid;
        }

        using FileStream file = File.OpenRead(path);
        using var reader = new BinaryReader(new BufferedStream(file, 1 << 16));
        solid = new CollisionMesh(CollisionData.Read(reader), place, host.Log);
        s_solids[key] = new WeakReference<CollisionMesh>(solid);
        return solid;
    }

    protected override void OnWake()
    {
        if (collision.Length > 0)
        {
            Object.Add<MeshCollider>().Mesh = Solid ?? ReadSolid(Host, place, collision);
        }
    }
}
