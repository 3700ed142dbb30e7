using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    internal Vector3 NearestPoint(Collider collider, Vector3 to)
    {
        if (collider.Leaf < 0)
        {
            return to;
        }

        var search = new NearestSearch { To = to, Gap = float.PositiveInfinity, Point = to };
        if (collider.PlacedMesh is { } mesh)
        {
            var way = new Way(mesh.Bounds);
            mesh.Visit(ref way, ref search);
        }
        else
        {
            var way = new Way(collider.PlacedBounds);
            search.Visit(collider.Solid, 0, ref way);
        }

        return search.Gap <= 0f ? to : search.Point;
    }

    private struct NearestSearch : ISolidVisitor
    {
        public Vector3 To;
        public float Gap;
        public Vector3 Point;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            float gap = solid.SeenFrom(To).Gap(Vector3.Zero, Vector3.Zero, out Vector3 point, out _);
            if (gap < Gap)
            {
                Gap = gap;
                Point = point + To;
            }
        }
    }
}
