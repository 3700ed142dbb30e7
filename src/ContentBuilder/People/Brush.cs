using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>The colour of one spot while things are painted over it, each given by its distance from the spot.</summary>
internal struct Brush(float pixel)
{
    /// <summary>How large a spot is, in the units of the distances; edges are this soft.</summary>
    public readonly float Pixel = pixel;

    public Color Color;

    /// <summary>Where a painting covers skin with cloth, or the other way round.</summary>
    public Stuff Stuff;

    /// <summary>How much skin belongs to the throat, 0 to 1.</summary>
    public float Throat;

    /// <summary>Where on a strand of hair the light breaks, 0 to 1.</summary>
    public float Shine;

    /// <summary>Covers the inside of a shape.</summary>
    public void Fill(float distance, Color color, float strength = 1f)
    {
        float cover = Math.Clamp(0.5f - distance / Pixel, 0f, 1f) * strength;
        if (cover > 0f)
        {
            Color = Color.Lerp(Color, color, cover).WithAlpha(1f);
        }
    }

    /// <summary>Covers with an edge that fades over a given width.</summary>
    public void Haze(float distance, float width, Color color, float strength)
    {
        float cover = (1f - Solid.Smooth(-width, width, distance)) * strength;
        if (cover > 0f)
        {
            Color = Color.Lerp(Color, color, cover).WithAlpha(1f);
        }
    }

    public void Line(float distance, float width, Color color, float strength = 1f) =>
        Fill(MathF.Abs(distance) - width * 0.5f, color, strength * MathF.Min(1f, width / Pixel));

    /// <summary>A stroke that swells from nothing to its full width and back, as a pen draws it.</summary>
    public void Stroke(Vector2 p, Vector2 a, Vector2 b, float width, Color color, float strength = 1f, float bend = 0f)
    {
        Vector2 ab = b - a;
        float length = ab.Length();
        if (length < 1e-3f)
        {
            return;
        }

        Vector2 along = ab / length;
        Vector2 q = p - a;
        float t = Vector2.Dot(q, along) / length;
        if (t <= 0f || t >= 1f)
        {
            return;
        }

        float off = q.X * -along.Y + q.Y * along.X - bend * 4f * t * (1f - t);
        float thick = width * MathF.Sqrt(4f * t * (1f - t));
        Fill(MathF.Abs(off) - thick * 0.5f, color, strength * MathF.Min(1f, thick / Pixel));
    }

    public void Multiply(float red, float green, float blue, float strength = 1f)
    {
        Color = new Color(Color.R * (1f + (red - 1f) * strength), Color.G * (1f + (green - 1f) * strength), Color.B * (1f + (blue - 1f) * strength));
    }
}
