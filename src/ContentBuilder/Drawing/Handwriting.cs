using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Drawing;

/// <summary>What somebody wrote with a pen: each letter is drawn in strokes, and no line of them stands quite straight.</summary>
public static class Handwriting
{
    /// <summary>How high a letter is, and how wide, for a size of one; how far it leans, and how broad the pen is.</summary>
    private const float Up = 0.104f, Across = 0.073f, Lean = 0.16f, Pen = 0.088f;

    private const float Gap = 2.1f, Space = 3.4f;

    /// <summary>
    /// Strokes through points, each a digit for its place across and a letter for its height: a to c hang below the line, d stands on it,
    /// h is as high as small letters, k as high as large ones.
    /// </summary>
    private static readonly Dictionary<char, string> s_letters = new()
    {
        ['a'] = "5g3h1g0e1d3d5f 5h5e6d", ['b'] = "0k0e 0f2h4h5f4d2d0e", ['c'] = "5g3h1g0e1d3d5e", ['d'] = "5g3h1g0e1d3d5f 5k5e6d", ['e'] = "0f3f5g4h2h0f1d3d5e", ['f'] = "5j4k2j2d 0h4h",
        ['g'] = "5g3h1g0e1d3d5f 5h5c4a2a0b", ['h'] = "0k0d 0f2h4h5f5d", ['i'] = "0h0e1d 0j0j", ['j'] = "1h1c0a 1j1j", ['k'] = "0k0d 4h0f 1f4d", ['l'] = "0k0e1d", ['m'] = "0h0d 0f2h3h4f4d 4f6h7h8f8d",
        ['n'] = "0h0d 0f2h4h5f5d", ['o'] = "3h1h0f1d3d5f4h3h", ['p'] = "0h0a 0f2h4h5f4d2d0e", ['q'] = "5g3h1g0e1d3d5f 5h5a6b", ['r'] = "0h0d 0f2h4h", ['s'] = "4h2h0g2f4e3d1d0d", ['t'] = "2k2f3d4d 0h4h",
        ['u'] = "0h0e2d4e5f 5h5e6d", ['v'] = "0h2d 2d5h", ['w'] = "0h2d 2d4g 4g6d 6d8h", ['x'] = "0h4d 4h0d", ['y'] = "0h3d 5h1a", ['z'] = "0h4h 4h0d 0d4d",
        ['A'] = "0d3k 3k6d 1f5f", ['B'] = "0k0d 0k3k4i3h0h 0h4h5f4d0d", ['C'] = "5j3k1j0g1e3d5e", ['D'] = "0k0d 0k3k5i5f3d0d", ['E'] = "5k0k 0k0d 0d5d 0h4h", ['F'] = "5k0k 0k0d 0h4h", ['G'] = "5j3k1j0g1e3d5e5g 3g5g",
        ['H'] = "0k0d 5k5d 0h5h", ['I'] = "0k0d", ['J'] = "4k4f3d1d0e", ['K'] = "0k0d 5k0g 1h5d", ['L'] = "0k0d 0d4d", ['M'] = "0d1k 1k4f 4f7k 7k8d", ['N'] = "0d0k 0k5d 5d5k", ['O'] = "3k1j0g1e3d5e6g5j3k",
        ['P'] = "0k0d 0k3k5j4h0g", ['Q'] = "3k1j0g1e3d5e6g5j3k 4f6c", ['R'] = "0k0d 0k3k5j4h0g 2g5d", ['S'] = "5j3k1j1h4g5e3d0e", ['T'] = "0k6k 3k3d", ['U'] = "0k0f1d4d5f5k", ['V'] = "0k3d 3d6k", ['W'] = "0k2d 2d4i 4i6d 6d8k",
        ['X'] = "0k5d 5k0d", ['Y'] = "0k3g 6k3g 3g3d", ['Z'] = "0k5k 5k0d 0d5d",
        ['0'] = "2k0i0f2d4f4i2k", ['1'] = "0i2k 2k2d", ['2'] = "0j2k4j3h0d 0d5d", ['3'] = "0j2k4j2h 2h4g4e2d0e", ['4'] = "3k0f 0f5f 3i3d", ['5'] = "4k0k 0k0h 0h3h4f3d0d", ['6'] = "4k1i0f1d3d4f2h0f", ['7'] = "0k4k 4k1d",
        ['8'] = "2h0i2k4i2h0f2d4f2h", ['9'] = "4i2k0i2h4i 4i3d", ['.'] = "0d0d", [','] = "1d0c", [':'] = "0e0e 0h0h", ['\''] = "0k0j", ['!'] = "0k0f 0d0d", ['?'] = "0j2k4j2h2f 2d2d", ['-'] = "0g3g", ['('] = "2k0h0f2c", [')'] = "0k2h2f0c",
        ['×'] = "0h3e 3h0e", ['+'] = "0g4g 2i2e", ['&'] = "6d1i2k4i0f1d3d6g", ['/'] = "0c4k", ['='] = "0h4h 0f4f", ['"'] = "0k0j 2k2j",
    };

    /// <summary>Writes one line.</summary>
    /// <param name="anchor">0: it begins at x, 0.5: x is its middle.</param>
    /// <param name="most">It gets narrower if it is wider than this.</param>
    public static void Write(Canvas canvas, string text, float x, float baseline, float size, Color color, float anchor, float most)
    {
        float natural = text.Sum(WidthOf) * Across * size, squeeze = MathF.Min(1f, most / natural), at = x - natural * squeeze * anchor;
        for (int i = 0; i < text.Length; i++)
        {
            // The hand goes up and down a little, always in the same way, or the same words would differ from one build to the next.
            float lift = MathF.Sin(i * 1.7f + text.Length) * 0.018f * size;
            foreach (string stroke in StrokesOf(text[i]).Split(' ', StringSplitOptions.RemoveEmptyEntries))
            {
                Draw(canvas, [.. Enumerable.Range(0, stroke.Length / 2).Select(point => Place(stroke[point * 2] - '0', stroke[point * 2 + 1] - 'd'))], size * Pen, color);
            }

            at += WidthOf(text[i]) * Across * size * squeeze;

            Vector2 Place(float across, float up) => new(at + (across * Across * squeeze + up * Up * Lean) * size, baseline - up * Up * size - lift);
        }
    }

    private static void Draw(Canvas canvas, Vector2[] points, float pen, Color color)
    {
        const int Steps = 5;
        Vector2 before = points[0];
        canvas.Disc(before.X, before.Y, pen / 2f, color);
        for (int i = 0; i + 1 < points.Length; i++)
        {
            Vector2 a = points[Math.Max(i - 1, 0)], b = points[i], c = points[i + 1], d = points[Math.Min(i + 2, points.Length - 1)];
            for (int step = 1; step <= Steps; step++)
            {
                float t = step / (float)Steps;
                Vector2 next = 0.5f * (2f * b + (c - a) * t + (2f * a - 5f * b + 4f * c - d) * t * t + (3f * b - a - 3f * c + d) * t * t * t);
                if (next != before)
                {
                    canvas.Line(before, next, pen, color);
                    canvas.Disc(next.X, next.Y, pen / 2f, color);
                    before = next;
                }
            }
        }
    }

    private static float WidthOf(char letter) => letter == ' ' ? Space : StrokesOf(letter).Where(char.IsDigit).Max() - '0' + Gap;

    private static string StrokesOf(char letter) => letter == ' ' ? "" : s_letters.TryGetValue(letter, out string? strokes) ? strokes : throw new InvalidDataException($"Nobody has learned to write '{letter}' by hand.");
}
