/*
 * Scatters twenty flat leaves in a ring around the origin, at the near level alone.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>What a tree has dropped since somebody swept last.</summary>
public static class FallenLeaves
{
    private static readonly string[] Colors = ["D9B03A", "C98A34", "A9A04A", "B5643A"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (!mesh.Near)
        {
            return;
        }

        for (int i = 0; i < 20; i++)
        {
            (float sin, float cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
            // Distance runs from 0.4 to 3.6. The square root makes up for outer rings having more
            // room, as otherwise the leaves would crowd the middle: 0.25 gives 2.0, not 1.2.
            float far = 0.4f + 3.2f * MathF.Sqrt(random.NextSingle());
            (float s, float c) = MathF.SinCos(random.NextSingle() * MathF.Tau);
            Vector3 at = new(sin * far, 0.022f, cos * far), along = new Vector3(s, 0f, c) * (0.075f + 0.045f * random.NextSingle()), side = new Vector3(c, 0f, -s) * 0.048f;
            mesh.Leaf(Paint.Plain(Colors[random.Next(Colors.Length)]), at - along, at + side, at + along, at - side, Vector3.UnitY, 1f);
        }
    }
}
