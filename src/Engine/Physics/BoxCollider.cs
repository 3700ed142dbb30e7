/*
 * Turns a centre and a size in the object's own space into a turned box in the world, and marks
 * the collider for reshaping when either is set.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed class BoxCollider : Collider
{
    private Vector3 _center;
    private Vector3 _size = Vector3.One;

    public Vector3 Center
    {
        get => _center;
        set
        {
            _center = value;
            MarkReshaped();
        }
    }

    public Vector3 Size
    {
        get => _size;
        set
        {
            _size = value;
            MarkReshaped();
        }
    }

    private protected override string? Place(out Box bounds)
    {
        // A mirrored scale must not give negative halves: size 2 at scale -3 gives 3.
        Vector3 half = Vector3.Abs(_size * Transform.Scale) * 0.5f;
        Solid = Solid.Box(Transform.PointToWorld(_center), half, Transform.Rotation, default);
        bounds = Solid.Bounds;
        return half is { X: > 0f, Y: > 0f, Z: > 0f } ? null : NoSize;
    }
}
