/*
 * Keeps a colour as four floats and converts it to and from hex text and packed bytes. Hex text
 * has red in its highest byte but Packed has it in the lowest, so bits of one form must not be
 * read as the other. Floats may exceed 1 until they are packed, which clamps them.
 */
using System.Globalization;
using System.Numerics;

namespace Corvane.Engine;

/// <summary>A colour as it is stored in pictures and content, with parts from 0 to 1; brighter light may go beyond.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1f)
{
    public static readonly Color White = new(1f, 1f, 1f);
    public static readonly Color Black = new(0f, 0f, 0f);
    public static readonly Color Clear = new(0f, 0f, 0f, 0f);

    /// <summary>Reads <c>RRGGBB</c> or <c>RRGGBBAA</c>, with or without a leading #.</summary>
    public static Color Parse(ReadOnlySpan<char> text) =>
        TryParse(text, out Color color) ? color : throw new FormatException($"'{text}' is no colour; write it as RRGGBB or RRGGBBAA.");

    public static bool TryParse(ReadOnlySpan<char> text, out Color color)
    {
        // On failure the caller is left with White, not with a half-read colour.
        text = text.Trim().TrimStart('#');
        color = White;
        if ((text.Length != 6 && text.Length != 8) || !uint.TryParse(text, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out uint bits))
        {
            return false;
        }

        // Six digits get an opaque alpha: FF8000 becomes FF8000FF, so one unpacking serves both
        // lengths.
        if (text.Length == 6)
        {
            bits = (bits << 8) | 0xFF;
        }

        color = new Color((bits >> 24) / 255f, ((bits >> 16) & 255) / 255f, ((bits >> 8) & 255) / 255f, (bits & 255) / 255f);
        return true;
    }

    public Color WithAlpha(float alpha) => new(R, G, B, alpha);

    public static Color Lerp(Color a, Color b, float t)
    {
        // Only t is clamped; parts brighter than 1 survive the blend.
        t = Maths.Clamp01(t);
        return new Color(a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t);
    }

    /// <summary>
    /// Scaling by a number leaves alpha alone, whereas the product of two colours multiplies it
    /// too.
    /// </summary>
    public static Color operator *(Color c, float f) => new(c.R * f, c.G * f, c.B * f, c.A);

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public Vector3 Rgb => new(R, G, B);

    public Vector4 Rgba => new(R, G, B, A);

    /// <summary>Four bytes, red in the lowest.</summary>
    public uint Packed =>
        Byte(R) | (Byte(G) << 8) | (Byte(B) << 16) | (Byte(A) << 24);

    public static Color FromPacked(uint bits) =>
        new((bits & 255) / 255f, ((bits >> 8) & 255) / 255f, ((bits >> 16) & 255) / 255f, (bits >> 24) / 255f);

    /// <summary>
    /// The cast cuts off decimals, so adding 0.5 rounds to the nearest: 0.5 gives 128.
    /// </summary>
    private static uint Byte(float part) => (uint)(Maths.Clamp01(part) * 255f + 0.5f);
}
