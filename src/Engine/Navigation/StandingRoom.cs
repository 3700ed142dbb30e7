using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Navigation;

/// <summary>Finds where somebody has room to stand among solid things.</summary>
internal sealed class StandingRoom(CollisionMesh ground)
{
    public const int MostFloors = 32;

    private readonly float _top = ground.Bounds.Max.Y + 1f;
    private readonly float _depth = ground.Bounds.Size.Y + 2f;

    /// <summary>The heights of all walkable floors in a column with headroom above them, the highest first.</summary>
    public int Floors(float x, float z, Span<float> heights)
    {
        var start = new Vector3(x, _top, z);
        var way = new Way(start, -Vector3.UnitY, _depth, Vector3.Zero);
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

            above = search.Heights[i];
        }

        return count;
    }

    /// <summary>Whether a body fits there; things low enough to step on are no obstacle.</summary>
    public bool HasRoom(Vector3 feet)
    {
        var low = new Vector3(-Walker.Radius, 0f, -Walker.Radius);
        var high = new Vector3(Walker.Radius, Walker.Headroom, Walker.Radius);
        var way = new Way(new Box(feet + low, feet + high));
        var search = new RoomSearch { Feet = feet, HasRoom = true };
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
            if (MathF.Abs(floors[i] - from) <= Walker.StepHeight && HasRoom(new Vector3(x, floors[i], z)))
            {
                height = floors[i];
                return true;
            }
        }

        height = from;
        return false;
    }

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
            while (at > 0 && Heights[at - 1] < height)
            {
                at--;
            }

            // Two triangles meet along a side: the column belongs to both, and the more level one counts.
            int twin = at > 0 && Heights[at - 1] - height < 0.01f ? at - 1 : at < Count && height - Heights[at] < 0.01f ? at : -1;
            if (twin >= 0)
            {
                Normals[twin] = MathF.Max(Normals[twin], normal.Y);
                return;
            }

            if (at < Heights.Length)
            {
                Count = Math.Min(Count + 1, Heights.Length);
                Heights[at..(Count - 1)].CopyTo(Heights[(at + 1)..]);
                Normals[at..(Count - 1)].CopyTo(Normals[(at + 1)..]);
                Heights[at] = height;
                Normals[at] = normal.Y;
            }
        }
    }

    /// <summary>Feels for everything between the height of a step and the top of a head, all round.</summary>
    private struct RoomSearch : ISolidVisitor
    {
        // What only touches is out of the way; slopes at the limit just touch.
        private const float Top = Walker.Headroom - 0.01f;
        private const float Bottom = Walker.StepHeight + 0.01f;
        private const float Reach = Walker.Radius * Walker.Radius;

        /// <summary>Anything more upright is a wall or the face of a step.</summary>
        private const float LeastSlope = 0.2f;

        public Vector3 Feet;
        public bool HasRoom;

        public void Visit(in Solid solid, int index, ref Way way)
        {
            if (!HasRoom)
            {
                return;
            }

            Solid seen = solid.SeenFrom(Feet);
            HasRoom = seen.Kind switch
            {
                SolidKind.Triangle => IsClearOf(seen.A, seen.B, seen.C) && IsClearOfSlope(seen),
                SolidKind.Box when seen.Turn is { X: 0f, Z: 0f } => IsClearOfUpright(seen),
                _ => seen.Gap(new Vector3(0f, Bottom + Walker.Radius, 0f), new Vector3(0f, Top - Walker.Radius, 0f), out _, out _) >= Walker.Radius,
            };
        }

        /// <summary>A slope too steep to walk holds a body like a wall, from its very foot. One lower than a step is stepped over.</summary>
        private static bool IsClearOfSlope(in Solid triangle)
        {
            float level = MathF.Abs(triangle.Face.Y);
            if (level is < LeastSlope or >= Walker.WalkableNormal || triangle.Bounds.Size.Y <= Walker.StepHeight)
            {
                return true;
            }

            return triangle.Gap(new Vector3(0f, Walker.Radius, 0f), new Vector3(0f, Top - Walker.Radius, 0f), out _, out _) >= Walker.Radius - 0.01f;
        }

        private static bool IsClearOfUpright(in Solid box)
        {
            if (box.A.Y + box.B.Y <= Bottom || box.A.Y - box.B.Y >= Top)
            {
                return true;
            }

            Vector3 axis = Vector3.Abs(Vector3.Transform(-box.A, Quaternion.Conjugate(box.Turn)));
            return Maths.Level(Vector3.Max(Vector3.Zero, axis - box.B)).LengthSquared() >= Reach;
        }

        private static bool IsClearOf(Vector3 a, Vector3 b, Vector3 c)
        {
            // Cut off what lies below the step and above the head, then see how near the rest comes.
            Span<Vector3> corners = stackalloc Vector3[8];
            Span<Vector3> cut = stackalloc Vector3[8];
            corners[0] = a;
            corners[1] = b;
            corners[2] = c;
            int count = Cut(corners, 3, cut, Bottom, 1f);
            count = Cut(cut, count, corners, Top, -1f);
            bool isLeft = false;
            bool isRight = false;
            for (int i = 0; i < count; i++)
            {
                Vector3 from = Maths.Level(corners[i]);
                Vector3 along = Maths.Level(corners[(i + 1) % count]) - from;
                float squared = along.LengthSquared();
                Vector3 nearest = from + along * (squared > 1e-9f ? Maths.Clamp01(-Vector3.Dot(from, along) / squared) : 0f);
                if (nearest.LengthSquared() < Reach)
                {
                    return false;
                }

                float side = along.X * -from.Z + along.Z * from.X;
                isLeft |= side > 0f;
                isRight |= side < 0f;
            }

            // All sides pass on one hand: the axis goes through it.
            return count == 0 || isLeft == isRight;
        }

        private static int Cut(ReadOnlySpan<Vector3> corners, int count, Span<Vector3> kept, float height, float sign)
        {
            int result = 0;
            for (int i = 0; i < count; i++)
            {
                Vector3 from = corners[i];
                Vector3 to = corners[(i + 1) % count];
                float begin = (from.Y - height) * sign;
                float end = (to.Y - height) * sign;
                if (begin >= 0f)
                {
                    kept[result++] = from;
                }

                if (begin * end < 0f)
                {
                    kept[result++] = from + (to - from) * (begin / (begin - end));
                }
            }

            return result;
        }
    }
}
