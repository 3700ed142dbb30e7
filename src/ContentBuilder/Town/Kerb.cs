/*
 * Turns the zero lines of a field into chains of points and sets kerb stones along such chains.
 * Edges finds the crossings in each cell of the field, links them by the grid edge they lie on and
 * follows the links from end to end. Build cuts one chain into stones of equal length, picks a
 * mesh for each and lets Place draw it. The direction of a chain matters throughout: the inside,
 * which is the roadway, has to lie on its left, because Place puts the stone's width to the right.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>The black and white stones along every roadway.</summary>
public static class Kerb
{
    public const float Height = 0.15f, Width = 0.24f;
    private const float Stone = 0.6f, Bevel = 0.04f;

    /// <summary>So far the stones stand before the paving, or it would show through their slanted edge.</summary>
    private const float Before = 0.05f;
    private static readonly Paint White = Paint.Plain("CFC4B3"), Black = Paint.Plain("676370");

    /// <summary>The lines on which a field changes its sign, with the inside on their left.</summary>
    public static List<List<Vector2>> Edges(Field edge)
    {
        // Each crossing is named by the grid edge it lies on, so the two cells beside that edge
        // use the same key. They go round it in opposite directions, so it starts a piece in one
        // cell and ends a piece in the other, and no entry is overwritten.
        var next = new Dictionary<(int X, int Z, bool Upright), ((int X, int Z, bool Upright) Key, Vector2 Point)>();
        var points = new Dictionary<(int X, int Z, bool Upright), Vector2>();
        for (int z = edge.Bottom; z < edge.Bottom + edge.Depth - 1; z++)
        {
            for (int x = edge.Left; x < edge.Left + edge.Width - 1; x++)
            {
                float a = edge[x, z], b = edge[x + 1, z], c = edge[x + 1, z + 1], d = edge[x, z + 1];
                // One bit for each corner below zero; 0 and 15 mean that no line passes through. A
                // value of exactly 0 counts as outside.
                int kind = (a < 0f ? 1 : 0) | (b < 0f ? 2 : 0) | (c < 0f ? 4 : 0) | (d < 0f ? 8 : 0);
                if (kind is 0 or 15)
                {
                    continue;
                }

                // Going round the cell, a line enters where the sign turns inside and leaves where it turns outside.
                Span<((int, int, bool) Key, Vector2 Point, bool Entering)> crossings = new ((int, int, bool), Vector2, bool)[4];
                int count = 0;
                // The sides must be added in this order round the cell, because the next crossing
                // in the list is taken as the end of a piece.
                Add(a, b, new(x, z), new(x + 1, z), (x, z, false), crossings);
                Add(b, c, new(x + 1, z), new(x + 1, z + 1), (x + 1, z, true), crossings);
                Add(c, d, new(x + 1, z + 1), new(x, z + 1), (x, z + 1, false), crossings);
                Add(d, a, new(x, z + 1), new(x, z), (x, z, true), crossings);
                for (int i = 0; i < count; i++)
                {
                    if (crossings[i].Entering)
                    {
                        continue;
                    }

                    // Crossings alternate, so the one after a leaving one is an entering one. With
                    // four of them two pieces arise, each cutting off an outside corner, and the
                    // two inside corners stay joined.
                    var to = crossings[(i + 1) % count];
                    next[crossings[i].Key] = (to.Key, to.Point);
                    points[crossings[i].Key] = crossings[i].Point;
                }

                void Add(float from, float to, Vector2 p, Vector2 q, (int, int, bool) key, Span<((int, int, bool) Key, Vector2 Point, bool Entering)> all)
                {
                    if (from < 0f != to < 0f)
                    {
                        // Signs differ here, so the divisor is never 0: from -1 to 3 gives 0.25, a
                        // quarter of the way.
                        all[count++] = (key, Vector2.Lerp(p, q, from / (from - to)), to < 0f);
                    }
                }
            }
        }

        var lines = new List<List<Vector2>>();
        var ends = next.Values.Select(v => v.Key).ToHashSet();
        // Starts that no piece leads to come first, for a line that begins at the field's border
        // would be split if it were entered midway. What remains are closed rings, which may start
        // anywhere. The list is a copy, since the walk below empties next.
        foreach (var start in next.Keys.Where(k => !ends.Contains(k)).Concat(next.Keys).ToList())
        {
            if (!next.ContainsKey(start))
            {
                continue;
            }

            var line = new List<Vector2> { points[start] };
            var at = start;
            // Taking each link out ends the walk at an open end and also when a ring is back at
            // its start, whose crossing is then both first and last in the line.
            while (next.Remove(at, out var step))
            {
                line.Add(step.Point);
                at = step.Key;
            }

            lines.Add(line);
        }

        return lines;
    }

    /// <summary>Sets stones along a line that has the roadway on its left.</summary>
    public static void Build(Func<Vector2, MeshBuilder?> meshAt, IReadOnlyList<Vector2> line, Func<Vector2, float> ground, bool coarse)
    {
        float length = 0f;
        for (int i = 1; i < line.Count; i++)
        {
            length += (line[i] - line[i - 1]).Length();
        }

        float stone = coarse ? Stone * 2f : Stone;
        // Rounding the count stretches or shrinks the stones a little so that they fill the line:
        // length 10 gives 17 stones of about 0.59, or 8 of 1.25 when coarse. The line needs at
        // least two points.
        int count = Math.Max(1, (int)MathF.Round(length / stone));
        Vector2 before = line[0];
        int place = 1;
        float passed = 0f;
        for (int i = 0; i < count; i++)
        {
            float goal = length * (i + 1) / count;
            // Passed is the length up to the point before place, so the goal lies on the piece
            // that ends at place. The last piece is never left, even if rounding puts the goal
            // slightly beyond it.
            while (place < line.Count - 1 && passed + (line[place] - line[place - 1]).Length() < goal)
            {
                passed += (line[place] - line[place - 1]).Length();
                place++;
            }

            float part = (line[place] - line[place - 1]).Length();
            Vector2 end = Vector2.Lerp(line[place - 1], line[place], part > 0f ? Maths.Clamp01((goal - passed) / part) : 1f);
            // The middle decides, so a stone belongs to one mesh only. Where there is no mesh the
            // stone is left out, but it still counts, so the colours go on in step behind the gap.
            // Very short stones are dropped before Place would have to normalize next to nothing.
            if (meshAt((before + end) / 2f) is MeshBuilder mesh && (end - before).Length() > 0.05f)
            {
                Place(mesh, i % 2 == 0 ? White : Black, before, end, ground, coarse);
            }

            before = end;
        }
    }

    private static void Place(MeshBuilder mesh, Paint paint, Vector2 from, Vector2 to, Func<Vector2, float> ground, bool coarse)
    {
        Vector2 along = Vector2.Normalize(to - from);

        // The line has the roadway on its left, so the pavement is on its right.
        Vector2 away = new(along.Y, -along.X);
        float low0 = ground(from), low1 = ground(to), top = Height + 0.012f;
        // Out1 runs from the roadway towards the pavement, starting Before in front of the line,
        // so a stone covers -0.05 to 0.19 across it.
        Vector3 At(Vector2 p, float out1, float y) => new(p.X + away.X * (out1 - Before), y, p.Y + away.Y * (out1 - Before));
        float bevel = coarse ? 0f : Bevel;
        // The front starts 0.05 below the ground, and each end takes its own ground height, so
        // stones follow a sloping street without a gap below.
        mesh.Quad(paint.Shaded(0.92f), At(to, 0f, low1 - 0.05f), At(from, 0f, low0 - 0.05f), At(from, 0f, low0 + top - bevel), At(to, 0f, low1 + top - bevel), 9f);
        if (!coarse)
        {
            mesh.Quad(paint.Shaded(1.06f), At(to, 0f, low1 + top - bevel), At(from, 0f, low0 + top - bevel), At(from, bevel, low0 + top), At(to, bevel, low1 + top), 9f);
        }

        // With a bevel of 0 the top begins right above the front, which closes the edge for coarse
        // stones without the slanted face.
        mesh.Quad(paint, At(to, bevel, low1 + top), At(from, bevel, low0 + top), At(from, Width, low0 + top), At(to, Width, low1 + top), 9f);
    }
}
