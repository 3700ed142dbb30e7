using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Leaves. Their shading follows the whole crown, not the single leaf: that is what makes a tree look full and soft.</summary>
public static class Foliage
{
    /// <summary>Smaller ones are single leaves.</summary>
    private const float SmallestTwig = 0.25f;

    /// <summary>How wide a twig is with all its leaves, as a share of its length.</summary>
    private const float TwigWidth = 0.8f;

    /// <param name="crown">The middle of the whole tree: half of every leaf's shading direction points away from it.</param>
    public static void Clump(MeshBuilder mesh, Vector3 middle, Vector3 radii, Vector3 crown, int leaves, float size, Color color, Random random, bool solid = true)
    {
        if (solid)
        {
            // The fewer leaves hide it, the rounder it has to be; between them it is one leaf more, and no dark hole.
            mesh.Ball(Paint.Leaf(color * 0.84f), middle, radii * (mesh.Near ? 0.54f : 0.66f), mesh.Near ? 8 : leaves < 10 ? 9 : 7);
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
            Add(mesh, paint, at, along, side, size * (0.8f + 0.4f * random.NextSingle()), shading, shade, size > SmallestTwig ? LeafShape.Twig : LeafShape.Whole);
        }
    }

    /// <summary>A twig that grows out of a flat side of something clipped.</summary>
    public static void Twig(MeshBuilder mesh, Paint paint, Vector3 at, Vector3 away, float size, float shade, Random random)
    {
        Vector3 facing = Maths.Normalize(away + Direction(random) * 0.6f), along = Maths.Normalize(Vector3.Cross(facing, Direction(random)));
        if (along != Vector3.Zero)
        {
            Add(mesh, paint, at, along, Vector3.Cross(along, facing), size * (0.8f + 0.4f * random.NextSingle()), Maths.Normalize(away + Vector3.UnitY * 0.4f), shade, LeafShape.Twig);
        }
    }

    private static void Add(MeshBuilder mesh, Paint paint, Vector3 at, Vector3 along, Vector3 side, float length, Vector3 shading, float shade, LeafShape shape)
    {
        along *= length / 2f;
        side *= length / 2f * shape switch { LeafShape.Twig => TwigWidth, LeafShape.Blossom => 1f, _ => 0.6f };
        if (shape == LeafShape.Whole)
        {
            mesh.Leaf(paint, at - along, at + side, at + along, at - side, shading, shade);
        }
        else
        {
            mesh.Leaf(paint, at - along - side, at - along + side, at + along + side, at + along - side, shading, shade, shape);
        }
    }

    /// <summary>A climbing plant on a wall that looks along −Z: leaves hang down along shoots that drift as they grow, blossoms sit higher up.</summary>
    public static void Climb(MeshBuilder mesh, float at, float high, Color color, Color blossom, Random random)
    {
        const int Shoots = 4;
        Paint leaf = Paint.Leaf(color), flower = Paint.Leaf(blossom);
        float[] start = new float[Shoots], drift = new float[Shoots];
        for (int i = 0; i < Shoots; i++)
        {
            (start[i], drift[i]) = (at + (i - 1.5f) * 0.2f, (random.NextSingle() - 0.5f) * 0.34f);
        }

        if (mesh.Near)
        {
            Paint bark = Paint.Plain("7A5A42");
            mesh.Tube(bark, new(at - 0.1f, -0.1f, -0.06f), new(at + drift[1] * high * 0.6f, high * 0.6f, -0.05f), 0.03f, 0.012f, 4);
            mesh.Tube(bark, new(at + 0.08f, -0.1f, -0.07f), new(at + drift[2] * high * 0.75f, high * 0.75f, -0.05f), 0.035f, 0.012f, 4);
        }

        int count = (int)(high * (mesh.Near ? 38f : 9f));
        float size = mesh.Near ? 0.4f : 0.8f;
        for (int i = 0; i < count; i++)
        {
            int shoot = i % Shoots;
            float up = random.NextSingle() * high, thick = 0.34f * (1.1f - up / high) + 0.1f;
            Vector3 place = new(start[shoot] + drift[shoot] * up + (random.NextSingle() - 0.5f) * 2f * thick, up, -0.06f - 0.16f * random.NextSingle());
            float lean = (random.NextSingle() - 0.5f) * 1.5f, open = 0.25f + 0.4f * random.NextSingle();
            Vector3 along = Maths.Normalize(new Vector3(lean, -1f, -open)), facing = Maths.Normalize(new Vector3(lean * 0.4f, 0.35f, -1f));
            Vector3 side = Maths.Normalize(Vector3.Cross(along, facing));
            Add(mesh, leaf, place, along, side, size * (0.8f + 0.4f * random.NextSingle()), Maths.Normalize(facing + Vector3.UnitY * 0.3f), 0.78f + 0.3f * random.NextSingle(), LeafShape.Twig);
            if (mesh.Near && up > high * 0.3f && i % 3 == 0)
            {
                Blossom(mesh, flower, place - Vector3.UnitZ * 0.08f, facing, 0.15f);
            }
        }
    }

    /// <summary>A plant that has climbed a wall from behind: it lies on its top and hangs down its front, here far and there less.</summary>
    /// <param name="slope">How much higher the wall's right end lies.</param>
    /// <param name="passed">How many metres of it lie to the left.</param>
    public static void Hang(MeshBuilder mesh, float length, float slope, float top, float passed, Color color, Color blossom, Random random)
    {
        Paint leaf = Paint.Leaf(color), flower = Paint.Leaf(blossom);
        int count = (int)(length * (mesh.Near ? 40f : 7f));
        float size = mesh.Near ? 0.36f : 0.95f;
        for (int i = 0; i < count; i++)
        {
            float at = length * random.NextSingle(), wave = passed + at, far = 0.95f + 0.4f * MathF.Sin(wave * 1.7f) + 0.2f * MathF.Sin(wave * 4.3f), luck = random.NextSingle(), lean = (random.NextSingle() - 0.5f) * 1.3f;

            // Round the top like a cushion, and down from there.
            float turn = MathF.Min(luck / 0.35f, 1f) * 1.9f - 0.5f, fallen = MathF.Max(0f, (luck - 0.35f) / 0.65f) * far;
            (float sin, float cos) = MathF.SinCos(turn);
            float thick = 0.2f + 0.09f * random.NextSingle();
            Vector3 place = new(at, top + cos * thick - fallen + slope * at / length, 0.06f - sin * thick);
            Vector3 facing = Maths.Normalize(new Vector3(lean * 0.5f, 0.25f + cos + 0.4f * random.NextSingle(), -0.35f - sin)), way = Maths.Normalize(new Vector3(lean, -1f, -0.3f));
            Vector3 side = Maths.Normalize(Vector3.Cross(way, facing)), shading = Maths.Normalize(facing + Vector3.UnitY * 0.4f);
            way = Vector3.Cross(facing, side);
            Add(mesh, leaf, place, way, side, size * (0.8f + 0.4f * random.NextSingle()), shading, (1.02f - 0.3f * fallen) * (0.84f + 0.26f * random.NextSingle()), LeafShape.Twig);
            if (i % 3 == 0)
            {
                Blossom(mesh, flower, place + facing * 0.08f, facing, mesh.Near ? 0.14f : 0.4f);
            }
        }
    }

    /// <summary>Blossoms all over a round plant; each looks out of it.</summary>
    public static void Bloom(MeshBuilder mesh, Vector3 middle, Vector3 radii, int blossoms, float wide, Color color, Random random)
    {
        Paint paint = Paint.Leaf(color);
        for (int i = 0; i < blossoms; i++)
        {
            Vector3 unit = Direction(random);
            unit.Y = MathF.Abs(unit.Y);
            Blossom(mesh, paint, middle + unit * radii, Maths.Normalize(unit / radii + Direction(random) * 0.3f), wide * (0.8f + 0.4f * random.NextSingle()));
        }
    }

    public static void Blossom(MeshBuilder mesh, Paint paint, Vector3 at, Vector3 facing, float wide)
    {
        Vector3 side = Maths.Normalize(Vector3.Cross(facing, MathF.Abs(facing.Y) > 0.8f ? Vector3.UnitX : Vector3.UnitY));
        Add(mesh, paint, at, side, Vector3.Cross(side, facing), wide, Maths.Normalize(facing + Vector3.UnitY * 0.4f), 1.04f, LeafShape.Blossom);
    }

    private static Vector3 Direction(Random random)
    {
        float y = random.NextSingle() * 2f - 1f, turn = random.NextSingle() * MathF.Tau, r = MathF.Sqrt(1f - y * y);
        (float sin, float cos) = MathF.SinCos(turn);
        return new Vector3(r * cos, y, r * sin);
    }
}
