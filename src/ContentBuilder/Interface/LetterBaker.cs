/*
 * Packs letters, icons and signs onto one page of distances and saves it as an atlas. Four sources
 * yield jobs, each with its outlines already in texels; Measure finds the box of each, the packer
 * places the boxes, and DistanceField fills them in parallel. Jobs, sizes and places share one
 * index, which is how the atlas entries at the end find their way back to their shapes.
 */
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.ContentBuilder.Checking;
using Corvane.ContentBuilder.Fonts;
using Corvane.Engine.Interface;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Interface;

/// <summary>Measures the distances to the borders of all letters, icons and signs that can have any size.</summary>
public sealed class LetterBaker : Baker
{
    private const int PageWidth = 2048;
    /// <summary>
    /// What is drawn beyond the characters 33 to 126; the capitals of the lettering have a shorter
    /// list of their own.
    /// </summary>
    private const string MoreLetters = "–—‘’“”…·×±°←→↑↓éÉ•";
    private const string MoreCapitals = "–’“”…·×←→É";

    /// <summary>Texels for the height of lettering's capitals, and for the em of everything else.</summary>
    private const float LetteringSize = 84f;
    private const float TextSize = 48f;
    private const float IconSize = 56f;
    private const float SignSize = 200f;

    public override string Output => "letters";

    public override IReadOnlyList<string> Inputs => ["interface"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Fonts", "ContentBuilder/Interface", "Engine/Text", "Engine/Interface/Text"];

    /// <summary>
    /// One shape to draw. Its lines are in texels and run downwards, around an origin that Measure
    /// has yet to shift into the box; Scale goes into the atlas unchanged.
    /// </summary>
    private readonly record struct Job(TextFace Face, int Glyph, IReadOnlyList<Vector2[]> Lines, float Scale)
    {
        public int Room => LetterAtlas.RoomOf(Face);
    }

    public override void Bake(BakeContext context)
    {
        List<Job> jobs = [.. Lettering(), .. Texts(), .. Icons(context.Content), .. Signs(context)];
        var sizes = jobs.ConvertAll(Measure);
        // Sorts indices and not the jobs, so the tallest boxes are placed first while sizes and
        // places still match the list.
        int[] order = [.. Enumerable.Range(0, jobs.Count).OrderByDescending(i => sizes[i].Height)];
        var packer = new PagePacker(PageWidth);
        var places = new (int Left, int Top)[jobs.Count];
        foreach (int i in order)
        {
            places[i] = packer.Place(sizes[i].Width, sizes[i].Height);
        }

        var distances = new Half[PageWidth * packer.Height];
        // Texels between the boxes are written by nobody, and without this they would hold 0
        // instead of a far distance.
        Array.Fill(distances, (Half)LetterAtlas.Far);
        // The jobs write into one array without a lock, which works only as long as the packer's
        // boxes don't overlap.
        Parallel.For(0, jobs.Count, i =>
        {
            Vector2 origin = sizes[i].Origin;
            List<Vector2[]> lines = [.. jobs[i].Lines.Select(line => Array.ConvertAll(line, point => point + origin))];
            DistanceField.Write(lines, sizes[i].Width, sizes[i].Height, distances.AsSpan(places[i].Top * PageWidth + places[i].Left), PageWidth);
        });

        var atlas = new LetterAtlas(PageWidth, packer.Height, distances);
        for (int i = 0; i < jobs.Count; i++)
        {
            (int width, int height, Vector2 origin) = sizes[i];
            atlas.Add(jobs[i].Face, jobs[i].Glyph, new AtlasLetter((short)places[i].Left, (short)places[i].Top, (short)width, (short)height, origin.X, origin.Y, jobs[i].Scale));
        }

        atlas.Save(Path.Combine(context.Output, "letters.bin"));
        context.Report($"{jobs.Count} shapes on {PageWidth} × {packer.Height}");
    }

    /// <summary>The heavy capitals: what Bold has beyond Regular, once more on top, and narrower.</summary>
    private static IEnumerable<Job> Lettering()
    {
        TrueTypeFont bold = InterFont.Load("Bold");
        TrueTypeFont regular = InterFont.Load("Regular");
        // Makes the capitals, not the em, 84 texels high.
        float scale = LetteringSize / bold.CapHeight;
        foreach (int character in Enumerable.Range(33, 94).Concat(MoreCapitals.Select(letter => (int)letter)))
        {
            int glyph = bold.Glyph(character);
            List<Vector2[]> heavy = bold.Outline(glyph, 12);
            List<Vector2[]> light = regular.Outline(regular.Glyph(character), 12);
            // Points can be compared one by one only if both weights have the same lines with the
            // same number of points, which is also why both outlines are asked for with the same
            // 12.
            if (heavy.Count != light.Count || heavy.Where((line, i) => line.Length != light[i].Length).Any())
            {
                // The weights of a few signs are drawn with different points; bold has to do for them.
                light = heavy;
            }

            // Moves each point on from Regular past Bold. If it lies at 0.26 in Regular and 0.30
            // in Bold, a weight of 0.5 would put it at 0.32. Where light is heavy, the difference
            // is 0 and plain Bold remains.
            yield return new Job(TextFace.Lettering, glyph,
                [.. heavy.Select((line, i) => line.Select((point, j) => Turn(point + (point - light[i][j]) * FontFace.LetteringWeight, scale * FontFace.LetteringWidth, scale)).ToArray())], scale);
        }
    }

    private static IEnumerable<Job> Texts()
    {
        foreach (TextFace face in (TextFace[])[TextFace.Regular, TextFace.Medium, TextFace.SemiBold, TextFace.Bold])
        {
            TrueTypeFont font = InterFont.Load(FontBaker.Weights[(int)face]);
            foreach (int character in Enumerable.Range(33, 94).Concat(MoreLetters.Select(letter => (int)letter)))
            {
                yield return FromFont(face, font, font.Glyph(character), TextSize);
            }
        }
    }

    /// <summary>
    /// Counting is what makes the iterator run; without it no name would be looked up and none
    /// could fail.
    /// </summary>
    internal static void CheckIcons(string content) => Icons(content).Count();

    private static IEnumerable<Job> Icons(string content)
    {
        byte[] file = IconFont.Read();
        var font = new TrueTypeFont(file);
        IReadOnlyDictionary<string, int> names = IconFont.Names(file);
        // Empty lines and those that begin with # are skipped.
        foreach (string name in TextLines.Read(Path.Combine(content, "interface", "icons.txt")).Select(line => line.Trim()).Where(line => line.Length > 0 && line[0] != '#'))
        {
            yield return names.TryGetValue(name, out int glyph) ? FromFont(TextFace.Icons, font, glyph, IconSize)
                : throw new InvalidDataException($"the icon font has no '{name}'");
        }
    }

    private static IEnumerable<Job> Signs(BakeContext context)
    {
        // Signs are drawn in a square of 100 units, so a point at 100 ends up (100 − 50) × 200 /
        // 100 = 100 texels from the middle. All layers become one shape.
        List<ShapePicture> signs = ShapeFile.Read(context.Content, "interface/signs.txt");
        for (int i = 0; i < signs.Count; i++)
        {
            // The box of a sign lies around its middle, as icons do.
            yield return new Job(TextFace.Signs, i + 1,
                [.. signs[i].Layers.SelectMany(layer => layer.Lines).Select(line => Array.ConvertAll(line, point => (point - new Vector2(50f)) * SignSize / 100f))], SignSize);
        }
    }

    private static Job FromFont(TextFace face, TrueTypeFont font, int glyph, float size) =>
        new(face, glyph, [.. font.Outline(glyph, 10).Select(line => Array.ConvertAll(line, point => Turn(point, size, size)))], size);

    /// <summary>Font units run upwards, texels downwards.</summary>
    private static Vector2 Turn(Vector2 point, float across, float upright) => new(point.X * across, -point.Y * upright);

    private static (int Width, int Height, Vector2 Origin) Measure(Job job)
    {
        var least = new Vector2(float.MaxValue);
        var most = new Vector2(float.MinValue);
        foreach (Vector2 point in job.Lines.SelectMany(line => line))
        {
            least = Vector2.Min(least, point);
            most = Vector2.Max(most, point);
        }

        // Without any point, least is still above most. Such a glyph gets a box of one texel, so
        // that it has an entry all the same.
        if (least.X > most.X)
        {
            return (1, 1, Vector2.Zero);
        }

        // Shifts by whole texels if Room is whole, and leaves Room free on each side. With a Room
        // of 8 and X from −3.4 to 10.2, the origin is 8 + 4 = 12, the shape begins at 8.6, and the
        // width is 23 + 8 = 31.
        Vector2 origin = new Vector2(job.Room) - new Vector2(MathF.Floor(least.X), MathF.Floor(least.Y));
        return ((int)MathF.Ceiling(most.X + origin.X) + job.Room, (int)MathF.Ceiling(most.Y + origin.Y) + job.Room, origin);
    }
}
