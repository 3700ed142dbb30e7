/*
 * Answers which colliders a sphere or capsule overlaps, and which point of a collider is nearest
 * to a place. The overlap queries build a Probe for Overlap, which settles moved colliders, walks
 * the tree through the box around the probe and lets OverlapSearch measure and rank the
 * candidates. NearestSearch does the measuring: it keeps the smallest gap over a collider's
 * pieces, and NearestPoint uses it directly, without the tree.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    /// <summary>
    /// Runs parallel to the caller's buffer during a query and is replaced only when that buffer is
    /// longer; slots from Count on hold leftovers.
    /// </summary>
    private float[] _distances = new float[64];

    /// <summary>Everything within a sphere: each collider once, the one nearest to the centre first. Where the buffer is too small, the farthest are missing.</summary>
    public int OverlapSphere(Vector3 center, float radius, int mask, Span<Collider> found, bool volumes = false) =>
        Overlap(Probe.Sphere(center, radius), mask, found, volumes);

    /// <param name="from">The centre of the rounding at one end.</param>
    /// <param name="to">The centre of the rounding at the other end.</param>
    public int OverlapCapsule(Vector3 from, Vector3 to, float radius, int mask, Span<Collider> found, bool volumes = false) =>
        Overlap(Probe.Capsule(from, to, radius), mask, found, volumes);

    /// <summary>Whether a sphere touches anything at all.</summary>
    public bool TouchesSphere(Vector3 center, float radius, int mask, bool volumes = false)
    {
        Collider? one = null;
        return Overlap(Probe.Sphere(center, radius), mask, new Span<Collider>(ref one!), volumes) > 0;
    }

    /// <summary>
    /// Gives back the place itself if it lies in or on the collider, or if the collider is not in
    /// the tree.
    /// </summary>
    internal Vector3 NearestPoint(Collider collider, Vector3 to)
    {
        if (collider.Leaf < 0)
        {
            return to;
        }

        // A mesh may hold a whole town: looked at in growing circles, only what is near costs anything.
        var search = new NearestSearch { Probe = Probe.Sphere(to, 0f), Gap = float.PositiveInfinity };
        // No point of the collider lies farther away than this, so a room grown beyond it covers
        // the whole collider and ends the search.
        float farthest = (to - collider.PlacedBounds.Center).Length() + collider.PlacedBounds.Size.Length();
        // A gap no larger than the radius is final, because the room holds everything that near.
        // With radius 1, a piece at 1.5 may be met in a corner of the room while one at 1.2 lies
        // outside it, so the next round looks with 4.
        for (float radius = 1f; search.Gap > radius; radius *= 4f)
        {
            search.Look(collider, new Box(to, to).Grown(radius));
            if (radius > farthest)
            {
                break;
            }
        }

        return search.Gap <= 0f ? to : search.Point;
    }

    private int Overlap(in Probe probe, int mask, Span<Collider> found, bool volumes)
    {
        if (!(probe.Radius > 0f) || !Maths.IsFinite(probe.Center) || !Maths.IsFinite(probe.HalfLine) || found.IsEmpty)
        {
            return 0;
        }

        Settle();
        if (_distances.Length < found.Length)
        {
            _distances = new float[found.Length];
        }

        var room = new Box(probe.Center - probe.Reach, probe.Center + probe.Reach);
        var way = new Way(room);
        var search = new OverlapSearch { Probe = probe, Room = room, Mask = mask, Volumes = volumes, Found = found, Distances = _distances };
        _tree.Visit(ref way, ref search);
        return search.Count;
    }

    private ref struct OverlapSearch : IColliderVisitor
    {
        public Probe Probe;
        public Box Room;
        public int Mask;
        public bool Volumes;
        public Span<Collider> Found;
        public Span<float> Distances;
        public int Count;

        public void Visit(Collider collider, ref Way way)
        {
            if (!Counts(collider, Mask, Volumes))
            {
                return;
            }

            var body = new NearestSearch { Probe = Probe, Gap = float.PositiveInfinity };
            body.Look(collider, Room);
            if (body.Gap > 0f)
            {
                return;
            }

            // For a sphere, gap plus radius is the distance from its centre: radius 2 and gap -0.5
            // give 1.5. A capsule's gap counts from its inner line, so a second search with a bare
            // point measures from the centre.
            float distance = body.Gap + Probe.Radius;
            if (Probe.HalfLine != Vector3.Zero)
            {
                var center = new NearestSearch { Probe = Probe.Sphere(Probe.Center, 0f), Gap = float.PositiveInfinity };
                center.Look(collider, Room);
                distance = center.Gap;
            }

            Rank(collider, MathF.Max(distance, 0f));
        }

        /// <summary>
        /// Inserts in order of distance, then Id, so ties do not depend on the tree's order. With
        /// three slots holding 1, 2 and 3, a new 1.5 takes the second, 2 moves on and 3 drops out;
        /// a new 4 is ignored.
        /// </summary>
        private void Rank(Collider collider, float distance)
        {
            int at = Count;
            while (at > 0 && (distance < Distances[at - 1] || (distance == Distances[at - 1] && collider.Id < Found[at - 1].Id)))
            {
                at--;
            }

            if (at < Found.Length)
            {
                Count = Math.Min(Count + 1, Found.Length);
                Found[at..(Count - 1)].CopyTo(Found[(at + 1)..]);
                Distances[at..(Count - 1)].CopyTo(Distances[(at + 1)..]);
                Found[at] = collider;
                Distances[at] = distance;
            }
        }
    }

    private struct NearestSearch : ISolidVisitor
    {
        public Probe Probe;
        public float Gap;
        public Vector3 Point;

        public void Look(Collider collider, Box room)
        {
            var way = new Way(room);
            if (collider.PlacedMesh is { } mesh)
            {
                mesh.Visit(ref way, ref this);
            }
            else
            {
                Visit(collider.Solid, 0, ref way);
            }
        }

        public void Visit(in Solid solid, int index, ref Way way)
        {
            float gap = Probe.Gap(solid.SeenFrom(Probe.Center), Vector3.Zero, out Vector3 point, out _);
            if (gap < Gap)
            {
                Gap = gap;
                // The solid was measured relative to the probe's centre, so the point has to be
                // moved back into the world.
                Point = point + Probe.Center;
            }
        }
    }
}
