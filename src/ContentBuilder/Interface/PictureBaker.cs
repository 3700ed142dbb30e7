/*
 * Bakes the shapes of one text file into a single page of equal square cells, seven to a row, and
 * a text list that gives each name its rectangle. The pictures are painted in parallel, each into
 * its own cell, and the page is written once all are done. Painting turns each layer's lines into
 * distances and blends colours over one another in passes.
 */
using System.Globalization;
using System.Numerics;
using Corvane.ContentBuilder.Baking;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Interface;

/// <summary>Paints the small pictures of things as stickers: a white rim, a dark line, and the colours.</summary>
public sealed class PictureBaker : Baker
{
    private const int Columns = 7;
    private const int Size = 288;

    /// <summary>Units around the box of a picture, in which its rim lies.</summary>
    private const float Room = 9f;
    private const float Rim = 7.2f;
    private const float Line = 2.2f;

    private static readonly Color s_line = Color.Parse("2A2026");

    public override string Output => "pictures";

    public override IReadOnlyList<string> Inputs => ["interface/things.txt"];

    public override IReadOnlyList<string> Sources => ["ContentBuilder/Interface", "Engine/Text"];

    public override void Bake(BakeContext context)
    {
        List<ShapePicture> things = ShapeFile.Read(context.Content, "interface/things.txt");
        // Rounds up, so a row that is only partly filled counts: 8 things give (8 + 6) / 7 = 2
        // rows.
        int rows = (things.Count + Columns - 1) / Columns;
        int width = Columns * Size;
        var page = new byte[width * rows * Size * 4];
        // No lock is needed, as each picture writes only within its cell. Picture 8 lies in row 1,
        // column 1, so its bytes begin at (288 * 2016 + 288) * 4, and the stride leads from one
        // pixel row to the next.
        Parallel.For(0, things.Count, i => Paint(things[i], page.AsSpan((i / Columns * Size * width + i % Columns * Size) * 4), width * 4));
        using (FileStream file = File.Create(Path.Combine(context.Output, "things.png")))
        {
            PngWriter.Write(file, width, rows * Size, 4, page);
        }

        File.WriteAllLines(Path.Combine(context.Output, "pictures.txt"),
        [
            string.Create(CultureInfo.InvariantCulture, $"page things.png {width} {rows * Size}"),
            .. things.Select((thing, i) => string.Create(CultureInfo.InvariantCulture, $"{thing.Name} {i % Columns * Size} {i / Columns * Size} {Size} {Size}")),
        ]);
    }

    private static void Paint(ShapePicture thing, Span<byte> to, int stride)
    {
        // 288 pixels for 118 units, about 2.44 pixels a unit. The rim must stay narrower than the
        // room, or the cell would cut it off.
        const float scale = Size / (100f + 2f * Room);
        var pixels = new Vector4[Size * Size];
        var distances = new Half[Size * Size];
        var layers = thing.Layers.Select(layer => layer with { Lines = [.. layer.Lines.Select(line => Array.ConvertAll(line, point => (point + new Vector2(Room)) * scale))] }).ToList();
        // All rims come first, so that no layer's rim covers the colours of another.
        foreach (ShapeLayer layer in layers.Where(layer => !layer.IsInside))
        {
            DistanceField.Write(layer.Lines, Size, Size, distances, Size);
            Grow(Rim, Color.White);
        }

        foreach (ShapeLayer layer in layers)
        {
            // The buffer is shared by all layers, so both passes for a layer must run before the
            // next one overwrites it.
            DistanceField.Write(layer.Lines, Size, Size, distances, Size);
            if (!layer.IsInside)
            {
                Grow(Line, s_line);
            }

            Grow(0f, layer.Color);
        }

        for (int y = 0; y < Size; y++)
        {
            for (int x = 0; x < Size; x++)
            {
                Vector4 pixel = pixels[y * Size + x];
                // Colours were summed up weighted by their cover, so dividing by it gives the
                // plain colour back. Where nothing was painted, white avoids a division by zero.
                Vector3 color = pixel.W > 0f ? new Vector3(pixel.X, pixel.Y, pixel.Z) / pixel.W : Vector3.One;
                Span<byte> into = to.Slice(y * stride + x * 4, 4);
                into[0] = Byte(color.X);
                into[1] = Byte(color.Y);
                into[2] = Byte(color.Z);
                into[3] = Byte(pixel.W);
            }
        }

        void Grow(float by, Color color)
        {
            for (int i = 0; i < pixels.Length; i++)
            {
                // Distances are in pixels and grow inwards. The half puts a cover of 0.5 right on
                // the edge and blends over one pixel; a line of 2.2 units moves that edge about
                // 5.4 pixels out.
                float cover = Maths.Clamp01((float)distances[i] + by * scale + 0.5f);
                pixels[i] = pixels[i] * (1f - cover) + new Vector4(color.Rgb, 1f) * cover;
            }
        }
    }

    private static byte Byte(float part) => (byte)(Maths.Clamp01(part) * 255f + 0.5f);
}
