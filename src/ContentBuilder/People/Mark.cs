/*
 * Turns outlines written as text into signs that answer distance queries quickly. ReadAll parses
 * each outline line into closed polygons, and the constructor measures them once at each point of
 * a square grid. Distance afterwards only blends four stored values, so its cost doesn't depend on
 * how many corners a sign has. Outlines and grid have y running down, while callers of Distance
 * count y upwards.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;

namespace Corvane.ContentBuilder.People;

/// <summary>A flat sign made of outlines in a box of 100 x 100, ready to be asked how far a spot is from its edge.</summary>
internal sealed class Mark
{
    private const int Size = 128;

    private readonly float[] _distances = new float[Size * Size];

    private Mark(List<List<Vector2>> outlines)
    {
        for (int y = 0; y < Size; y++)
        {
            for (int x = 0; x < Size; x++)
            {
                // The first and last samples lie right on the box's edges: steps of 100/127 lead
                // from 0 to 100.
                _distances[y * Size + x] = Measure(outlines, new Vector2(x, y) * (100f / (Size - 1)));
            }
        }
    }

    /// <summary>Reads a file of marks: a line <c>mark NAME</c>, then its outlines.</summary>
    public static Dictionary<string, Mark> ReadAll(string file)
    {
        var marks = new Dictionary<string, Mark>();
        string? name = null;
        int number = 0;
        foreach (string line in TextLines.Read(file))
        {
            // Skipped lines count too, so that an error names the right place in the file.
            number++;
            if (line.Length == 0 || line[0] == '#')
            {
                continue;
            }

            if (line.StartsWith("mark ", StringComparison.Ordinal))
            {
                name = line[5..].Trim();
            }
            else if (name == null)
            {
                throw new BrokenLineException(file, number, $"an outline without a name; write 'mark NAME' above it");
            }
            else
            {
                // Bad numbers, missing words and a point before any outline end in these three
                // exceptions, which become an error with file and line.
                try
                {
                    marks[name] = new Mark(Outlines(line));
                }
                catch (Exception problem) when (problem is FormatException or IndexOutOfRangeException or ArgumentOutOfRangeException)
                {
                    throw new BrokenLineException(file, number, $"the outline of '{name}' can't be read: {problem.Message}");
                }

                // A name serves one line only, so a sign with several outlines must hold them all
                // in that line.
                name = null;
            }
        }

        return marks;
    }

    /// <summary>Negative inside; x and y from 0 to 1, y up.</summary>
    public float Distance(float x, float y)
    {
        // Just under 127 keeps the cell index at 126 or less, so the neighbours at +1 and +Size
        // stay within the grid.
        float px = Math.Clamp(x, 0f, 1f) * (Size - 1.001f), py = Math.Clamp(1f - y, 0f, 1f) * (Size - 1.001f);
        int ix = (int)px, iy = (int)py;
        (float fx, float fy) = (px - ix, py - iy);
        int at = iy * Size + ix;
        float top = _distances[at] + (_distances[at + 1] - _distances[at]) * fx;
        float bottom = _distances[at + Size] + (_distances[at + Size + 1] - _distances[at + Size]) * fx;
        // Beyond the box the clamped sample could still be negative; at x = 1.2, y = 0.5 this
        // gives 0.2 and wins.
        float outside = MathF.Max(MathF.Max(-x, x - 1f), MathF.Max(-y, y - 1f));
        return MathF.Max((top + (bottom - top) * fy) / 100f, outside);
    }

    private static List<List<Vector2>> Outlines(string text)
    {
        var outlines = new List<List<Vector2>>();
        string[] words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        int at = 0;
        float Number() => float.Parse(words[at++], CultureInfo.InvariantCulture);
        Vector2 Pair() => new(Number(), Number());
        while (at < words.Length)
        {
            switch (words[at])
            {
                case "M":
                    at++;
                    outlines.Add([Pair()]);
                    break;
                case "L":
                    at++;
                    break;
                case "Q":
                    at++;
                    // The curve starts at the last point, already in the list, so t begins at 1/8.
                    // Halfway from (0, 0) over (50, 100) to (100, 0) lies (50, 50).
                    Vector2 from = outlines[^1][^1], bend = Pair(), to = Pair();
                    for (int i = 1; i <= 8; i++)
                    {
                        float t = i / 8f;
                        outlines[^1].Add((1 - t) * (1 - t) * from + 2 * t * (1 - t) * bend + t * t * to);
                    }

                    break;
                case "o" or "O":
                    // The capital letter runs the circle backwards, so inside an 'o' the windings
                    // +1 and -1 cancel and leave a hole.
                    bool hole = words[at++] == "O";
                    Vector2 middle = Pair();
                    float radius = Number();
                    var disc = new List<Vector2>();
                    for (int i = 0; i < 40; i++)
                    {
                        (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 40f * (hole ? -1f : 1f));
                        disc.Add(middle + radius * new Vector2(cos, sin));
                    }

                    outlines.Add(disc);
                    break;
                case "R":
                    at++;
                    Vector2 corner = Pair(), size = Pair();
                    // With positive sizes the corners run the same way as 'O', so a rectangle
                    // within an 'o' cuts a hole too.
                    outlines.Add([corner, corner + new Vector2(0, size.Y), corner + size, corner + new Vector2(size.X, 0)]);
                    break;
                default:
                    // A bare pair extends the latest outline, which is why 'L' needs only to be
                    // skipped.
                    outlines[^1].Add(Pair());
                    break;
            }
        }

        return outlines;
    }

    private static float Measure(List<List<Vector2>> outlines, Vector2 p)
    {
        float nearest = float.MaxValue;
        int winding = 0;
        foreach (List<Vector2> outline in outlines)
        {
            for (int i = 0; i < outline.Count; i++)
            {
                Vector2 a = outline[i], b = outline[(i + 1) % outline.Count], ab = b - a;
                // The lower bound keeps two equal points in a row from dividing zero by zero; t is
                // then 0 and the distance goes to a.
                float t = Math.Clamp(Vector2.Dot(p - a, ab) / MathF.Max(ab.LengthSquared(), 1e-9f), 0f, 1f);
                nearest = MathF.Min(nearest, Vector2.DistanceSquared(p, a + ab * t));
                // Counts edges crossed to the right of p. An end at p's own height belongs to one
                // side only, so a shared corner isn't counted twice, and level edges drop out
                // before the division by ab.Y.
                if (a.Y <= p.Y != b.Y <= p.Y && a.X + (p.Y - a.Y) / ab.Y * ab.X > p.X)
                {
                    winding += b.Y > a.Y ? 1 : -1;
                }
            }
        }

        return MathF.Sqrt(nearest) * (winding != 0 ? -1f : 1f);
    }
}
