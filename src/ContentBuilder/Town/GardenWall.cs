using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Things;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// The walls round gardens. Every family has had its own built, and lives with it: one has painted a landscape from post to
/// post, one looks through bars and bushes, one has niches for the shade, and one hasn't seen its wall for years, for blossoms.
/// </summary>
public static class GardenWall
{
    /// <summary>It is the only fence that is higher than people's eyes.</summary>
    public const float Height = 1.75f;

    private const float Thick = 0.16f, Deep = -0.7f;
    private static readonly Color s_lime = Color.Parse("F4E8CE"), s_tile = Color.Parse("B5694A");
    private static readonly string[] s_blossoms = ["E0457F", "F08A3C", "F4D35A", "B65AC8"], s_cloths = ["C8443A", "2F7F86", "E39A2D", "7A4A8A", "3F6B4E", "35547F"];

    /// <param name="slope">How much higher its right end lies.</param>
    /// <param name="passed">How many metres of the wall lie to the left: what is painted goes on behind the posts.</param>
    public static void Build(MeshBuilder mesh, float length, float slope, int seed, Garden garden, float passed)
    {
        var random = new Random(seed);

        // Neighbours' seeds lie evenly apart: taken as they are, one wall would bear nothing and the next one everything.
        int luck = (int)(Noise.At(seed, 23) * 24f);
        Pier(mesh, garden.Wall);
        switch (garden.Way)
        {
            case GardenWay.Painted:
                Whole(mesh, length, slope, garden);
                WallView.Build(mesh, garden, length, passed, -0.012f, at => Deep + slope * at / length, (range, at, swing) => 1.36f - 0.36f * range + 0.2f * swing + slope * at / length);
                if (luck is > 6 and < 13 && length > 1.5f)
                {
                    Mural.Build(mesh, seed / 4 % Mural.Names.Count, length / 2f, 1.08f + slope / 2f, 1.25f, -0.035f);
                }

                break;
            case GardenWay.Barred:
                Bars(mesh, length, slope, garden);
                mesh.Veil(() => Bushes(mesh, length, slope, random));
                break;
            case GardenWay.Niches:
                Niches(mesh, length, slope, garden);
                break;
            default:
                Whole(mesh, length, slope, garden);
                Course(mesh, Paint.Plaster(Color.Lerp(garden.Foot, garden.Wall, 0.25f)), length, slope, Deep, 0.5f, -0.015f, 0f);
                Foliage.Hang(mesh, length, slope, Height, passed, Color.Lerp(Color.Parse("5F9440"), Color.Parse("86AE4E"), Noise.At(seed, 4)), Color.Parse(s_blossoms[garden.Family]), random);
                break;
        }

        if (luck > 20)
        {
            Lamp(mesh, length / 2f, Height + 0.09f + slope / 2f);
        }
        else if (garden.Way is GardenWay.Painted or GardenWay.Niches && length > 1.5f && mesh.Near)
        {
            OnTop(mesh, length, slope, luck, random);
        }

        if (mesh.Near)
        {
            AtFoot(mesh, length, slope, garden.Way != GardenWay.Painted && luck % (garden.Way == GardenWay.Overgrown ? 3 : 6) == 1, luck, random);
        }
    }

    /// <summary>Every two metres a post of bricks holds the wall, and throws a shadow on it.</summary>
    private static void Pier(MeshBuilder mesh, Color wall)
    {
        const float Half = 0.12f, Proud = -0.07f, Over = 0.04f, Low = Height + 0.05f;
        Sides sides = mesh.Near ? Sides.Front | Sides.Left | Sides.Right : Sides.Front;
        mesh.Box(Paint.Plaster(Color.Lerp(wall, s_lime, 0.35f)), new(-Half, Deep, Proud), new(Half, Low, 0f), sides);
        mesh.Box(Paint.Plain(s_lime), new(-Half - Over, Low, Proud - Over), new(Half + Over, Low + 0.12f, Thick - Proud + Over), Sides.All);
    }

    /// <summary>Plaster up to a roof of hollow tiles.</summary>
    private static void Whole(MeshBuilder mesh, float length, float slope, Garden garden)
    {
        const float Tile = 0.12f;

        // Its upper end reaches into the tiles: a gap would be thinner than a drawn line.
        Fence.Slanted(mesh, Paint.Plaster(garden.Wall), 0f, length, Deep, Height + 0.04f, 0f, Thick, slope, length);
        mesh.Tube(Paint.Plain(s_tile), new(0f, Height + 0.02f, Thick / 2f), new(length, Height + 0.02f + slope, Thick / 2f), Tile, Tile, 7);
        for (float at = 0.3f; mesh.Near && at < length - 0.1f; at += 0.42f)
        {
            float up = Height + 0.02f + slope * at / length;
            mesh.Tube(Paint.Plain(s_tile * 1.12f), new(at, up, Thick / 2f), new(at + 0.07f, up + slope * 0.07f / length, Thick / 2f), Tile + 0.022f, Tile + 0.022f, 7);
        }
    }

    /// <summary>A low wall with iron on it, for whoever has a garden to show.</summary>
    private static void Bars(MeshBuilder mesh, float length, float slope, Garden garden)
    {
        const float Low = 0.62f, Middle = 0.08f;
        Fence.Slanted(mesh, Paint.Plaster(garden.Foot), 0f, length, Deep, Low, 0f, Thick, slope, length);
        Course(mesh, Paint.Plain(s_lime), length, slope, Low, Low + 0.07f, -0.05f, Thick + 0.05f);
        foreach (float y in (ReadOnlySpan<float>)[Low + 0.2f, Height - 0.22f])
        {
            mesh.Wire(new(0f, y, Middle), new(length, y + slope, Middle), 0f, 0.022f);
        }

        int count = 0;
        for (float at = 0.24f; at < length - 0.12f; at += mesh.Near ? 0.16f : 0.48f)
        {
            // Every second one is longer, and thin enough to throw no comb on the pavement.
            float up = slope * at / length;
            mesh.Wire(new(at, Low + 0.05f + up, Middle), new(at, Height - (count++ % 2 == 0 ? 0f : 0.13f) + up, Middle), 0f, 0.014f);
        }
    }

    /// <summary>What grows behind bars, each as high as it likes.</summary>
    private static void Bushes(MeshBuilder mesh, float length, float slope, Random random)
    {
        const float Behind = 0.72f;
        float high = 0.55f + 0.4f * random.NextSingle(), at = length * (0.35f + 0.3f * random.NextSingle());
        Vector3 middle = new(at, high + slope * at / length, Behind), radii = new(length * 0.52f, high, 0.42f);
        Color green = Color.Lerp(Color.Parse("4F8A3E"), Color.Parse("8FB64E"), random.NextSingle());
        Foliage.Clump(mesh, middle, radii, middle - Vector3.UnitY * 0.5f, mesh.Near ? 42 : 9, mesh.Near ? 0.46f : 0.95f, green, random);
        if (mesh.Near && random.Next(3) > 0)
        {
            Foliage.Bloom(mesh, middle, radii * 1.06f, 20, 0.16f, Color.Parse(s_blossoms[random.Next(s_blossoms.Length)]), random);
        }
    }

    /// <summary>From post to post; of what lies on a wall one sees the front and the top.</summary>
    private static void Course(MeshBuilder mesh, Paint paint, float length, float slope, float low, float high, float front, float back)
    {
        // What is thin has no light of its own in the middle.
        float step = high - low < 0.4f ? 9f : 0f;
        mesh.Quad(paint, new(0f, low, front), new(length, low + slope, front), new(length, high + slope, front), new(0f, high, front), step);
        mesh.Quad(paint.Shaded(1.04f), new(0f, high, front), new(length, high + slope, front), new(length, high + slope, back), new(0f, high, back), 9f);
    }

    /// <summary>Fins of stone stand before a shaded hollow, in two rows like bricks.</summary>
    private static void Niches(MeshBuilder mesh, float length, float slope, Garden garden)
    {
        const float Low = 0.84f, High = 1.48f, Hollow = 0.11f, Wide = 0.06f, Each = 0.25f, Half = (High - Low) / 2f;
        Paint wall = Paint.Plaster(garden.Wall), foot = Paint.Plain(garden.Foot), stone = Paint.Plain(Color.Lerp(s_lime, garden.Wall, 0.25f));
        Fence.Slanted(mesh, foot.Shaded(0.8f), 0f, length, Deep, Height, Hollow, Thick, slope, length);
        Course(mesh, wall, length, slope, Deep, Low, 0f, Hollow);
        Course(mesh, stone, length, slope, Low - 0.06f, Low, -0.04f, 0f);
        Course(mesh, foot, length, slope, Deep, 0.32f, -0.015f, 0f);
        Course(mesh, wall, length, slope, High, Height, 0f, Hollow);
        Course(mesh, foot, length, slope, Height, Height + 0.09f, -0.05f, Thick + 0.05f);
        mesh.Quad(wall.Shaded(0.7f), new(0f, High, Hollow), new(length, High + slope, Hollow), new(length, High + slope, 0f), new(0f, High, 0f), 9f);
        if (!mesh.Near)
        {
            return;
        }

        Course(mesh, stone, length, slope, Low + Half - Wide / 2f, Low + Half + Wide / 2f, 0.01f, Hollow);
        for (int row = 0; row < 2; row++)
        {
            for (float at = 0.12f + Each * (0.5f + 0.5f * row); at < length - 0.14f; at += Each)
            {
                float low = Low + Half * row + slope * at / length;
                mesh.Box(stone, new(at - Wide / 2f, low, 0.01f), new(at + Wide / 2f, low + Half, Hollow), Sides.Front | Sides.Left | Sides.Right);
            }
        }
    }

    /// <summary>A wall is a shelf, a clothes horse and a seat for cats.</summary>
    private static void OnTop(MeshBuilder mesh, float length, float slope, int luck, Random random)
    {
        const float Top = Height + 0.12f;
        Pose before = mesh.Pose;
        switch (luck % 7)
        {
            case 0 or 3:
                Cloth(mesh, 0.3f + 0.3f * random.NextSingle(), 0.75f + 0.35f * random.NextSingle(), Height + 0.16f + slope / 2f, random);
                break;
            case 1:
                for (float at = 0.35f; at < length - 0.25f; at += 0.34f + 0.3f * random.NextSingle())
                {
                    FlowerPot.Build(mesh, new(at, Top - 0.02f + slope * at / length, Thick / 2f), 0.5f + 0.3f * random.NextSingle(), random);
                }

                break;
            case 2:
                mesh.Pose = before.Then(new Vector3(length * 0.6f, Top + slope * 0.6f, Thick / 2f), random.Next(-40, 40));
                Cat.Build(mesh, random, 1f);
                break;
        }

        mesh.Pose = before;
    }

    /// <summary>Somebody's blanket in the sun: over the top, and halfway down the front.</summary>
    private static void Cloth(MeshBuilder mesh, float left, float width, float top, Random random)
    {
        const float Out = -0.07f, Back = Thick + 0.07f;
        int first = random.Next(s_cloths.Length);
        Paint[] paints = [Paint.Plain(s_cloths[first]), Paint.Plain(Color.Lerp(Color.Parse(s_cloths[(first + 2) % s_cloths.Length]), s_lime, 0.5f)), Paint.Plain(s_lime)];
        const int Stripes = 7;
        float drop = 0.5f + 0.3f * random.NextSingle();
        for (int i = 0; i < Stripes; i++)
        {
            Paint paint = paints[i % 2 == 0 ? 0 : i == 3 ? 2 : 1];
            float a = left + width * i / Stripes, b = left + width * (i + 1) / Stripes, z0 = Out - Fold(i), z1 = Out - Fold(i + 1);
            mesh.Cloth(paint, new(a, top - drop, z0 - 0.02f), new(b, top - drop, z1 - 0.02f), new(b, top, Out), new(a, top, Out));
            mesh.Quad(paint, new(a, top, Out), new(b, top, Out), new(b, top, Back), new(a, top, Back), 9f);
        }

        mesh.Quad(paints[0], new(left + width, top - drop, Back), new(left, top - drop, Back), new(left, top, Back), new(left + width, top, Back), 9f);

        static float Fold(int edge) => edge % 2 == 0 ? 0f : 0.035f;
    }

    /// <summary>Where nobody sweeps grass comes up, and where somebody does there is a plant.</summary>
    private static void AtFoot(MeshBuilder mesh, float length, float slope, bool hasPots, int luck, Random random)
    {
        if (hasPots)
        {
            for (float at = 0.4f; at < length - 0.3f; at += 0.36f + 0.2f * random.NextSingle())
            {
                FlowerPot.Stand(mesh, new(at, slope * at / length, -0.17f), 0.55f + 0.4f * random.NextSingle(), random);
            }

            return;
        }

        Pose before = mesh.Pose;
        for (int i = luck % 3; i > 0; i--)
        {
            float at = length * (0.15f + 0.7f * random.NextSingle());
            mesh.Pose = before.Then(new Vector3(at, slope * at / length, -0.07f), random.Next(360));
            GrassTuft.Build(mesh, random, 0.8f + 0.5f * random.NextSingle());
        }

        mesh.Pose = before;
    }

    /// <summary>A small lantern on top: at night a long wall would only be dark.</summary>
    private static void Lamp(MeshBuilder mesh, float x, float y)
    {
        const float Middle = 0.08f;
        mesh.Light(LampKind.Stall, new(x, y + 0.3f, -0.45f));
        Paint iron = Paint.Plain("2F4A4A");
        mesh.Box(iron, new(x - 0.11f, y, Middle - 0.11f), new(x + 0.11f, y + 0.06f, Middle + 0.11f), Sides.Standing);
        mesh.Box(Paint.Plain(Lantern.Glass, 1f), new(x - 0.08f, y + 0.06f, Middle - 0.08f), new(x + 0.08f, y + 0.3f, Middle + 0.08f), Sides.Around);
        if (mesh.Near)
        {
            mesh.Box(iron, new(x - 0.012f, y + 0.06f, Middle - 0.095f), new(x + 0.012f, y + 0.3f, Middle + 0.095f), Sides.Around);
            mesh.Box(iron, new(x - 0.095f, y + 0.17f, Middle - 0.095f), new(x + 0.095f, y + 0.19f, Middle + 0.095f), Sides.Around);
        }

        mesh.Tube(iron, new(x, y + 0.3f, Middle), new(x, y + 0.42f, Middle), 0.16f, 0.02f, 4, true);
    }
}
