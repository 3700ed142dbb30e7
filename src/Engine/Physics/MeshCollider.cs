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

    internal override ulong Fingerprint
    {
        get
        {
            var place = new Fingerprint();
            place.AddRoughly(Transform.Position);
            place.AddRoughly(Transform.Forward);
            place.AddRoughly(Transform.Scale);
            return place.Value ^ (_data == null ? _mesh?.Fingerprint ?? 0 : Physics.Fingerprint.Of(_data));
        }
    }

    private protected override string? Place(out Box bounds)
    {
        bounds = Box.Empty;
        bool isAtOrigin = Transform.ToWorld.IsIdentity;
        if (_data == null && !isAtOrigin)
        {
            return "has a prepared shape and must stand at the origin";
        }

        PlacedMesh = _data == null ? _mesh : new CollisionMesh(CollisionMesh.SolidsOf(_data).Select(Placed), Name, Log);
        bounds = PlacedMesh?.Bounds ?? Box.Empty;
        return PlacedMesh is { Count: > 0 } ? null : NoSize;
    }

    private Solid Placed(Solid solid) => solid.Scaled(Transform.Scale).Turned(Transform.Rotation).SeenFrom(-Transform.Position);
}
