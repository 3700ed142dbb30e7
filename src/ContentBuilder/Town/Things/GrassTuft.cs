/*
 * Builds a tuft of seven to twelve blades around the origin and sometimes a few flowers among
 * them, at the near level alone. The size stretches heights but not the spread on the ground.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Grass that grows where nobody sweeps.</summary>
public static class GrassTuft
{
    private static readonly string[] s_petals = ["F6F1E0", "F6D35A", "E98AA8"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (!mesh.Near)
        {
            return;
        }

        Color green = Color.Lerp(Color.Parse("7F9E4A"), Color.Parse("A9A860"), random.NextSingle());
        int blades = 7 + random.Next(6);
        for (int i = 0; i < blades; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * 2.4f + random.NextSingle());
            float high = (0.18f + 0.24f * random.NextSingle()) * size, out1 = 0.05f + 0.16f * random.NextSingle();
            // The tip leans outward, to one and a half times out1 from the middle, and narrows to
            // a fifth of the foot's width.
            Vector3 foot = new(sin * out1 * 0.5f, 0f, cos * out1 * 0.5f), tip = foot + new Vector3(sin * out1, high, cos * out1), side = new Vector3(cos, 0f, -sin) * 0.03f;
            mesh.Leaf(Paint.Leaf(green), foot - side, foot + side, tip + side * 0.2f, tip - side * 0.2f, Vector3.UnitY, 0.9f + 0.2f * random.NextSingle());
            // The same blade with its corners in reverse order, so that it can be seen from behind
            // as well.
            mesh.Leaf(Paint.Leaf(green), foot + side, foot - side, tip - side * 0.2f, tip + side * 0.2f, Vector3.UnitY, 0.8f);
        }

        // Every third one is in flower.
        Paint petals = Paint.Leaf(Color.Parse(s_petals[random.Next(s_petals.Length)]));
        // Three to five flowers one time in three, otherwise none.
        for (int i = random.Next(3) == 0 ? 3 + random.Next(3) : 0; i > 0; i--)
        {
            const float Half = 0.035f;
            Vector3 at = new(0.5f * random.NextSingle() - 0.25f, (0.2f + 0.2f * random.NextSingle()) * size, 0.5f * random.NextSingle() - 0.25f);
            mesh.Leaf(petals, at + new Vector3(-Half, 0f, -Half), at + new Vector3(-Half, 0f, Half), at + new Vector3(Half, 0.02f, Half), at + new Vector3(Half, 0.02f, -Half), Vector3.UnitY, 1.1f);
        }
    }
}
