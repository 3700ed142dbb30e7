/*
 * Hangs a banner on four ropes, two to each side, and draws nothing for a far mesh; the cloth is
 * cut into folds, each with a front and a back picture.
 */
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A cloth with a name on it, stretched across the street between two ropes.</summary>
public static class Spanduk
{
    private const float Half = 6.2f, Cloth = 2.7f, Low = 5.1f, High = 5.85f, Out = 0.02f;
    private static readonly Color Neutral = new(0.75f, 0.75f, 0.75f);

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            mesh.Wire(new(side * Half, High + 0.3f, 0f), new(side * Cloth, High, 0f), 0.03f, 0.01f);
            mesh.Wire(new(side * Half, Low + 0.1f, 0f), new(side * Cloth, Low, 0f), 0.03f, 0.01f);
        }

        // The wind has pulled its middle a little forward.
        const int Folds = 4;
        for (int i = 0; i < Folds; i++)
        {
            // The sine is nought at both ends, where the ropes hold, and greatest in the middle.
            // Fold 1 runs from x = -1.35 to 0 and from z = -0.113 to -0.16.
            float from = i / (float)Folds, to = (i + 1f) / Folds, x0 = Cloth * (2f * from - 1f), x1 = Cloth * (2f * to - 1f), z0 = -0.16f * MathF.Sin(from * MathF.PI), z1 = -0.16f * MathF.Sin(to * MathF.PI);
            var paint = new Paint(Paint.Surface, Neutral);
            mesh.Picture(paint, Sheet.Banner(0), new(x0, Low, z0), new(x1, Low, z1), new(x1, High, z1), new(x0, High, z0), 9f, from, to);
            // Corners and picture span are reversed so that the name isn't mirrored from behind:
            // fold 0 shows 0.75 to 1 here. Out keeps this side 0.02 behind the front.
            mesh.Picture(paint, Sheet.Banner(0), new(x1, Low, z1 + Out), new(x0, Low, z0 + Out), new(x0, High, z0 + Out), new(x1, High, z1 + Out), 9f, 1f - to, 1f - from);
        }
    }
}
