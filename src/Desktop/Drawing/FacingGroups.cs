using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// Sorts a mesh's triangles by the side they look to. Nearly half of a street looks away from the eye: those triangles
/// are never seen, and finding that out for each single one is what software drawing spends most of its time on. The same
/// goes for those beside the picture.
/// </summary>
internal sealed class FacingGroups
{
    /// <summary>Steps from one side to the next, along each axis of a normal.</summary>
    private const float Steps = 3f;

    /// <summary>A mesh is cut into so many parts along each side.</summary>
    private const float Cuts = 5f;

    private readonly Group[] _groups;

    /// <param name="Reach">How far the plane of any of its triangles lies behind the middle.</param>
    /// <param name="IsFewLeaves">Whether it belongs to the leaves that a thinner tree keeps.</param>
    private readonly record struct Group(int Part, int First, int Count, Vector3 Middle, Vector3 Normal, float Cosine, float Sine, float Reach, float Radius, bool IsFewLeaves = false);

    /// <summary>Sorts the indices within each part.</summary>
    /// <param name="fewLeaves">So many indices of the leaves make a thinner tree, and stay the first.</param>
    public FacingGroups(MeshPart[] parts, ushort[] indices, SceneryVertex[] vertices, in Box bounds, int fewLeaves)
    {
        var groups = new List<Group>();
        Vector3 cut = Vector3.Max((bounds.Max - bounds.Min) / Cuts, new Vector3(0.1f));
        for (int part = 0; part < parts.Length; part++)
        {
            MeshPart whole = parts[part];
            if (whole.Material.StartsWith("leaf/", StringComparison.Ordinal))
            {
                // Leaves are seen from both sides.
                int first = groups.Count;
                Sort(groups, part, whole with { IndexCount = fewLeaves }, indices, vertices, bounds.Min, cut, false);
                for (int i = first; i < groups.Count; i++)
                {
                    groups[i] = groups[i] with { IsFewLeaves = true };
                }

                Sort(groups, part, whole with { FirstIndex = whole.FirstIndex + fewLeaves, IndexCount = whole.IndexCount - fewLeaves }, indices, vertices, bounds.Min, cut, false);
            }
            else if (whole.Material.StartsWith("wire/", StringComparison.Ordinal))
            {
                // Wires get their thickness only while they are drawn.
                groups.Add(new Group(part, whole.FirstIndex, whole.IndexCount, default, default, 1f, 0f, float.PositiveInfinity, float.PositiveInfinity));
            }
            else
            {
                Sort(groups, part, whole, indices, vertices, bounds.Min, cut, true);
            }
        }

        _groups = [.. groups];
    }

    /// <summary>Copies the indices of all triangles that may be seen from around the eye.</summary>
    /// <param name="found">Gets the indices, and <paramref name="foundParts"/> where each part's lie in it.</param>
    /// <param name="fewLeaves">How many of the leaves' indices make a thinner tree.</param>
    /// <returns>How many there are.</returns>
    public int Find(in ViewSides view, float around, ushort[] indices, MeshPart[] parts, ushort[] found, MeshPart[] foundParts, out int fewLeaves)
    {
        int to = 0, start = 0, part = 0;
        fewLeaves = 0;
        foreach (ref readonly Group group in _groups.AsSpan())
        {
            if (group.Part != part)
            {
                foundParts[part] = parts[part] with { FirstIndex = start, IndexCount = to - start };
                (part, start) = (group.Part, to);
            }

            if (MaySee(group, view, around))
            {
                indices.AsSpan(group.First, group.Count).CopyTo(found.AsSpan(to));
                to += group.Count;
                fewLeaves += group.IsFewLeaves ? group.Count : 0;
            }
        }

        foundParts[part] = parts[part] with { FirstIndex = start, IndexCount = to - start };
        return to;
    }

    /// <summary>Brings triangles of a part together that lie close to each other and, where it matters, look to the same side.</summary>
    private static void Sort(List<Group> groups, int part, MeshPart range, ushort[] indices, SceneryVertex[] vertices, Vector3 corner, Vector3 cut, bool bySide)
    {
        int count = range.IndexCount / 3;
        var keys = new int[count];
        var triangles = new (ushort A, ushort B, ushort C)[count];
        for (int i = 0; i < count; i++)
        {
            int at = range.FirstIndex + i * 3;
            triangles[i] = (indices[at], indices[at + 1], indices[at + 2]);
            Vector3 side = bySide ? NormalOf(triangles[i], vertices) * Steps : Vector3.Zero, place = (vertices[indices[at]].Position - corner) / cut;
            keys[i] = Step(side.X) | Step(side.Y) << 3 | Step(side.Z) << 6 | (int)place.X << 9 | (int)place.Y << 12 | (int)place.Z << 15;
        }

        Array.Sort(keys, triangles);
        for (int i = 0; i < count; i++)
        {
            (indices[range.FirstIndex + i * 3], indices[range.FirstIndex + i * 3 + 1], indices[range.FirstIndex + i * 3 + 2]) = triangles[i];
        }

        for (int first = 0, next; first < count; first = next)
        {
            next = first + 1;
            while (next < count && keys[next] == keys[first])
            {
                next++;
            }

            Group group = GroupOf(part, range.FirstIndex + first * 3, triangles.AsSpan(first, next - first), vertices);
            groups.Add(bySide ? group : group with { Cosine = 1f, Sine = 0f, Reach = float.PositiveInfinity });
        }

        static int Step(float value) => (int)MathF.Round(value) + (int)Steps;
    }

    private static bool MaySee(in Group group, in ViewSides view, float around)
    {
        Vector3 way = view.Eye - group.Middle;
        float square = way.LengthSquared(), along = Vector3.Dot(way, group.Normal), aside = MathF.Sqrt(MathF.Max(0f, square - along * along));
        return along * group.Cosine + aside * group.Sine + group.Reach + around > 0f
            && view.MaySee(-way, MathF.Sqrt(square), group.Radius + around);
    }

    private static Group GroupOf(int part, int first, ReadOnlySpan<(ushort A, ushort B, ushort C)> triangles, SceneryVertex[] vertices)
    {
        Box room = Box.Empty;
        Vector3 sum = Vector3.Zero;
        foreach ((ushort A, ushort B, ushort C) triangle in triangles)
        {
            sum += NormalOf(triangle, vertices);
            room = room.Grown(Box.Of([vertices[triangle.A].Position, vertices[triangle.B].Position, vertices[triangle.C].Position]));
        }

        Vector3 middle = room.Center, normal = Maths.Normalize(sum);
        float radius = Vector3.Distance(room.Max, middle);
        float cosine = 1f, reach = float.NegativeInfinity;
        foreach ((ushort A, ushort B, ushort C) triangle in triangles)
        {
            Vector3 own = NormalOf(triangle, vertices);
            if (own != Vector3.Zero)
            {
                cosine = MathF.Min(cosine, Vector3.Dot(own, normal));
                reach = MathF.Max(reach, Vector3.Dot(own, middle - vertices[triangle.A].Position));
            }
        }

        // Where they look to more than one side, the group always counts as seen.
        return cosine > 0.1f
            ? new Group(part, first, triangles.Length * 3, middle, normal, cosine, MathF.Sqrt(1f - MathF.Min(1f, cosine * cosine)), reach, radius)
            : new Group(part, first, triangles.Length * 3, middle, normal, 1f, 0f, float.PositiveInfinity, radius);
    }

    /// <summary>To the side from which a triangle is seen; nothing for one without an area.</summary>
    private static Vector3 NormalOf((ushort A, ushort B, ushort C) triangle, SceneryVertex[] vertices)
    {
        Vector3 a = vertices[triangle.A].Position;
        return Maths.Normalize(Vector3.Cross(vertices[triangle.C].Position - a, vertices[triangle.B].Position - a));
    }
}
