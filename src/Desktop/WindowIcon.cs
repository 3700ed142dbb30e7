/*
 * Paints the icon from plain geometry into a byte array and gives it to raylib. Show goes over the
 * pixels and averages several samples in each, which smooths the edges, while ColorAt decides the
 * colour and cover of a single point.
 */
using System.Numerics;
using Raylib_cs;

namespace Corvane.Desktop;

/// <summary>The red kite before the sun, as the window's picture in lists and bars.</summary>
internal static class WindowIcon
{
    private const int Size = 64, Finer = 4;

    /// <summary>
    /// The corners go round clockwise on the screen and form a convex shape; the inside test in
    /// ColorAt needs both.
    /// </summary>
    private static readonly Vector2[] s_kite = [new(0.22f, -0.74f), new(0.60f, 0.06f), new(-0.24f, 0.82f), new(-0.46f, -0.32f)];

    public static unsafe void Show()
    {
        byte[] pixels = new byte[Size * Size * 4];
        for (int i = 0; i < Size * Size; i++)
        {
            Vector4 sum = Vector4.Zero;
            for (int part = 0; part < Finer * Finer; part++)
            {
                var at = new Vector2(i % Size + (part % Finer + 0.5f) / Finer, i / Size + (part / Finer + 0.5f) / Finer);
                Vector4 color = ColorAt(at / (Size * 0.5f) - Vector2.One);
                // Colours are weighted by their cover, so that clear samples don't darken the
                // sun's rim.
                sum += new Vector4(color.X * color.W, color.Y * color.W, color.Z * color.W, color.W);
            }

            // Keeps a wholly clear pixel from dividing zero by zero.
            float cover = Math.Max(sum.W, 1e-6f);
            (pixels[i * 4], pixels[i * 4 + 1], pixels[i * 4 + 2], pixels[i * 4 + 3]) = ((byte)(sum.X / cover), (byte)(sum.Y / cover), (byte)(sum.Z / cover), (byte)(sum.W * 255f / (Finer * Finer)));
        }

        fixed (byte* first = pixels)
        {
            Raylib.SetWindowIcon(new Image { Data = first, Width = Size, Height = Size, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 });
        }
    }

    /// <param name="at">From -1 to 1 on both axes, down and to the right.</param>
    private static Vector4 ColorAt(Vector2 at)
    {
        const float Outline = 0.07f;
        float edge = float.PositiveInfinity;
        for (int i = 0; i < s_kite.Length; i++)
        {
            Vector2 side = Vector2.Normalize(s_kite[(i + 1) % s_kite.Length] - s_kite[i]);
            // The distance to a side's line is positive inward, so the smallest of the four is
            // above zero just inside the kite.
            edge = MathF.Min(edge, Vector2.Dot(at - s_kite[i], new Vector2(-side.Y, side.X)));
        }

        // The spine runs from its head to its tail, and one half lies in the shade.
        Vector2 spine = s_kite[2] - s_kite[0], from = at - s_kite[0];
        // The sign of the cross product tells the side of the spine: left is bright, right is
        // shaded.
        return edge > 0f ? spine.X * from.Y - spine.Y * from.X > 0f ? new Vector4(200f, 50f, 60f, 1f) : new Vector4(150f, 30f, 45f, 1f)
            : edge > -Outline ? new Vector4(21f, 24f, 31f, 1f)
            : at.Length() < 0.94f ? new Vector4(246f, 195f, 68f, 1f)
            : Vector4.Zero;
    }
}
