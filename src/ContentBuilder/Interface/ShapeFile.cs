/*
 * Turns a text file into pictures made of closed lines. A heading line begins a picture, and each
 * line after it becomes a layer: an optional plus sign for one that lies inside, an optional
 * colour, then drawing commands. Curves, discs and boxes are broken into straight pieces here, so
 * users of the layers only meet lists of points. Malformed numbers and missing words are reported
 * with the file and line number.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Interface;

/// <summary>Reads pictures that are written as text; the files explain how.</summary>
internal static class ShapeFile
{
    private const int PiecesOfCurve = 14;
    private const int PiecesOfDisc = 64;

    public static List<ShapePicture> Read(string folder, string file)
    {
        var pictures = new List<ShapePicture>();
        List<ShapeLayer> layers = [];
        int number = 0;
        foreach (string line in TextLines.Read(Path.Combine(folder, file)))
        {
            // Counted before blank lines and remarks are skipped, so that messages point at the
            // right line.
            number++;
            string[] words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            if (words.Length == 0 || line.StartsWith('#'))
            {
                continue;
            }

            if (words[0] is "picture" or "mark" or "sign")
            {
                layers = [];
                // The picture gets the list while it is still empty; the lines that follow fill
                // that same list until the next heading replaces it.
                pictures.Add(new ShapePicture(words.Length == 2 ? words[1] : throw new ContentException(file, number, "a picture has one name"), layers));
                continue;
            }

            try
            {
                // Only six digits count as a colour. Otherwise the first word already belongs to
                // the drawing, and the layer is white.
                bool hasColor = Color.TryParse(words[0].TrimStart('+'), out Color color) && words[0].TrimStart('+').Length == 6;
                layers.Add(new ShapeLayer(hasColor ? color : Color.White, line.StartsWith('+'), ReadLines(words.AsSpan(hasColor ? 1 : 0))));
            }
            catch (Exception problem) when (problem is FormatException or IndexOutOfRangeException)
            {
                throw new ContentException(file, number, $"this is no layer: {problem.Message}");
            }
        }

        return pictures;
    }

    /// <summary>
    /// Walks through the words, each case moving on by as many as it used. Points gather in an open
    /// line, which ends at the next M or at the end of the words; discs and boxes are added whole
    /// and leave it open.
    /// </summary>
    private static List<Vector2[]> ReadLines(ReadOnlySpan<string> words)
    {
        var lines = new List<Vector2[]>();
        var open = new List<Vector2>();
        for (int i = 0; i < words.Length;)
        {
            switch (words[i])
            {
                case "M":
                    Close();
                    open.Add(new Vector2(Number(words, i + 1), Number(words, i + 2)));
                    i += 3;
                    break;
                case "L":
                    // Only the letter is skipped, as bare pairs of numbers continue the line: "M 0
                    // 0 L 10 0 10 10" gives three points.
                    i++;
                    break;
                case "Q":
                    var bend = new Vector2(Number(words, i + 1), Number(words, i + 2));
                    var to = new Vector2(Number(words, i + 3), Number(words, i + 4));
                    Vector2 from = open[^1];
                    // Starts at 1 because the line already holds the curve's first point; the last
                    // piece has t = 1 and lands on its end.
                    for (int piece = 1; piece <= PiecesOfCurve; piece++)
                    {
                        float t = piece / (float)PiecesOfCurve;
                        open.Add(Vector2.Lerp(Vector2.Lerp(from, bend, t), Vector2.Lerp(bend, to, t), t));
                    }

                    i += 5;
                    break;
                case "o" or "O":
                    float radius = Number(words, i + 3);
                    // A digit after the radius means a second one, for the height: "o 50 50 20 30"
                    // uses five words, "o 50 50 20 M" only four.
                    bool isOval = i + 4 < words.Length && char.IsDigit(words[i + 4][0]);
                    lines.Add(Disc(new Vector2(Number(words, i + 1), Number(words, i + 2)), radius, isOval ? Number(words, i + 4) : radius, words[i] == "O"));
                    i += isOval ? 5 : 4;
                    break;
                case "r" or "R":
                    bool hasCorner = i + 5 < words.Length && char.IsDigit(words[i + 5][0]);
                    lines.Add(Box(Number(words, i + 1), Number(words, i + 2), Number(words, i + 3), Number(words, i + 4), hasCorner ? Number(words, i + 5) : 0f, words[i] == "R"));
                    i += hasCorner ? 6 : 5;
                    break;
                default:
                    open.Add(new Vector2(Number(words, i), Number(words, i + 1)));
                    i += 2;
                    break;
            }
        }

        Close();
        return lines;

        void Close()
        {
            // Fewer than three points enclose nothing and are dropped. The points are copied, as
            // the list is used again for the next line.
            if (open.Count > 2)
            {
                lines.Add([.. open]);
            }

            open.Clear();
        }
    }

    /// <summary>
    /// The line closes by itself, so the first point isn't repeated. A hole runs the other way
    /// round: point 16 of 64 lies at +height for a disc, at -height for a hole.
    /// </summary>
    private static Vector2[] Disc(Vector2 middle, float width, float height, bool isHole)
    {
        var line = new Vector2[PiecesOfDisc];
        for (int i = 0; i < line.Length; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / line.Length * (isHole ? -1f : 1f));
            line[i] = middle + new Vector2(cos * width, sin * height);
        }

        return line;
    }

    private static Vector2[] Box(float left, float top, float width, float height, float corner, bool isHole)
    {
        // Corners can't be larger than half the shorter side: a box of 20 by 10 with corners of 12
        // gets 5.
        corner = Math.Min(corner, Math.Min(width, height) * 0.5f);
        var line = new List<Vector2>();
        ReadOnlySpan<Vector2> middles =
        [
            new(left + width - corner, top + height - corner), new(left + corner, top + height - corner),
            new(left + corner, top + corner), new(left + width - corner, top + corner),
        ];
        // The middles stand in the order in which the angle passes them, a quarter turn each.
        // Round corners take nine points, 36 in all; sharp ones take one each.
        for (int i = 0; i < 4; i++)
        {
            for (int piece = 0; piece <= (corner > 0f ? 8 : 0); piece++)
            {
                (float sin, float cos) = MathF.SinCos((i + piece / 8f) * MathF.PI * 0.5f);
                line.Add(middles[i] + new Vector2(cos, sin) * corner);
            }
        }

        if (isHole)
        {
            // Holes must run against the other lines, as in Disc.
            line.Reverse();
        }

        return [.. line];
    }

    private static float Number(ReadOnlySpan<string> words, int at) => float.Parse(words[at], CultureInfo.InvariantCulture);
}
