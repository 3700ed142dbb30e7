/*
 * Draws a signed distance picture from closed lines. Write first reduces the lines to the
 * stretches that part inside from outside and packs these into Edges for vector arithmetic. Then
 * it goes row by row: CountTurns finds the winding number at each pixel's centre, which gives the
 * sign, and DistanceTo gives the size. Crossing is the one rule for winding, shared by the row
 * sweep and the single-point test, so both treat corners alike.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Corvane.Engine.Text;

/// <summary>How far each point of a small picture lies inside (above 0) or outside of a shape, in pixels; y runs downwards.</summary>
public static class DistanceField
{
    /// <summary>
    /// In pixels; an edge is tested for cover in pieces no longer than this.
    /// </summary>
    private const float LongestPiece = 1f;

    /// <summary>
    /// Rows start stride entries apart in the target. Without any border the distance exceeds the
    /// range of Half, so each pixel becomes negative infinity.
    /// </summary>
    public static void Write(IReadOnlyList<Vector2[]> lines, int width, int height, Span<Half> to, int stride)
    {
        Edges border = new(Border(lines));
        // Taken once outside the loop, as stack memory is only given back when the method returns;
        // CountTurns clears it for each row.
        Span<int> turns = width <= 1024 ? stackalloc int[width] : new int[width];
        for (int y = 0; y < height; y++)
        {
            float middle = y + 0.5f;
            CountTurns(lines, middle, turns);
            for (int x = 0; x < width; x++)
            {
                float distance = border.DistanceTo(new Vector2(x + 0.5f, middle));
                // Any winding other than 0 is inside, so overlapping parts of the same direction,
                // which add up to 2, stay filled.
                to[y * stride + x] = (Half)(turns[x] != 0 ? distance : -distance);
            }
        }
    }

    /// <summary>The edges with the outside on one side. Letters are made of parts that overlap; edges inside of others would leave seams.</summary>
    private static List<(Vector2 From, Vector2 To)> Border(IReadOnlyList<Vector2[]> lines)
    {
        var border = new List<(Vector2, Vector2)>();
        foreach (Vector2[] line in lines)
        {
            for (int i = 0; i < line.Length; i++)
            {
                Vector2 from = line[i];
                Vector2 to = line[(i + 1) % line.Length];
                AddOuter(lines, from, to, border);
            }
        }

        return border;
    }

    /// <summary>Adds those stretches of an edge that aren't covered by another part.</summary>
    private static void AddOuter(IReadOnlyList<Vector2[]> lines, Vector2 from, Vector2 to, List<(Vector2, Vector2)> border)
    {
        // Without a direction there are no two sides to compare, so the edge is left out.
        Vector2 along = Maths.Normalize(to - from);
        if (along == Vector2.Zero)
        {
            return;
        }

        // A step of 0.02 pixels square to the edge, to probe just beside it.
        Vector2 side = new Vector2(-along.Y, along.X) * 0.02f;
        // An edge 2.5 long gets 3 pieces; a very short one still gets 1.
        int pieces = Math.Max(1, (int)MathF.Ceiling(Vector2.Distance(from, to) / LongestPiece));
        int first = -1;
        // Runs one step past the last piece to close a stretch that reaches the end. If pieces 1
        // and 2 of 3 are outer, first is 1 and the step at 3 adds the edge from 1/3 to 1.
        for (int i = 0; i <= pieces; i++)
        {
            Vector2 middle = Vector2.Lerp(from, to, (i + 0.5f) / pieces);
            // A piece is border when just one of its sides is inside. The middle of the piece
            // speaks for all of it.
            if (i < pieces && IsInside(lines, middle + side) != IsInside(lines, middle - side))
            {
                first = first < 0 ? i : first;
            }
            else if (first >= 0)
            {
                border.Add((Vector2.Lerp(from, to, (float)first / pieces), Vector2.Lerp(from, to, (float)i / pieces)));
                first = -1;
            }
        }
    }

    /// <summary>
    /// Sums the crossings left of the point. It walks all edges for each probe.
    /// </summary>
    private static bool IsInside(IReadOnlyList<Vector2[]> lines, Vector2 point)
    {
        int turns = 0;
        foreach (Vector2[] line in lines)
        {
            for (int i = 0; i < line.Length; i++)
            {
                turns += Crossing(line[i], line[(i + 1) % line.Length], point.Y, out float x) is var turn && x < point.X ? turn : 0;
            }
        }

        return turns != 0;
    }

    private static void CountTurns(IReadOnlyList<Vector2[]> lines, float y, Span<int> turns)
    {
        turns.Clear();
        foreach (Vector2[] line in lines)
        {
            for (int i = 0; i < line.Length; i++)
            {
                int turn = Crossing(line[i], line[(i + 1) % line.Length], y, out float x);
                // The first column whose centre isn't left of the crossing: 2.3 gives 2, 2.6 gives
                // 3. Without a crossing x is float.MaxValue and this number is meaningless; the
                // check of turn keeps it from being used.
                int first = Math.Max(0, (int)MathF.Ceiling(x - 0.5f));
                for (int column = first; turn != 0 && column < turns.Length; column++)
                {
                    turns[column] += turn;
                }
            }
        }
    }

    /// <summary>
    /// Gives 1 for an edge running down through y, -1 for one running up, and 0 for none. From (0,
    /// 0) to (4, 2), y = 0.5 gives 1 with x = 1.
    /// </summary>
    private static int Crossing(Vector2 from, Vector2 to, float y, out float x)
    {
        x = float.MaxValue;
        // An end exactly on y counts as above it, so a corner shared by two edges isn't counted
        // twice. Level edges leave here too, which keeps the division below from a zero divisor.
        if (from.Y <= y == to.Y <= y)
        {
            return 0;
        }

        x = from.X + (y - from.Y) / (to.Y - from.Y) * (to.X - from.X);
        return from.Y < to.Y ? 1 : -1;
    }

    /// <summary>Edges beside each other, so that eight are measured at once.</summary>
    private sealed class Edges
    {
        /// <summary>
        /// Groups of five vectors: start x, start y, direction x, direction y, squared length.
        /// </summary>
        private readonly Vector256<float>[] _numbers;

        public Edges(IReadOnlyList<(Vector2 From, Vector2 To)> edges)
        {
            int wide = Vector256<float>.Count;
            // Rounded up to whole groups: with eight lanes, 9 edges take 2 groups, or 10 vectors.
            _numbers = new Vector256<float>[(edges.Count + wide - 1) / wide * 5];
            Span<float> numbers = MemoryMarshal.Cast<Vector256<float>, float>(_numbers.AsSpan());
            for (int i = 0; i < _numbers.Length / 5 * wide; i++)
            {
                // The last one fills up what is left.
                (Vector2 from, Vector2 end) = edges[Math.Min(i, edges.Count - 1)];
                Vector2 along = end - from;
                // Edge 9 with eight lanes is lane 1 of group 1, so it starts at float 41 and its
                // other numbers follow 8 apart. The lower bound on the squared length keeps
                // DistanceTo from dividing by zero.
                Span<float> own = numbers[(i / wide * 5 * wide + i % wide)..];
                (own[0], own[wide], own[2 * wide], own[3 * wide], own[4 * wide]) = (from.X, from.Y, along.X, along.Y, MathF.Max(1e-12f, along.LengthSquared()));
            }
        }

        public float DistanceTo(Vector2 point)
        {
            Vector256<float> x = Vector256.Create(point.X), y = Vector256.Create(point.Y), nearest = Vector256.Create(float.MaxValue);
            for (int i = 0; i < _numbers.Length; i += 5)
            {
                Vector256<float> fromX = _numbers[i], fromY = _numbers[i + 1], alongX = _numbers[i + 2], alongY = _numbers[i + 3];
                Vector256<float> share = ((x - fromX) * alongX + (y - fromY) * alongY) / _numbers[i + 4];
                // Held to 0 to 1, so that a point beyond an end is measured to that end and not to
                // the endless line.
                share = Vector256.Min(Vector256.Max(share, Vector256<float>.Zero), Vector256<float>.One);
                Vector256<float> awayX = x - (fromX + alongX * share), awayY = y - (fromY + alongY * share);
                nearest = Vector256.Min(nearest, awayX * awayX + awayY * awayY);
            }

            // Squares are enough for comparing, so one root at the end will do.
            float least = float.MaxValue;
            for (int i = 0; i < Vector256<float>.Count; i++)
            {
                least = MathF.Min(least, nearest[i]);
            }

            return MathF.Sqrt(least);
        }
    }
}
