/*
 * Draws into an array of float colours and saves it as a PNG. The shape methods and Text work out
 * closed lines of points in pixels; Fill turns these into coverage per pixel, with the help of
 * Span, and blends the colour over what is there, so later calls cover earlier ones. Paint and the
 * indexer reach the pixels directly, without blending. Values are not limited to 0 to 1 until
 * Save.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Text;

namespace Corvane.ContentBuilder.Drawing;

/// <summary>A picture that is drawn by the content build: smooth shapes and text, y downwards.</summary>
public sealed class Canvas(int width, int height)
{
    /// <summary>
    /// Sub-rows sampled in each row of pixels. Up and down, edges have only these steps, while
    /// sideways Span measures exact lengths. Fill divides by this, so full cover is 4.
    /// </summary>
    private const int Lines = 4;

    private readonly Vector3[] _pixels = new Vector3[width * height];

    public int Width { get; } = width;

    public int Height { get; } = height;

    public ref Vector3 this[int x, int y] => ref _pixels[y * Width + x];

    public Canvas Copy()
    {
        var copy = new Canvas(Width, Height);
        _pixels.CopyTo(copy._pixels, 0);
        return copy;
    }

    public void Save(string file, bool grey = false)
    {
        int channels = grey ? 1 : 3;
        var bytes = new byte[_pixels.Length * channels];
        for (int i = 0; i < _pixels.Length; i++)
        {
            // The half makes the cast round: 0.5 gives 127.5 + 0.5 = 128, and 1 gives 255.5, cut
            // to 255. Clamping first keeps the values within a byte.
            Vector3 c = Vector3.Clamp(_pixels[i], Vector3.Zero, Vector3.One) * 255f + new Vector3(0.5f);
            // A grey picture keeps the red value alone; nothing is mixed.
            bytes[i * channels] = (byte)c.X;
            if (!grey)
            {
                bytes[i * 3 + 1] = (byte)c.Y;
                bytes[i * 3 + 2] = (byte)c.Z;
            }
        }

        using FileStream stream = File.Create(file);
        PngWriter.Write(stream, Width, Height, channels, bytes);
    }

    /// <summary>Gives every pixel of a rectangle its colour; places run from 0 to 1.</summary>
    public void Paint(int left, int top, int width, int height, Func<float, float, Vector3> color) => Parallel.For(0, height, row =>
    {
        for (int column = 0; column < width; column++)
        {
            // Takes the middle of each pixel: 4 columns give 0.125, 0.375, 0.625 and 0.875. Rows
            // run in parallel, so color must stand being called from several threads, and the
            // rectangle must lie within the picture, as nothing is clipped here.
            _pixels[(top + row) * Width + left + column] = color((column + 0.5f) / width, (row + 0.5f) / height);
        }
    });

    public void Rectangle(float left, float top, float width, float height, Color color) =>
        Fill([[new(left, top), new(left + width, top), new(left + width, top + height), new(left, top + height)]], color);

    public void RoundRectangle(float left, float top, float width, float height, float radius, Color color)
    {
        var line = new List<Vector2>();
        // Beyond half the shorter side the corners would overlap: 20 by 10 with radius 8 gets 5.
        radius = MathF.Min(radius, MathF.Min(width, height) / 2f);
        ReadOnlySpan<Vector2> middles = [new(left + width - radius, top + radius), new(left + width - radius, top + height - radius), new(left + radius, top + height - radius), new(left + radius, top + radius)];
        for (int corner = 0; corner < 4; corner++)
        {
            // Seven points per quarter, 15 degrees apart; with y downwards corner 0 turns from up
            // to right. The order of middles has to follow this turn.
            for (int i = 0; i <= 6; i++)
            {
                (float sin, float cos) = MathF.SinCos((corner - 1 + i / 6f) * MathF.PI / 2f);
                line.Add(middles[corner] + new Vector2(cos, sin) * radius);
            }
        }

        Fill([[.. line]], color);
    }

    public void Disc(float x, float y, float radius, Color color) => Ellipse(x, y, radius, radius, color);

    public void Ellipse(float x, float y, float radiusX, float radiusY, Color color)
    {
        var line = new Vector2[40];
        for (int i = 0; i < line.Length; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / line.Length);
            line[i] = new Vector2(x + cos * radiusX, y + sin * radiusY);
        }

        Fill([line], color);
    }

    public void Line(Vector2 from, Vector2 to, float width, Color color)
    {
        Vector2 along = Maths.Normalize(to - from), side = new Vector2(-along.Y, along.X) * width / 2f;
        Fill([[from + side, to + side, to - side, from - side]], color);
    }

    /// <summary>Writes one line of text and returns its width.</summary>
    /// <param name="anchor">0: it begins at x, 0.5: x is its middle, 1: it ends there.</param>
    /// <param name="bolder">Pixels by which the letters grow.</param>
    /// <param name="bend">Moves every point of the letters, as a last step.</param>
    /// <param name="turn">Turns the line about its anchor, clockwise in radians.</param>
    /// <param name="most">The text gets narrower if it is wider than this.</param>
    public float Text(TrueTypeFont font, string text, float x, float baseline, float size, Color color, float anchor = 0f, float bolder = 0f, float most = float.MaxValue, float spacing = 0f, float slant = 0f, float turn = 0f, Func<Vector2, Vector2>? bend = null)
    {
        Matrix3x2 turned = Matrix3x2.CreateRotation(turn, new Vector2(x, baseline));
        // Only widths are squeezed, heights stay: a natural width of 200 with most at 150 gives
        // 0.75. Spacing counts between letters, so once less than there are letters.
        float natural = font.Measure(text) * size + spacing * (text.Length - 1), squeeze = MathF.Min(1f, most / natural);
        float pen = x - natural * squeeze * anchor;
        var lines = new List<Vector2[]>();
        int before = -1;
        foreach (char letter in text)
        {
            int glyph = font.Glyph(letter);
            if (before >= 0)
            {
                pen += font.Kerning(before, glyph) * size * squeeze;
            }

            foreach (Vector2[] contour in font.Outline(glyph))
            {
                float left = pen;
                // Outlines have y upwards, so it is taken from the baseline, and slant moves a
                // point by its height: at size 100 and slant 0.2, unsqueezed, the point (0.5, 0.7)
                // lands 64 right of the pen and 70 above the baseline, before the turn.
                lines.Add([.. contour.Select(p => Vector2.Transform(new Vector2(left + (p.X + p.Y * slant) * size * squeeze, baseline - p.Y * size), turned))]);
                lines[^1] = bend == null ? lines[^1] : Bent(lines[^1], bend);
            }

            pen += (font.Advance(glyph) * size + spacing) * squeeze;
            before = glyph;
        }

        if (bolder > 0f)
        {
            // Growth comes from eight copies shifted round a circle, below the letters themselves;
            // the width returned leaves it out.
            for (int i = 0; i < 8; i++)
            {
                (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 8f);
                Vector2 shift = new Vector2(cos, sin) * bolder;
                Fill([.. lines.Select(line => line.Select(p => p + shift).ToArray())], color);
            }
        }

        Fill(lines, color);
        return natural * squeeze;
    }

    /// <summary>Straight lines get corners enough to bend.</summary>
    private static Vector2[] Bent(Vector2[] line, Func<Vector2, Vector2> bend)
    {
        const float Longest = 4f;
        var points = new List<Vector2>(line.Length * 2);
        Vector2 before = line[^1];
        foreach (Vector2 point in line)
        {
            // A side of 10 pixels gets 3 parts. The minimum of one keeps a point that equals the
            // one before it.
            int parts = Math.Max(1, (int)MathF.Ceiling(Vector2.Distance(before, point) / Longest));
            for (int i = 1; i <= parts; i++)
            {
                points.Add(bend(Vector2.Lerp(before, point, i / (float)parts)));
            }

            before = point;
        }

        return [.. points];
    }

    /// <summary>Fills closed lines; where they run against each other they cut holes.</summary>
    public void Fill(IReadOnlyList<Vector2[]> lines, Color color)
    {
        float top = float.MaxValue, bottom = float.MinValue;
        foreach (Vector2[] line in lines)
        {
            foreach (Vector2 p in line)
            {
                top = MathF.Min(top, p.Y);
                bottom = MathF.Max(bottom, p.Y);
            }
        }

        var crossings = new List<(float X, int Turn)>();
        // Span may write at index Width when a shape reaches the right edge, so the length of a
        // row would not do.
        var cover = new float[Width + 2];
        for (int y = Math.Max(0, (int)top); y < Math.Min(Height, (int)MathF.Ceiling(bottom)); y++)
        {
            Array.Clear(cover);
            for (int part = 0; part < Lines; part++)
            {
                float at = y + (part + 0.5f) / Lines;
                crossings.Clear();
                foreach (Vector2[] line in lines)
                {
                    Vector2 a = line[^1];
                    foreach (Vector2 b in line)
                    {
                        // A point exactly on the sub-row counts as above it, so a line passing
                        // through a corner there crosses once, not twice. Level sides never cross,
                        // which also keeps the division below from 0.
                        if (a.Y <= at != b.Y <= at)
                        {
                            crossings.Add((a.X + (b.X - a.X) * (at - a.Y) / (b.Y - a.Y), b.Y > a.Y ? 1 : -1));
                        }

                        a = b;
                    }
                }

                crossings.Sort((p, q) => p.X.CompareTo(q.X));
                int turns = 0;
                for (int i = 0; i + 1 < crossings.Count; i++)
                {
                    // Inside is where the turns do not add up to 0: an outer line gives 1, and an
                    // inner one running the other way brings it back to 0, a hole. Two overlapping
                    // lines of one direction give 2 and stay filled.
                    turns += crossings[i].Turn;
                    if (turns != 0)
                    {
                        Span(cover, crossings[i].X, crossings[i + 1].X);
                    }
                }
            }

            for (int x = 0; x < Width; x++)
            {
                if (cover[x] > 0f)
                {
                    ref Vector3 pixel = ref _pixels[y * Width + x];
                    // A cover of 2 out of 4 with A at 0.5 mixes in a quarter of the colour. Min
                    // catches sums that rounding pushes above 4.
                    pixel = Vector3.Lerp(pixel, color.Rgb, MathF.Min(1f, cover[x] / Lines) * color.A);
                }
            }
        }
    }

    private void Span(float[] cover, float from, float to)
    {
        // Parts outside the picture shrink to length 0. from must not be greater than to, which
        // the sorting in Fill ensures.
        from = Math.Clamp(from, 0f, Width);
        to = Math.Clamp(to, 0f, Width);
        int first = (int)from, last = (int)to;
        if (first == last)
        {
            cover[first] += to - from;
            return;
        }

        // From 1.25 to 3.5 adds 0.75, 1 and 0.5 to pixels 1, 2 and 3.
        cover[first] += first + 1 - from;
        for (int x = first + 1; x < last; x++)
        {
            cover[x] += 1f;
        }

        cover[last] += to - last;
    }
}
