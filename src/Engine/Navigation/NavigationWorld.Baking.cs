using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Navigation;

public sealed partial class NavigationWorld
{
    /// <summary>The layers whose colliders are ground or stand in the way for good, one bit each.</summary>
    public int GroundMask { get; set; } = -1;

    /// <summary>Makes a mesh from everything in a scene that stands still.</summary>
    /// <param name="marks">Places that somebody comes to. Islands without one are dropped; without any mark near all are kept.</param>
    public NavigationMesh Bake(Scene scene, IReadOnlyList<Vector3> marks)
    {
        _host.Physics.Settle();
        return Bake(StaticColliders(scene).SelectMany(collider => collider.Solids), marks);
    }

    public static NavigationMesh Bake(CollisionData ground, IReadOnlyList<Vector3> marks) => Bake(CollisionMesh.SolidsOf(ground), marks);

    /// <summary>The same for things that stand still, with the same answer in any order.</summary>
    internal ulong HashOf(Scene scene)
    {
        _host.Physics.Settle();
        ulong hash = 0;
        foreach (Collider collider in StaticColliders(scene))
        {
            hash += collider.PlacedMesh?.Hash ?? HashOf(collider.Solids);
        }

        return hash;
    }

    internal static NavigationMesh Bake(IEnumerable<Solid> solids, IReadOnlyList<Vector3> marks)
    {
        var ground = new CollisionMesh(solids);
        Box reach = ground.Bounds.Grown(2f);
        return NavigationBake.Bake(ground, ground.Bounds, [.. marks.Where(reach.Contains)], ground.Hash);
    }

    private static ulong HashOf(IEnumerable<Solid> solids)
    {
        ulong hash = 0;
        foreach (Solid solid in solids)
        {
            hash += solid.Hash;
        }

        return hash;
    }

    private IEnumerable<Collider> StaticColliders(Scene scene)
    {
        var colliders = new List<Collider>();
        _host.World.FindAll(colliders);
        return colliders.Where(collider => collider.Object.Scene == scene && collider is { IsVolume: false, Leaf: >= 0, Body: null } and not CharacterBody
            && (GroundMask & (1 << collider.Object.Layer)) != 0);
    }
}
