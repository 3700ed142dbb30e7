/*
 * Places a sphere in the world as a capsule whose two ends coincide, and reports itself reshaped
 * whenever center or radius is set.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed class SphereCollider : Collider
{
    private Vector3 _center;
    private float _radius = 0.5f;

    public Vector3 Center
    {
        get => _center;
        set
        {
            _center = value;
            MarkReshaped();
        }
    }

    public float Radius
    {
        get => _radius;
        set
        {
            _radius = value;
            MarkReshaped();
        }
    }

    private protected override string? Place(out Box bounds)
    {
        Vector3 scale = Vector3.Abs(Transform.Scale);
        // The largest absolute axis scale counts, so the shape stays round: radius 0.5 under scale
        // (1, -3, 2) gives 1.5.
        float radius = _radius * MathF.Max(scale.X, MathF.Max(scale.Y, scale.Z));
        Vector3 center = Transform.PointToWorld(_center);
        Solid = Solid.Capsule(center, center, radius, default);
        bounds = Solid.Bounds;
        return radius > 0f ? null : NoSize;
    }
}
