using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>The solid shape of a whole place, for what never moves. Where its object stands elsewhere it is built anew there.</summary>
public sealed class MeshCollider : Collider
{
    private CollisionData? _data;
    private CollisionMesh? _mesh;

    /// <summary>The shape as authored. Give a prepared <see cref="Mesh"/> instead where building it would take too long in a frame.</summary>
    public CollisionData? Data
    {
        get => _data;
        set
        {
            _data = value;
            _mesh = null;
            MarkMoved();
        }
    }

    /// <summary>A shape that was prepared beforehand, for an object that stands at the origin.</summary>
    public CollisionMesh? Mesh
    {
        get => _mesh;
        set
        {
            _mesh = value;
            _data = null;
            MarkMoved();
        }
    }

    private protected override string? Place(out Box bounds)
    {
        bounds = Box.Empty;
        bool isAtOrigin = Transform.ToWorld.IsIdentity;
        if (Vector3.Dot(Transform.Up, Vector3.UnitY) < 0.99999f)
        {
            return "is tilted; a mesh can only be turned about the vertical axis";
        }

        if (_data == null && !isAtOrigin)
        {
            return "has a prepared shape and must stand at the origin";
        }

        PlacedMesh = _data == null ? _mesh : new CollisionMesh(isAtOrigin ? _data : Placed(_data, Transform), Name, Log);
        bounds = PlacedMesh?.Bounds ?? Box.Empty;
        return PlacedMesh is { Count: > 0 } ? null : NoSize;
    }

    private static CollisionData Placed(CollisionData data, Transform at)
    {
        var placed = new CollisionData();
        Vector3 scale = Vector3.Abs(at.Scale);
        foreach (CollisionBox box in data.Boxes)
        {
            placed.Boxes.Add(new CollisionBox(at.PointToWorld(box.Center), box.HalfSize * scale, box.Yaw + at.Yaw, box.Ground));
        }

        foreach (CollisionTriangle triangle in data.Triangles)
        {
            placed.Triangles.Add(new CollisionTriangle(at.PointToWorld(triangle.A), at.PointToWorld(triangle.B), at.PointToWorld(triangle.C), triangle.Ground));
        }

        return placed;
    }
}
