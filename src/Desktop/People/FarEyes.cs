using System.Buffers;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>Draws eyes and brows larger in the picture that is seen from some steps away, where they would be lost in the face.</summary>
internal static class FarEyes
{
    private const float Larger = 1.1f;

    /// <summary>From this share of the way to the cell's border on, the face slides back to its own size.</summary>
    private const float Whole = 0.68f;

    /// <summary>Changes all states of the eyes.</summary>
    /// <param name="pixels">A square picture of a person, of any size.</param>
    public static void Enlarge(Span<byte> pixels, int size)
    {
        PictureArea rest = Scaled(FaceCells.RestingEyes, size);
        int half = rest.Width / 2;
        Vector2 right = FindEye(pixels, size, rest with { Width = half }), left = FindEye(pixels, size, rest with { X = rest.X + half, Width = half });
        foreach (Eyes state in Enum.GetValues<Eyes>())
        {
            PictureArea cell = Scaled(FaceCells.Of(state), size);
            var above = new Vector2(0f, rest.Height - cell.Height);
            Enlarge(pixels, size, cell with { Width = half }, right - above);
            Enlarge(pixels, size, cell with { X = cell.X + half, Width = half }, left - above);
        }
    }

    private static void Enlarge(Span<byte> pixels, int size, PictureArea area, Vector2 eye)
    {
        byte[] before = ArrayPool<byte>.Shared.Rent(area.Width * area.Height * 4);
        for (int y = 0; y < area.Height; y++)
        {
            pixels.Slice(((area.Y + y) * size + area.X) * 4, area.Width * 4).CopyTo(before.AsSpan(y * area.Width * 4));
        }

        for (int y = 0; y < area.Height; y++)
        {
            for (int x = 0; x < area.Width; x++)
            {
                Vector2 off = new Vector2(x, y) - eye;
                float across = MathF.Abs(off.X) / (off.X < 0f ? eye.X : area.Width - 1 - eye.X), up = MathF.Abs(off.Y) / (off.Y < 0f ? eye.Y : area.Height - 1 - eye.Y);
                float grown = 1f - Maths.SmoothStep(Whole, 1f, MathF.Max(across, up));
                Vector2 source = eye + off * Maths.Lerp(1f, 1f / Larger, grown);
                Read(before, area, source, pixels.Slice(((area.Y + y) * size + area.X + x) * 4, 4));
            }
        }

        ArrayPool<byte>.Shared.Return(before);
    }

    /// <summary>Mixes the four pixels around a place in an area, whose pixels are given.</summary>
    private static void Read(byte[] pixels, PictureArea area, Vector2 place, Span<byte> result)
    {
        int x = Math.Clamp((int)place.X, 0, area.Width - 2), y = Math.Clamp((int)place.Y, 0, area.Height - 2);
        float right = place.X - x, down = place.Y - y;
        int below = area.Width * 4, at = y * below + x * 4;
        for (int part = 0; part < 4; part++)
        {
            float upper = Maths.Lerp(pixels[at + part], pixels[at + 4 + part], right), lower = Maths.Lerp(pixels[at + below + part], pixels[at + below + 4 + part], right);
            result[part] = (byte)(Maths.Lerp(upper, lower, down) + 0.5f);
        }
    }

    /// <summary>The middle of the eyeball in its half of the resting cell; that half's own middle where a hand or a cloth lies over it.</summary>
    private static Vector2 FindEye(ReadOnlySpan<byte> pixels, int size, PictureArea area)
    {
        const int Spread = 14;
        Vector2 sum = Vector2.Zero;
        int count = 0;
        for (int y = 0; y < area.Height; y++)
        {
            for (int x = 0; x < area.Width; x++)
            {
                if (Math.Abs(pixels[((area.Y + y) * size + area.X + x) * 4 + 3] - PersonModel.Eye) < Spread)
                {
                    sum += new Vector2(x, y);
                    count++;
                }
            }
        }

        return count > 0 ? sum / count : new Vector2(area.Width, area.Height) / 2f;
    }

    private static PictureArea Scaled(PictureArea area, int size)
    {
        float scale = size / (float)FaceCells.PictureSize;
        return new PictureArea((int)(area.X * scale), (int)(area.Y * scale), (int)(area.Width * scale), (int)(area.Height * scale));
    }
}
