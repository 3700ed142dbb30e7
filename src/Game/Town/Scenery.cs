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

    public string Folder => Path.Combine(Host.Options.ContentFolder, place);

    protected override void OnWake()
    {
        if (collision.Length == 0)
        {
            return;
        }

        using var file = new BinaryReader(File.OpenRead(Path.Combine(Folder, collision)));
        Object.Add<MeshCollider>().Data = CollisionData.Read(file);
    }
}
