/*
 * Builds a capsule in the world from a centre, radius and height in the object's own space, and
 * marks the collider for reshaping when one is set.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>An upright capsule that turns with its object.</summary>
public sealed class CapsuleCollider : Collider
{
    private Vector3 _center;
    private float _radius = 0.3f;
    private float _height = 1.8f;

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

    /// <summary>From end to end; never less than a sphere of its radius.</summary>
    public float Height
    {
        get => _height;
        set
        {
            _height = value;
            MarkReshaped();
        }
    }

    private protected override string? Place(out Box bounds)
    {
        Vector3 scale = Vector3.Abs(Transform.Scale);
        // A capsule has to stay round, so the larger of the two sideways scales counts.
        float radius = _radius * MathF.Max(scale.X, scale.Z);
        Vector3 center = Transform.PointToWorld(_center);
        // From the centre to each end of the middle line: 0.9 - 0.3 = 0.6 by default. A height of
        // 0.4 would fall below zero, so it becomes a sphere.
        Vector3 half = Transform.Up * MathF.Max(0f, _height * scale.Y * 0.5f - radius);
        Solid = Solid.Capsule(center - half, center + half, radius, default);
        bounds = Solid.Bounds;
        return radius > 0f ? null : NoSize;
    }
}
