/*
 * Strings a wire across the street and hangs triangular flags in two alternating colours along the
 * same parabola, more of them when near and none when far.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Red and white flags on a string across the street.</summary>
public static class Bunting
{
    private const float Half = 6f, High = 6.2f, Sag = 0.7f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Wire(new(-Half, High, 0f), new(Half, High, 0f), Sag, 0.008f);
        int flags = mesh.Near ? 26 : 18;
        for (int i = 0; i < flags; i++)
        {
            // A flag takes the middle 0.8 of its share of the string, so neighbours do not touch.
            float t0 = (i + 0.1f) / flags, t1 = (i + 0.9f) / flags, sway = (random.NextSingle() - 0.5f) * 0.16f;
            Vector3 a = At(t0), b = At(t1), tip = (a + b) / 2f + new Vector3(0f, -0.42f, sway);
            Paint paint = Paint.Plain(i % 2 == 0 ? Color.Parse("D03A3A") : Color.Parse("F6F1E6"));
            mesh.Triangle(paint, a, tip, b);
            // The same triangle with its corners reversed gives the flag a back, a little darker
            // than the front.
            mesh.Triangle(paint.Shaded(0.88f), b, tip, a);
        }

        static Vector3 At(float t) => new(-Half + 2f * Half * t, High - 4f * Sag * t * (1f - t), 0f);
    }
}
