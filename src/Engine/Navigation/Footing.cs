/*
 * Searches a collision mesh by handing it small visitors that keep their findings in their own
 * fields. Floors looks down a column, sorts the surfaces it meets and keeps those that are level
 * enough and have headroom. HasRoom tests a capsule at one place. Stand joins the two, picking the
 * highest floor within a step of a known height where the capsule fits.
 */
using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Navigation;

/// <summary>Finds where somebody has room to stand among solid things.</summary>
internal sealed class Footing(CollisionMesh ground)
{
    public const int MostFloors = 32;

    /// <summary>
    /// The ray starts 1 above the mesh and ends 1 below it, so surfaces right at the bounds are
    /// still crossed.
    /// </summary>
    private readonly float _top = ground.Bounds.Max.Y + 1f;
    private readonly float _depth = ground.Bounds.Size.Y + 2f;

    /// <summary>The heights of all walkable floors in a column with headroom above them, the highest first.</summary>
    public int Floors(float x, float z, Span<float> heights)
    {
        var start = new Vector3(x, _top, z);
        var way = new Way(start, -Vector3.UnitY, _depth, Vector3.Zero);
        // Twice MostFloors, because surfaces that are too steep or too low under another take up
        // places before they are sifted out.
        var search = new ColumnSearch { Start = start, Depth = _depth, Heights = stackalloc float[MostFloors * 2], Normals = stackalloc float[MostFloors * 2] };
        ground.Visit(ref way, ref search);
        int count = 0;
        float above = float.PositiveInfinity;
        for (int i = 0; i < search.Count && count < heights.Length; i++)
        {
            if (above - search.Heights[i] >= Walker.Headroom && search.Normals[i] >= Walker.WalkableNormal)
            {
                heights[count++] = search.Heights[i];
            }

            // Rejected surfaces count here too: a steep one still takes headroom from the floor
            // beneath it.
            above = search.Heights[i];
        }

        return count;
    }

    /// <summary>Whether a body fits there; things low enough to step on are no obstacle.</summary>
    public bool HasRoom(Vector3 feet)
    {
        // The capsule's underside is at StepHeight above the feet and its top at Headroom; the
        // ends given are the centres of its round caps, so each is moved in by Radius.
        Vector3 low = feet + new Vector3(0f, Walker.StepHeight + Walker.Radius, 0f);
        Vector3 high = feet + new Vector3(0f, Walker.Headroom - Walker.Radius, 0f);
        var probe = Probe.Capsule(low, high, Walker.Radius);
        var way = new Way(new Box(low - new Vector3(Walker.Radius), high + new Vector3(Walker.Radius)));
        // HasRoom must start as true, since the visitor only ever turns it off.
        var search = new RoomSearch { Probe = probe, HasRoom = true };
        ground.Visit(ref way, ref search);
        return search.HasRoom;
    }

    /// <summary>The height at which somebody who comes from a place a little beside this can stand here.</summary>
    public bool Stand(float x, float z, float from, out float height)
    {
        Span<float> floors = stackalloc float[MostFloors];
        int count = Floors(x, z, floors);
        for (int i = 0; i < count; i++)
        {
            // Floors come highest first, so of two within reach the upper one wins unless the body
            // does not fit there.
            if (MathF.Abs(floors[i] - from) <= Walker.StepHeight && HasRoom(new Vector3(x, floors[i], z)))
            {
                height = floors[i];
                return true;
            }
        }

        height = from;
        return false;
    }

    /// <summary>
    /// A ref struct because its spans lie on the stack of Floors; it must not outlive that call.
    /// </summary>
    private ref struct ColumnSearch : ISolidVisitor
    {
        public Vector3 Start;
        public float Depth;
        public Span<float> Heights;
        public Span<float> Normals;
        public int Count;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            if (!solid.SeenFrom(Start).Ray(-Vector3.UnitY, Depth, out float distance, out Vector3 normal))
            {
                return;
            }

            float height = Start.Y - distance;
            int at = Count;
            // Insertion from the lower end keeps heights descending, whatever order the solids
            // come in.
            while (at > 0 && Heights[at - 1] < height)
            {
                at--;
            }

            // Two triangles meet along a side: the column belongs to both, and the more level one counts.
            int twin = at > 0 && Heights[at - 1] - height < 0.01f ? at - 1 : at < Count && height - Heights[at] < 0.01f ? at : -1;
            // With 3.000 stored, a hit at 2.995 adds no floor; the first height stays and only the
            // normal may improve.
            if (twin >= 0)
            {
                Normals[twin] = MathF.Max(Normals[twin], normal.Y);
                return;
            }

            if (at < Heights.Length)
            {
                // Count grows first so that the range below is the old tail. When the buffer is
                // full it stays, and the lowest surface drops off the end.
                Count = Math.Min(Count + 1, Heights.Length);
                Heights[at..(Count - 1)].CopyTo(Heights[(at + 1)..]);
                Normals[at..(Count - 1)].CopyTo(Normals[(at + 1)..]);
                Heights[at] = height;
                Normals[at] = normal.Y;
            }
        }
    }

    private struct RoomSearch : ISolidVisitor
    {
        public Probe Probe;
        public bool HasRoom;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            // One obstacle settles the answer, so later solids are skipped.
            if (HasRoom)
            {
                Solid seen = solid.SeenFrom(Probe.Center);
                // Gap is measured only if StaysOff says no; a gap of exactly 0 still counts as
                // room.
                HasRoom = Probe.StaysOff(seen, Vector3.Zero, Vector3.Zero, 0f) || Probe.Gap(seen, Vector3.Zero, out _, out _) >= 0f;
            }
        }
    }
}
