/*
 * Reads a text file of pictures, gives each a place on one square sheet and draws them there. Read
 * collects the pictures with their layers and then lets Arrange set scale and place, which At and
 * Paint rely on. At turns a point within a picture into sheet coordinates for meshes, without
 * anything having been painted. Paint draws the same places, so both agree as long as file, size,
 * language and isHeld are the same. Layers stay as words until Paint, so a mistake in a shape
 * shows only then, with its line.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Drawing;
using Corvane.ContentBuilder.Fonts;
using Corvane.Engine;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>Posters, notes, cloths and fronts of machines, all on one sheet. Their places follow from the file alone.</summary>
public sealed class RoomPictures : IPictures
{
    /// <summary>
    /// Pixels along one side of the square sheet, unless Read is given another size.
    /// </summary>
    public const int Size = 5120;

    /// <summary>Pixels for each unit of the file; and where hands hold it before the lens, so that its letters fill the picture.</summary>
    private const float Usual = 2f, Near = 4f;

    /// <summary>What is wider than that hangs on walls.</summary>
    private const float WidestHeld = 120f;

    /// <summary>
    /// Pixels left free to the right of and below each picture, so that neighbours on the sheet do
    /// not touch.
    /// </summary>
    private const int Gap = 4;

    /// <summary>Text keeps away from the right edge.</summary>
    private const float Margin = 8f;

    private readonly List<Picture> _pictures = [];
    private readonly Dictionary<string, Picture> _byName = [];

    /// <summary>
    /// The sheet's side in pixels, and the index of the part taken from texts with several
    /// languages.
    /// </summary>
    private readonly int _size, _language;
    private readonly bool _isHeld;

    private RoomPictures(string material, int size, int language, bool isHeld) => (Material, _size, _language, _isHeld) = (material, size, language, isHeld);

    /// <summary>What faces that show one of them are covered with.</summary>
    public string Material { get; }

    /// <summary>A spot of neutral grey in the lower right corner.</summary>
    public static Vector2 Plain => new(1f - 16f / Size);

    /// <param name="language">Which part of texts such as "late|telat" is written.</param>
    /// <param name="isHeld">Whether they are on things for hands.</param>
    public static RoomPictures Read(string file, string material = "surface/rooms", int size = Size, int language = 0, bool isHeld = false)
    {
        var all = new RoomPictures(material, size, language, isHeld);
        int number = 0;
        Picture? picture = null;
        foreach (string text in TextLines.Read(file))
        {
            // Blank lines and remarks count too, so that the number in a message is the line in
            // the file.
            number++;
            string[] words = Words(text);
            if (words.Length == 0 || words[0].StartsWith('#'))
            {
                continue;
            }

            if (words[0] == "picture")
            {
                if (words.Length < 4)
                {
                    throw new InvalidDataException($"{Path.GetFileName(file)}:{number}: a picture needs a name, a width and a height.");
                }

                picture = new Picture(words[1], Number(words[2], number), Number(words[3], number));
                all._pictures.Add(picture);
                all._byName[picture.Name] = picture;
            }
            else
            {
                (picture ?? throw new InvalidDataException($"{Path.GetFileName(file)}:{number}: a layer belongs below a picture.")).Layers.Add((number, words));
            }
        }

        // Only now are all widths and layers known, and scale, order and place depend on them.
        all.Arrange();
        return all;
    }

    public bool Has(string name) => _byName.ContainsKey(name);

    /// <summary>Height divided by width.</summary>
    public float Shape(string name) => Find(name).Height / Find(name).Width;

    /// <summary>
    /// From u and v between 0 and 1, with v running downwards. One pixel is left out at each edge,
    /// so that neighbours do not bleed in: a picture 100 units wide at scale 2, with Left 0,
    /// reaches from pixel 1 to pixel 199, which are then divided by the sheet's size.
    /// </summary>
    public Vector2 At(string name, float u, float v)
    {
        Picture picture = Find(name);
        return new Vector2(picture.Left + 1f + u * (picture.Width * picture.Scale - 2f), picture.Top + 1f + v * (picture.Height * picture.Scale - 2f)) / _size;
    }

    public Canvas Paint()
    {
        TrueTypeFont plain = InterFont.Load("SemiBold"), bold = InterFont.Load("Bold");
        var canvas = new Canvas(_size, _size);
        canvas.Rectangle(0f, 0f, _size, _size, new Color(0.75f, 0.75f, 0.75f));
        // The places from Arrange do not overlap, so each thread writes other pixels of the shared
        // canvas.
        Parallel.ForEach(_pictures, picture =>
        {
            // Each on a canvas of its own, so that nothing runs over into its neighbours.
            var own = new Canvas((int)(picture.Width * picture.Scale), (int)(picture.Height * picture.Scale));
            own.Rectangle(0f, 0f, own.Width, own.Height, new Color(0.75f, 0.75f, 0.75f));
            foreach ((int number, string[] words) in picture.Layers)
            {
                Layer(own, picture, words, number, plain, bold);
            }

            // Counts row by row: with a width of 200, i = 450 is column 50 of row 2.
            for (int i = 0; i < own.Width * own.Height; i++)
            {
                canvas[picture.Left + i % own.Width, picture.Top + i / own.Width] = own[i % own.Width, i / own.Width];
            }
        });
        return canvas;
    }

    private Picture Find(string name) => _byName.TryGetValue(name, out Picture? picture) ? picture : throw new InvalidDataException($"There is no picture '{name}'.");

    private void Arrange()
    {
        foreach (Picture picture in _pictures)
        {
            // Only a held picture that is narrow enough and has writing gets the larger scale.
            // This comes before the sorting, which goes by pixels and not by units.
            picture.Scale = _isHeld && picture.Width <= WidestHeld && picture.Layers.Exists(static layer => layer.Words.Any(static word => word is "t" or "c")) ? Near : Usual;
        }

        // The tallest first: each goes to the end of the first row in which it still fits.
        List<(int Top, int Left)> rows = [];
        int bottom = 0;
        // Because heights only fall, the first picture of a row is its tallest, and the row's
        // height can be fixed when it opens. The name settles ties, so the order of pictures in
        // the file does not move them.
        foreach (Picture picture in _pictures.OrderByDescending(p => p.Height * p.Scale).ThenByDescending(p => p.Width * p.Scale).ThenBy(p => p.Name, StringComparer.Ordinal))
        {
            // A picture 100 units wide at scale 2 takes 204 pixels with its gap, so 25 of them
            // fill 5100 of 5120 and the next one opens a new row.
            int width = (int)(picture.Width * picture.Scale) + Gap, row = rows.FindIndex(r => r.Left + width <= _size);
            if (row < 0)
            {
                row = rows.Count;
                rows.Add((bottom, 0));
                bottom += (int)(picture.Height * picture.Scale) + Gap;
            }

            (picture.Top, picture.Left) = rows[row];
            rows[row] = (picture.Top, picture.Left + width);
        }

        // The lowest 32 rows stay free of pictures, for Plain points into that grey.
        if (bottom > _size - 32)
        {
            throw new InvalidDataException($"The pictures of '{Material}' no longer fit on their sheet: they are {bottom} rows high.");
        }
    }

    private void Layer(Canvas canvas, Picture picture, string[] words, int line, TrueTypeFont plain, TrueTypeFont bold)
    {
        // A tone is a colour, perhaps a second one after '>' and a cover in percent after '/'.
        // "FFFFFF>000000/50" runs from white to black at half cover; without '/' the cover is
        // full.
        string[] tone = words[0].Split('/');
        string[] ends = tone[0].Split('>');
        float cover = tone.Length > 1 ? Number(tone[1], line) / 100f : 1f;
        Color color = Tone(ends[0], line).WithAlpha(cover);
        float scale = picture.Scale;
        int at = 1;
        // One line may hold several shapes, all in its tone. Each turn takes the shape's letter,
        // then its numbers, and leaves "at" on the next letter.
        while (at < words.Length)
        {
            string shape = words[at++];
            float[] n = Numbers(words, ref at, line);
            // The cases below index into the numbers without looking at their count, so the least
            // that each shape needs is settled here.
            if (shape is "r" && n.Length < 4 || shape is "o" or "O" && n.Length < 3 || shape is "l" && n.Length < 5 || shape is "M" && n.Length < 6 || shape is "t" or "c" && n.Length < 3)
            {
                throw new InvalidDataException($"pictures.txt:{line}: '{shape}' has too few numbers.");
            }

            switch (shape)
            {
                case "r" when ends.Length > 1:
                    Color last = Tone(ends[1], line);
                    int steps = Math.Max(1, (int)(n[3] * scale));
                    // Drawn as rows one pixel high. The share stops just short of 1: a height of
                    // 10 at scale 2 makes 20 rows, and the last has 19/20 of the second colour. A
                    // fifth number, for round corners, has no effect here.
                    for (int i = 0; i < steps; i++)
                    {
                        canvas.Rectangle(X(n[0]), Y(n[1]) + i, n[2] * scale, 1f, Color.Lerp(color, last, i / (float)steps).WithAlpha(cover));
                    }

                    break;
                case "r" when n.Length > 4:
                    canvas.RoundRectangle(X(n[0]), Y(n[1]), n[2] * scale, n[3] * scale, n[4] * scale, color);
                    break;
                case "r":
                    canvas.Rectangle(X(n[0]), Y(n[1]), n[2] * scale, n[3] * scale, color);
                    break;
                case "o":
                    // A hole belongs to the disc before it.
                    if (at < words.Length && words[at] == "O")
                    {
                        // Takes the "O" together with its numbers, or the loop would meet it as a
                        // shape of its own and end in the error below.
                        at++;
                        float[] hole = Numbers(words, ref at, line);
                        // The outlines run in opposite directions, 1 and -1, which marks the inner
                        // one as a hole. The hole is always round, from its first radius, while
                        // the disc may have two radii.
                        canvas.Fill([Ring(n[0], n[1], n[2], n.Length > 3 ? n[3] : n[2], 1f), Ring(hole[0], hole[1], hole[2], hole[2], -1f)], color);
                    }
                    else
                    {
                        canvas.Ellipse(X(n[0]), Y(n[1]), n[2] * scale, (n.Length > 3 ? n[3] : n[2]) * scale, color);
                    }

                    break;
                case "l":
                    canvas.Line(new Vector2(X(n[0]), Y(n[1])), new Vector2(X(n[2]), Y(n[3])), n[4] * scale, color);
                    break;
                case "M":
                    // Numbers are taken in pairs as corners, and an odd one at the end is dropped.
                    canvas.Fill([[.. Enumerable.Range(0, n.Length / 2).Select(i => new Vector2(X(n[i * 2]), Y(n[i * 2 + 1])))]], color);
                    break;
                case "t" or "c":
                    // The weight stands between numbers and text, so a text such as "24 h" is not
                    // read as a number.
                    string weight = words[at++], text = words[at++];
                    string[] languages = text.Split('|');
                    (float anchor, float room) = shape == "c" ? (0.5f, MathF.Min(n[0], picture.Width - n[0]) * 2f - Margin) : (0f, picture.Width - n[0] - Math.Clamp(n[0], 0f, Margin));
                    // A text with fewer parts falls back to its last one: "late|telat" gives
                    // "telat" for language 1 and also for 2.
                    string written = languages[Math.Min(_language, languages.Length - 1)];
                    // The widest the writing may become, at least one unit. In a picture 100 wide
                    // at x 40, a centred text has min(40, 60) * 2 - 8 = 72 units, and one that
                    // starts there has 100 - 40 - 8 = 52.
                    float most = MathF.Max(1f, room) * scale;
                    if (weight == "hand")
                    {
                        Handwriting.Write(canvas, written, X(n[0]), Y(n[1] + n[2] * 0.97f), n[2] * scale, color, anchor, most);
                        break;
                    }

                    canvas.Text(weight == "black" ? bold : plain, written, X(n[0]), Y(n[1] + n[2] * 0.97f), n[2] * scale, color, anchor, weight == "black" ? n[2] * 0.018f * scale : 0f, most);
                    break;
                default:
                    throw new InvalidDataException($"pictures.txt:{line}: '{shape}' is no shape.");
            }
        }

        float X(float x) => x * scale;

        float Y(float y) => y * scale;

        Vector2[] Ring(float x, float y, float rx, float ry, float way)
        {
            return [.. Enumerable.Range(0, 40).Select(i => new Vector2(X(x) + MathF.Cos(way * i * MathF.Tau / 40f) * rx * scale, Y(y) + MathF.Sin(way * i * MathF.Tau / 40f) * ry * scale))];
        }
    }

    /// <summary>
    /// Takes words while they begin like a number, and leaves "at" on the first that does not. None
    /// at all gives an empty array, which the caller's check on counts then judges.
    /// </summary>
    private static float[] Numbers(string[] words, ref int at, int line)
    {
        int start = at;
        while (at < words.Length && (char.IsDigit(words[at][0]) || words[at][0] is '-' or '.'))
        {
            at++;
        }

        return [.. words[start..at].Select(word => Number(word, line))];
    }

    private static Color Tone(string text, int line) =>
        Color.TryParse(text, out Color color) ? color : throw new InvalidDataException($"pictures.txt:{line}: '{text}' is no colour.");

    /// <summary>
    /// The invariant culture keeps the point as decimal sign, whatever the machine's language.
    /// </summary>
    private static float Number(string text, int line) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float value) ? value : throw new InvalidDataException($"pictures.txt:{line}: '{text}' is no number.");

    /// <summary>Words separated by spaces; a text in quotes is one word without them.</summary>
    private static string[] Words(string line)
    {
        var words = new List<string>();
        for (int at = 0; at < line.Length;)
        {
            if (line[at] == ' ')
            {
                at++;
                continue;
            }

            bool quoted = line[at] == '"';
            int start = quoted ? at + 1 : at, end = line.IndexOf(quoted ? '"' : ' ', start);
            // A last word, or a quote that is never closed, runs to the end of the line.
            end = end < 0 ? line.Length : end;
            words.Add(line[start..end]);
            // Steps over the closing quote or the space, so it is not taken for the start of
            // another word.
            at = end + 1;
        }

        return [.. words];
    }

    private sealed record Picture(string Name, float Width, float Height)
    {
        /// <summary>
        /// Each layer keeps its line in the file for messages, since it is read only when painted.
        /// </summary>
        public List<(int Line, string[] Words)> Layers { get; } = [];

        public int Left { get; set; }

        public int Top { get; set; }

        /// <summary>Its pixels for each unit of the file.</summary>
        public float Scale { get; set; } = Usual;
    }
}
