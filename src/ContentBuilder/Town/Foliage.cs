using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Leaves. Their shading follows the whole crown, not the single leaf: that is what makes a tree look full and soft.</summary>
public static class Foliage
{
    /// <summary>Smaller ones are petals and single leaves.</summary>
    private const float SmallestSprig = 0.25f;

    /// <param name="crown">The middle of the whole tree: half of every leaf's shading direction points away from it.</param>
    public static void Clump(MeshBuilder mesh, Vector3 middle, Vector3 radii, Vector3 crown, int leaves, float size, Color color, Random random, bool solid = true)
    {
        if (solid)
        {
            // The fewer leaves hide it, the rounder it has to be.
            mesh.Ball(Paint.Leaf(color * 0.66f), middle, radii * 0.7f, mesh.Near ? 7 : leaves < 10 ? 9 : 6);
        }

        Paint paint = Paint.Leaf(color);
        for (int i = 0; i < leaves; i++)
        {
            Vector3 unit = Direction(random);
            Vector3 at = middle + unit * radii * (0.76f + 0.26f * random.NextSingle());
            Vector3 own = Maths.Normalize(unit / radii);
            Vector3 shading = Maths.Normalize(own + Maths.Normalize(at - crown));
            Vector3 facing = Maths.Normalize(own + Direction(random) * 0.75f);
            Vector3 along = Maths.Normalize(Vector3.Cross(facing, Direction(random)));
            if (along == Vector3.Zero)
            {
                continue;
            }

            Vector3 side = Vector3.Cross(along, facing);
            float height = (unit.Y + 1f) / 2f;
            float shade = (0.72f + 0.34f * height) * (0.92f + 0.16f * random.NextSingle());
            float length = size * (0.8f + 0.4f * random.NextSingle()) / 2f, width = length * 0.6f;
            Vector3 a = at - along * length, b = at + side * width, c = at + along * length, d = at - side * width;
            mesh.Leaf(paint, a, b, c, d, shading, shade, size > SmallestSprig);
        }
    }

    private static Vector3 Direction(Random random)
    {
        float y = random.NextSingle() * 2f - 1f, turn = random.NextSingle() * MathF.Tau, r = MathF.Sqrt(1f - y * y);
        (float sin, float cos) = MathF.SinCos(turn);
        return new Vector3(r * cos, y, r * sin);
    }
}
