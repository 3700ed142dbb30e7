using System.Numerics;

namespace Corvane.Engine.Text;

/// <summary>How far each point of a small picture lies inside (above 0) or outside of a shape, in pixels; y runs downwards.</summary>
public static class DistanceField
{
    private const float LongestPiece = 1f;

    public static void Write(IReadOnlyList<Vector2[]> lines, int width, int height, Span<Half> to, int stride)
    {
        List<(Vector2 From, Vector2 To)> border = Border(lines);
        Span<int> turns = width <= 1024 ? stackalloc int[width] : new int[width];
        for (int y = 0; y < height; y++)
        {
            float middle = y + 0.5f;
            CountTurns(lines, middle, turns);
            for (int x = 0; x < width; x++)
            {
                var point = new Vector2(x + 0.5f, middle);
                float nearest = float.MaxValue;
                foreach ((Vector2 from, Vector2 end) in border)
                {
                    Vector2 along = end - from;
                    float share = Maths.Clamp01(Vector2.Dot(point - from, along) / MathF.Max(1e-12f, along.LengthSquared()));
                    nearest = MathF.Min(nearest, Vector2.DistanceSquared(point, from + along * share));
                }

                float distance = MathF.Sqrt(nearest);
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
        Vector2 along = Maths.Normalize(to - from);
        if (along == Vector2.Zero)
        {
            return;
        }

        Vector2 side = new Vector2(-along.Y, along.X) * 0.02f;
        int pieces = Math.Max(1, (int)MathF.Ceiling(Vector2.Distance(from, to) / LongestPiece));
        int first = -1;
        for (int i = 0; i <= pieces; i++)
        {
            Vector2 middle = Vector2.Lerp(from, to, (i + 0.5f) / pieces);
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
                int first = Math.Max(0, (int)MathF.Ceiling(x - 0.5f));
                for (int column = first; turn != 0 && column < turns.Length; column++)
                {
                    turns[column] += turn;
                }
            }
        }
    }

    private static int Crossing(Vector2 from, Vector2 to, float y, out float x)
    {
        x = float.MaxValue;
        if (from.Y <= y == to.Y <= y)
        {
            return 0;
        }

        x = from.X + (y - from.Y) / (to.Y - from.Y) * (to.X - from.X);
        return from.Y < to.Y ? 1 : -1;
    }
}
