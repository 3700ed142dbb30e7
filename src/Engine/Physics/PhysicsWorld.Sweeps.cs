/*
 * Moves a sphere or a turned box along a line and reports the colliders it meets, nearest first.
 * The public methods build a Probe, and the Sweep with a span does the work: it settles moved
 * colliders and walks the tree with SweepSearch, which runs a PieceSweep over each collider and
 * ranks its nearest hit. For meshes, PieceSweep also asks TouchedPieces which planes the probe
 * touches at its start, so that it can slide along a floor.
 */
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    /// <summary>The first thing that a sphere meets on its way, leaving out what it touches at its start.</summary>
    public bool SweepSphere(Vector3 from, float radius, Vector3 direction, float length, int mask, out Hit hit, bool volumes = false) =>
        Sweep(Probe.Sphere(from, radius), direction, length, mask, out hit, volumes);

    /// <summary>Everything that a sphere meets on its way: each collider once, nearest first. Where the buffer is too small, the farthest are missing.</summary>
    public int SweepSphere(Vector3 from, float radius, Vector3 direction, float length, int mask, Span<Hit> hits, bool volumes = false) =>
        Sweep(Probe.Sphere(from, radius), direction, length, mask, hits, volumes);

    /// <summary>
    /// Takes half sizes, not full ones. A half size of zero leaves the box without rounding, and so
    /// without a radius, and the sweep then finds nothing.
    /// </summary>
    public bool SweepBox(Vector3 from, Vector3 halfSize, Quaternion turn, Vector3 direction, float length, int mask, out Hit hit, bool volumes = false) =>
        Sweep(Probe.Box(from, halfSize, turn), direction, length, mask, out hit, volumes);

    public int SweepBox(Vector3 from, Vector3 halfSize, Quaternion turn, Vector3 direction, float length, int mask, Span<Hit> hits, bool volumes = false) =>
        Sweep(Probe.Box(from, halfSize, turn), direction, length, mask, hits, volumes);

    private bool Sweep(in Probe probe, Vector3 direction, float length, int mask, out Hit hit, bool volumes)
    {
        // Lets the span point at the caller's hit without clearing it first. The ranking reads
        // only slots it has filled, and a sweep without a result sets the default below.
        Unsafe.SkipInit(out hit);
        var one = new Span<Hit>(ref hit);
        if (Sweep(probe, direction, length, mask, one, volumes) > 0)
        {
            return true;
        }

        hit = default;
        return false;
    }

    private int Sweep(in Probe probe, Vector3 direction, float length, int mask, Span<Hit> hits, bool volumes)
    {
        direction = Maths.Normalize(direction);
        if (direction == Vector3.Zero || !(length > 0f) || !(probe.Radius > 0f) || !Maths.IsFinite(probe.Center) || hits.IsEmpty)
        {
            return 0;
        }

        Settle();
        // The reach widens the way, so that the tree also offers colliders that the centre's line
        // misses but the probe's body may meet.
        var way = new Way(probe.Center, direction, length, probe.Reach);
        var search = new SweepSearch { Probe = probe, Mask = mask, Volumes = volumes, Hits = hits };
        _tree.Visit(ref way, ref search);
        _host.Blueprint.Note(probe.Center, probe.Center + direction * (search.Count > 0 ? hits[0].Distance : length), search.Count > 0);
        return search.Count;
    }

    private ref struct SweepSearch : IColliderVisitor
    {
        public Probe Probe;
        public int Mask;
        public bool Volumes;
        public Span<Hit> Hits;
        public int Count;

        public void Visit(Collider collider, ref Way way)
        {
            if (!Counts(collider, Mask, Volumes))
            {
                return;
            }

            var pieces = new PieceSweep { Probe = Probe, Best = float.PositiveInfinity };
            // The pieces shorten a copy. Shortening the shared way at a collider's first hit would
            // hide colliders behind it that still have room in the buffer.
            Way own = way;
            if (collider.PlacedMesh is { } mesh)
            {
                pieces.Mesh = mesh;
                mesh.Visit(ref own, ref pieces);
            }
            else
            {
                pieces.Visit(collider.Solid, 0, ref own);
            }

            if (pieces.Best < float.PositiveInfinity)
            {
                Rank(new Hit(pieces.Best, pieces.Point, pieces.Normal, collider.GroundOf(pieces.Met), collider));
                // Only a full buffer may cut the way: with two slots holding 3 and 7, nothing
                // beyond 7 can get in any more.
                if (Count == Hits.Length)
                {
                    way.Length = MathF.Min(way.Length, Hits[^1].Distance);
                }
            }
        }

        /// <summary>
        /// Keeps Hits sorted by distance, then Id. With two slots holding 3 and 7, a hit at 5
        /// pushes out the 7, while one at 9 is dropped.
        /// </summary>
        private void Rank(Hit hit)
        {
            int at = Count;
            while (at > 0 && (hit.Distance < Hits[at - 1].Distance || (hit.Distance == Hits[at - 1].Distance && hit.Collider.Id < Hits[at - 1].Collider.Id)))
            {
                at--;
            }

            if (at < Hits.Length)
            {
                Count = Math.Min(Count + 1, Hits.Length);
                Hits[at..(Count - 1)].CopyTo(Hits[(at + 1)..]);
                Hits[at] = hit;
            }
        }
    }

    /// <summary>The planes of the triangles that a sweep touches at its start: one that lies on the floor must not bump into the next triangle of it.</summary>
    [InlineArray(Room)]
    private struct FloorPlanes
    {
        /// <summary>
        /// The planes lie inside the struct, without an allocation. Once six different ones are
        /// found, further planes are not remembered, and their triangles can be hit.
        /// </summary>
        public const int Room = 6;
        private Plane _first;
    }

    private struct TouchedPieces : ISolidVisitor
    {
        public Probe Probe;
        public FloorPlanes Floors;
        public int Count;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            if (solid.Kind != SolidKind.Triangle || Count == FloorPlanes.Room)
            {
                return;
            }

            Solid seen = solid.SeenFrom(Probe.Center);
            // The plane test is cheap and rules out most far triangles' exact measurement; the gap
            // then decides.
            if (!Probe.StaysOff(seen, Vector3.Zero, Vector3.Zero, Probe.TouchingGap) && Probe.Gap(seen, Vector3.Zero, out _, out _) <= Probe.TouchingGap)
            {
                Plane plane = PlaneOf(seen);
                // Triangles of one flat floor share a plane and should take up one slot together.
                for (int i = 0; i < Count; i++)
                {
                    if (IsSame(Floors[i], plane))
                    {
                        return;
                    }
                }

                Floors[Count++] = plane;
            }
        }
    }

    private struct PieceSweep : ISolidVisitor
    {
        public Probe Probe;
        public CollisionMesh? Mesh;
        public float Best;
        public Vector3 Point;
        public Vector3 Normal;
        public Solid Met;
        /// <summary>
        /// Found at most once per collider, when the first triangle gets past the cheaper tests.
        /// </summary>
        private FloorPlanes _floors;
        private int _floorCount;
        private bool _knowsFloors;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            Solid seen = solid.SeenFrom(Probe.Center);
            // Three reasons to pass over a piece, cheapest first: the probe stays on one side of
            // it all the way, touches it already at the start, or would slide along a plane it
            // touches. Without the last, a box on a floor of two triangles would bump into the
            // edge of the second.
            if (Probe.StaysOff(seen, Vector3.Zero, way.Direction * way.Length, 0f)
                || Probe.Gap(seen, Vector3.Zero, out _, out _) <= Probe.TouchingGap
                || IsOnTouchedFloor(seen))
            {
                return;
            }

            if (Probe.Sweep(seen, way.Direction, MathF.Min(way.Length, Best), 0f, 0f, out float distance, out Vector3 point, out Vector3 normal) && distance < Best)
            {
                Best = distance;
                Point = point + Probe.Center;
                Normal = normal;
                // Kept as it was given, not relative to the probe, because GroundOf is asked about
                // it once the search is over.
                Met = solid;
                way.Length = distance;
            }
        }

        private bool IsOnTouchedFloor(in Solid seen)
        {
            if (Mesh == null || seen.Kind != SolidKind.Triangle)
            {
                return false;
            }

            if (!_knowsFloors)
            {
                FindFloors(Mesh);
            }

            Plane plane = PlaneOf(seen);
            for (int i = 0; i < _floorCount; i++)
            {
                if (IsSame(_floors[i], plane))
                {
                    return true;
                }
            }

            return false;
        }

        /// <summary>
        /// Runs in the middle of a visit to the same mesh, so CollisionMesh.Visit has to allow
        /// nested visits.
        /// </summary>
        private void FindFloors(CollisionMesh mesh)
        {
            var start = new Way(new Box(Probe.Center - Probe.Reach, Probe.Center + Probe.Reach));
            var touched = new TouchedPieces { Probe = Probe };
            mesh.Visit(ref start, ref touched);
            (_floors, _floorCount, _knowsFloors) = (touched.Floors, touched.Count, true);
        }
    }

    /// <summary>
    /// Points p on the plane satisfy dot(normal, p) + D = 0. The triangles passed in are relative
    /// to the probe's centre, so D is measured from there.
    /// </summary>
    private static Plane PlaneOf(in Solid triangle) => new(triangle.Face, -Vector3.Dot(triangle.Face, triangle.A));

    /// <summary>
    /// Planes facing opposite ways count as the same, so winding does not matter: normal (0, 1, 0)
    /// with D -2 and normal (0, -1, 0) with D 2 give a facing of -1 and a difference of 0. Normals
    /// may differ by about a quarter of a degree, and D by less than 0.002.
    /// </summary>
    private static bool IsSame(Plane a, Plane b)
    {
        float facing = Vector3.Dot(a.Normal, b.Normal);
        return MathF.Abs(facing) > 0.99999f && MathF.Abs(a.D - MathF.Sign(facing) * b.D) < 2e-3f;
    }
}
