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
        return Bake(StaticColliders(scene), marks);
    }

    public static NavigationMesh Bake(CollisionData ground, IReadOnlyList<Vector3> marks) =>
        Bake(CollisionMesh.SolidsOf(ground), marks, Fingerprint.Of(ground));

    internal static NavigationMesh Bake(IReadOnlyList<Collider> colliders, IReadOnlyList<Vector3> marks)
    {
        // A collider has a fingerprint once it was placed.
        List<Solid> solids = [.. colliders.SelectMany(collider => collider.PlaceSolids())];
        return Bake(solids, marks, FingerprintOf(colliders));
    }

    /// <summary>Tells the ground of a scene from every other. The order of its colliders makes no difference.</summary>
    internal ulong FingerprintOf(Scene scene)
    {
        _host.Physics.Settle();
        return FingerprintOf(StaticColliders(scene));
    }

    private static ulong FingerprintOf(IEnumerable<Collider> colliders)
    {
        ulong sum = 0;
        foreach (Collider collider in colliders)
        {
            sum += collider.Fingerprint;
        }

        return sum;
    }

    private static NavigationMesh Bake(IEnumerable<Solid> solids, IReadOnlyList<Vector3> marks, ulong fingerprint)
    {
        var ground = new CollisionMesh(solids);
        Box reach = ground.Bounds.Grown(2f);
        return NavigationBake.Bake(ground, ground.Bounds, [.. marks.Where(reach.Contains)], fingerprint);
    }

    private List<Collider> StaticColliders(Scene scene)
    {
        var colliders = new List<Collider>();
        foreach (Transform root in scene.RootTransforms)
        {
            root.Object.GetAllBelow(colliders);
        }

        colliders.RemoveAll(collider => collider.Leaf < 0 || !StandsStill(collider, GroundMask));
        return colliders;
    }

    internal static bool StandsStill(Collider collider, int layers) =>
        collider is { IsVolume: false, Body: null } and not CharacterBody && (layers & (1 << collider.Object.Layer)) != 0;
}
