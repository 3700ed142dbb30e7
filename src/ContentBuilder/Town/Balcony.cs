/*
 * Builds a balcony in front of a wall at z = 0, reaching out towards -Z. Build passes Hang to the
 * mesh's Veil; Hang makes the slab, then either a few flat strips as railing or, in near meshes,
 * real bars with pots and perhaps washing. Washing takes its own line and depth, so it can be hung
 * elsewhere too.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>A slab with a painted railing, where people keep their plants and dry their washing.</summary>
public static class Balcony
{
    private const float Depth = 1.05f, Slab = 0.16f, Rail = 0.98f;

    public static void Build(MeshBuilder mesh, House house, float left, float right, float floor, Random random) =>
        mesh.Veil(() => Hang(mesh, house, left, right, floor, random));

    private static void Hang(MeshBuilder mesh, House house, float left, float right, float floor, Random random)
    {
        float front = -Depth;
        Paint stone = Paint.Plain(house.Trim * 0.96f), paint = Paint.Plain(house.Accent);
        mesh.Box(stone, new(left, floor - Slab + 0.06f, front), new(right, floor + 0.06f, 0f), Sides.OnWall, 0.025f);
        float low = floor + 0.06f, top = low + Rail;
        if (!mesh.Near)
        {
            // Stands in for the front railing with three strips, centred near 0.25, 0.6 and 0.95
            // above the slab, and leaves before random is drawn from.
            Flat(new(left, 0f, front), new(right, 0f, front));
            return;
        }

        Bar(new(left, top, front), new(right, top + 0.05f, front + 0.05f));
        Bar(new(left, low + 0.08f, front + 0.01f), new(right, low + 0.11f, front + 0.04f));
        // The side rails begin where the front rail ends, so the boxes meet without overlapping.
        Bar(new(left, top, front + 0.05f), new(left + 0.05f, top + 0.05f, 0f));
        Bar(new(right - 0.05f, top, front + 0.05f), new(right, top + 0.05f, 0f));
        // Needs a width above 0.1, or count is zero and divides below. A width of 3 gives 15 gaps
        // of about 0.197 and 16 uprights.
        int count = (int)MathF.Round((right - left) / 0.2f);
        for (int i = 0; i <= count; i++)
        {
            Upright(left + 0.025f + (right - left - 0.05f) * i / count, front + 0.025f);
        }

        // Starts at 1 because the front row has already set the corner uprights.
        for (int i = 1; i < 5; i++)
        {
            Upright(left + 0.025f, front + 0.025f + i * 0.2f);
            Upright(right - 0.025f, front + 0.025f + i * 0.2f);
        }

        for (float x = left + 0.3f; x < right - 0.4f; x += 0.5f + random.NextSingle() * 1.4f)
        {
            if (random.Next(2) == 0)
            {
                FlowerPot.Build(mesh, new(x, low, front + 0.32f), 0.55f + random.NextSingle() * 0.3f, random);
            }
        }

        if (random.Next(2) == 0)
        {
            Washing(mesh, left, right, low + 1.95f, front + 0.2f, random);
        }

        void Bar(Vector3 min, Vector3 max) => mesh.Box(paint, min, max, Sides.All);

        void Upright(float x, float z)
        {
            Vector3 a = new(x - 0.013f, low, z - 0.013f), b = new(x + 0.013f, top, z + 0.013f);
            mesh.Box(paint, a, b, Sides.Front | Sides.Left | Sides.Right);
        }

        void Flat(Vector3 a, Vector3 b)
        {
            for (float y = low + 0.25f; y < top + 0.1f; y += 0.35f)
            {
                mesh.Quad(paint, a with { Y = y - 0.08f }, b with { Y = y - 0.08f }, b with { Y = y + 0.06f }, a with { Y = y + 0.06f }, 9f);
            }
        }
    }

    public static void Washing(MeshBuilder mesh, float left, float right, float high, float z, Random random)
    {
        ReadOnlySpan<string> colors = ["E8E2D4", "5FA3C9", "D97BA0", "E3B33A", "7FB08A", "C8443A", "8A8FC0"];
        mesh.Wire(new(left, high, z), new(right, high, z), 0.06f, 0.006f);
        // The step depends on the width drawn for each piece, so x advances in the body.
        for (float x = left + 0.3f; x < right - 0.6f;)
        {
            // Sway runs from -0.036 to 0.084, so the lower hem mostly swings out towards -Z while
            // the top stays on the line.
            float width = 0.35f + random.NextSingle() * 0.35f, drop = 0.45f + random.NextSingle() * 0.4f, sway = (random.NextSingle() - 0.3f) * 0.12f;
            Paint cloth = Paint.Plain(colors[random.Next(colors.Length)]);
            Vector3 a = new(x, high - drop, z - sway), b = new(x + width, high - drop, z - sway), c = new(x + width, high - 0.04f, z), d = new(x, high - 0.04f, z);
            mesh.Cloth(cloth, a, b, c, d);
            x += width + 0.08f + random.NextSingle() * 0.3f;
        }
    }
}
