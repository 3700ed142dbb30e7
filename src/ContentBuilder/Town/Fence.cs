using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What closes the ground beside the streets. All pieces run from left to right as seen from the open side.</summary>
public static class Fence
{
    private static readonly Color s_lime = Color.Parse("F4E8CE");

    /// <summary>Of a garden wall, the only fence that is higher than people's eyes.</summary>
    public const float WallHeight = 1.75f;

    public static bool HidesPeople(string kind, bool gate) => !gate && kind is not ("hedge" or "wire" or "rail" or "chain");

    /// <param name="from">Left end on the ground.</param>
    /// <param name="gate">The way to a house's door: a low gate instead of the fence.</param>
    /// <param name="isLast">Nothing goes on at its right end.</param>
    /// <param name="gang">Whose part of the town it is.</param>
    public static void Build(MeshBuilder mesh, string kind, Vector3 from, Vector3 to, bool gate, int seed, bool isLast = false, string gang = "")
    {
        if (mesh.Far)
        {
            return;
        }

        Vector3 along = to - from;
        float length = new Vector2(along.X, along.Z).Length(), slope = along.Y;
        if (length < 0.05f)
        {
            return;
        }

        Vector3 right = new Vector3(along.X, 0f, along.Z) / length;
        mesh.Pose = new Pose(from, Maths.Yaw(Vector3.Cross(right, Vector3.UnitY)));
        mesh.Ground = from.Y;
        if (gate)
        {
            Gate(mesh, length);
            return;
        }

        switch (kind)
        {
            case "hedge":
                // People look over it, a camera behind it doesn't.
                mesh.Veil(() => Hedge(mesh, length, slope, seed));
                break;
            case "wire":
                // Bars before the player go with their posts and rails: stumps would float there.
                mesh.Veil(() => Wire(mesh, length, slope));
                break;
            case "rail":
                mesh.Veil(() => Balustrade(mesh, length, slope));
                break;
            case "chain":
                Chain(mesh, length, slope, isLast);
                break;
            default:
                Garden(mesh, length, slope, seed, Palette.GardenAt(gang, (from + to) / 2f));
                break;
        }
    }

    private static void Garden(MeshBuilder mesh, float length, float slope, int seed, (Color Wall, Color Foot, int Pattern) colors)
    {
        // Its upper end reaches behind the tiles and its foot has no ledge: both would be thinner than a drawn line.
        const float Foot = 0.5f, Tiles = 0.09f, Proud = -0.015f;
        Slanted(mesh, Paint.Plaster(colors.Wall), 0f, length, -0.7f, WallHeight + Tiles / 2f, 0f, 0.16f, slope, length);
        Slanted(mesh, Paint.Plain("B5694A"), 0f, length, WallHeight, WallHeight + Tiles, -0.05f, 0.21f, slope, length);
        mesh.Quad(Paint.Plaster(colors.Foot), new(0f, -0.7f, Proud), new(length, slope - 0.7f, Proud), new(length, slope + Foot, Proud), new(0f, Foot, Proud));
        Pier(mesh, colors.Wall);

        // Neighbours' seeds lie evenly apart: taken as they are, one wall would bear nothing and the next one everything.
        int luck = (int)(Noise.At(seed, 23) * 24f);
        bool hasMural = length > 1.5f && luck is > 6 and < 12;
        if (!hasMural)
        {
            Frieze(mesh, length, slope, colors.Pattern, colors.Foot, colors.Wall);
        }

        if (MathF.Abs(slope) < 0.12f && length > 1.5f && luck < 7)
        {
            // Long walls are where the town tells its news.
            float from = (int)(Noise.At(seed, 11) * 5f) * 0.143f + 0.004f;
            mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f)), Sheet.Posters, new(0.25f, 0.72f, -0.02f), new(length - 0.25f, 0.72f, -0.02f), new(length - 0.25f, 1.3f, -0.02f), new(0.25f, 1.3f, -0.02f), 9f, from, from + 0.424f);
        }
        else if (hasMural && mesh.Near)
        {
            Mural.Build(mesh, seed / 4 % Mural.Names.Count, length / 2f, 1.1f + slope / 2f, 1.2f, -0.02f);
        }
        else if (mesh.Near && length > 1.5f && luck is > 11 and < 17)
        {
            Blocks(mesh, length / 2f, 0.66f + slope / 2f, colors.Wall);
        }

        if (luck > 20)
        {
            Lamp(mesh, length / 2f, WallHeight + 0.09f + slope / 2f);
        }
        else if (mesh.Near && seed % 3 == 0)
        {
            Vector3 top = new(length * 0.5f, WallHeight + 0.1f + slope * 0.5f, 0.2f), radii = new(length * 0.5f, 0.35f, 0.35f), root = new(length * 0.5f, WallHeight - 0.6f, 0.4f);
            var random = new Random(seed);
            Foliage.Clump(mesh, top, radii, root, seed % 2 == 0 ? 46 : 36, 0.38f, Color.Parse("6F9C48"), random);
            if (seed % 2 != 0)
            {
                Foliage.Clump(mesh, top, radii * 1.02f, root, 30, 0.28f, Color.Parse(seed % 5 == 0 ? "F0A23C" : "E0608F"), random, false);
            }
        }
    }

    /// <summary>Every two metres a post of bricks holds the wall, and throws a shadow on it.</summary>
    private static void Pier(MeshBuilder mesh, Color wall)
    {
        const float Half = 0.12f, Proud = -0.07f, Over = 0.04f, Low = WallHeight + 0.05f;
        Sides sides = mesh.Near ? Sides.Front | Sides.Left | Sides.Right : Sides.Front;
        mesh.Box(Paint.Plaster(Color.Lerp(wall, s_lime, 0.35f)), new(-Half, -0.7f, Proud), new(Half, Low, 0f), sides);
        mesh.Box(Paint.Plain(s_lime), new(-Half - Over, Low, Proud - Over), new(Half + Over, Low + 0.12f, 0.16f - Proud + Over), Sides.All);
    }

    /// <summary>A window of pierced blocks, for the wind and for whoever wants to know who is at the gate.</summary>
    private static void Blocks(MeshBuilder mesh, float middle, float low, Color wall)
    {
        const float One = 0.3f, Out = -0.02f;
        const int Columns = 4, Rows = 2;
        var stone = new Paint(Paint.Surface, Color.Lerp(new Color(0.75f, 0.75f, 0.75f), wall, 0.3f));
        for (int i = 0; i < Columns * Rows; i++)
        {
            float left = middle + (i % Columns - Columns / 2f) * One, foot = low + i / Columns * One;
            mesh.Picture(stone, Sheet.Blocks, new(left, foot, Out), new(left + One, foot, Out), new(left + One, foot + One, Out), new(left, foot + One, Out), 9f);
        }
    }

    /// <summary>What a family has painted under its tiles, from post to post: points of cloth, lozenges, scales, or pierced blocks.</summary>
    private static void Frieze(MeshBuilder mesh, float length, float slope, int pattern, Color foot, Color wall)
    {
        const float Rim = 0.17f, Low = 1.4f, High = 1.68f, Out = -0.012f, One = 0.28f;
        int count = (int)((length - Rim * 2f) / One);
        float wide = (length - Rim * 2f) / Math.Max(1, count);
        Paint paint = Paint.Plain(foot), light = Paint.Plain(Color.Lerp(s_lime, wall, 0.2f));
        for (int i = 0; i < count; i++)
        {
            float left = Rim + i * wide, right = left + wide, middle = (left + right) / 2f, up = slope * middle / length, low = Low + up, high = High + up, half = (low + high) / 2f;
            switch (pattern)
            {
                case 0:
                    mesh.Triangle(paint, new(middle, low, Out), new(right, high, Out), new(left, high, Out));
                    break;
                case 1:
                    mesh.Quad(i % 2 == 0 ? paint : light, new(middle, low, Out), new(right, half, Out), new(middle, high, Out), new(left, half, Out), 9f);
                    break;
                case 2:
                    mesh.Picture(new Paint(Paint.Surface, Color.Lerp(new Color(0.75f, 0.75f, 0.75f), wall, 0.4f)), Sheet.Blocks, new(left, low, Out), new(right, low, Out), new(right, high, Out), new(left, high, Out), 9f);
                    break;
                default:
                    mesh.Quad(i % 2 == 0 ? light : paint, new(left + wide * 0.2f, low, Out), new(right - wide * 0.2f, low, Out), new(right, high, Out), new(left, high, Out), 9f);
                    break;
            }
        }
    }

    /// <summary>A small lantern on top: at night a long wall would only be dark.</summary>
    private static void Lamp(MeshBuilder mesh, float x, float y)
    {
        const float Middle = 0.08f;
        mesh.Light(LampKind.Stall, new(x, y + 0.3f, -0.45f));
        Paint iron = Paint.Plain("2F4A4A");
        mesh.Box(iron, new(x - 0.11f, y, Middle - 0.11f), new(x + 0.11f, y + 0.06f, Middle + 0.11f), Sides.Standing);
        mesh.Box(Paint.Plain(new Color(1f, 0.9f, 0.66f), 1f), new(x - 0.08f, y + 0.06f, Middle - 0.08f), new(x + 0.08f, y + 0.3f, Middle + 0.08f), Sides.Around);
        mesh.Tube(iron, new(x, y + 0.3f, Middle), new(x, y + 0.42f, Middle), 0.16f, 0.02f, 4, true);
    }

    private static void Hedge(MeshBuilder mesh, float length, float slope, int seed)
    {
        Color green = Color.Lerp(Color.Parse("5C8F42"), Color.Parse("7FAA4E"), Noise.At(seed, 4));
        const float High = 1.05f;
        const float Front = 0.05f, Back = 0.47f;
        if (!mesh.Near)
        {
            Slanted(mesh, Paint.Leaf(green * 0.82f), 0f, length, -0.3f, High, Front, Back, slope, length);
            return;
        }

        // Between the leaves one sees their own colour in the shade, and no straight edge.
        const float Cut = 0.12f;
        Paint inside = Paint.Leaf(green * 0.88f);
        Slanted(mesh, inside, 0f, length, -0.3f, High - Cut, Front, Back, slope, length);
        mesh.Quad(inside, new(0f, High - Cut, Front), new(length, High - Cut + slope, Front), new(length, High + slope, Front + Cut), new(0f, High, Front + Cut));
        mesh.Quad(inside, new(0f, High, Front + Cut), new(length, High + slope, Front + Cut), new(length, High + slope, Back - Cut), new(0f, High, Back - Cut));
        mesh.Quad(inside, new(length, High - Cut + slope, Back), new(0f, High - Cut, Back), new(0f, High, Back - Cut), new(length, High + slope, Back - Cut));

        var random = new Random(seed);
        Paint leaf = Paint.Leaf(green);
        int leaves = (int)(length * 46f);
        for (int i = 0; i < leaves / 2; i++)
        {
            float at = random.NextSingle() * length, low = slope * at / length;
            bool isBehind = i % 3 == 0;
            Vector3 away = Vector3.Normalize(new Vector3(0f, 1f, isBehind ? 1f : -1f));
            Vector3 place = new(at, low + High - Cut * 0.5f, isBehind ? Back - Cut * 0.5f : Front + Cut * 0.5f);
            Foliage.Twig(mesh, leaf, place + away * (0.06f * random.NextSingle()), away, 0.34f, 0.98f + 0.14f * random.NextSingle(), random);
        }

        for (int i = 0; i < leaves; i++)
        {
            float at = random.NextSingle() * length, low = slope * at / length, luck = random.NextSingle();

            // Half of them on the side that people see, the rest on top and behind.
            (Vector3 place, Vector3 away) = luck < 0.5f ? (new Vector3(at, low + 0.08f + (High - 0.08f) * random.NextSingle(), Front), -Vector3.UnitZ)
                : luck < 0.78f ? (new Vector3(at, low + High, Front + (Back - Front) * random.NextSingle()), Vector3.UnitY)
                : (new Vector3(at, low + 0.2f + (High - 0.2f) * random.NextSingle(), Back), Vector3.UnitZ);
            Foliage.Twig(mesh, leaf, place + away * 0.04f, away, 0.34f, 0.78f + 0.3f * (place.Y - low) / High, random);
        }
    }

    private static void Wire(MeshBuilder mesh, float length, float slope)
    {
        Paint steel = Paint.Plain("5F7C74"), post = Paint.Plain("4A5F5A");
        const float High = 1.35f, Thick = 0.018f;
        mesh.Box(post, new(0f, -0.4f, 0.02f), new(0.07f, High + 0.08f, 0.09f), Sides.Standing);
        foreach (float y in (ReadOnlySpan<float>)[0.14f, High - 0.06f])
        {
            Slanted(mesh, steel, 0f, length, y, y + 0.045f, 0.035f, 0.075f, slope, length);
        }

        for (float at = 0.2f; at < length; at += mesh.Near ? 0.18f : 0.5f)
        {
            float low = slope * at / length;
            mesh.Box(steel, new(at - Thick / 2f, 0.14f + low, 0.045f), new(at + Thick / 2f, High + low, 0.045f + Thick), mesh.Near ? Sides.Around : Sides.Front | Sides.Back);
        }
    }

    private static void Balustrade(MeshBuilder mesh, float length, float slope)
    {
        Paint stone = Paint.Plain("F1E7D4");
        Slanted(mesh, stone, 0f, length, -0.4f, 0.16f, 0f, 0.24f, slope, length);
        Slanted(mesh, stone, 0f, length, 0.88f, 1.02f, -0.02f, 0.26f, slope, length);
        float step = mesh.Near ? 0.25f : 0.5f;
        for (float at = step / 2f; at < length; at += step)
        {
            float low = slope * at / length;
            mesh.Tube(stone, new(at, 0.16f + low, 0.12f), new(at, 0.52f + low, 0.12f), 0.05f, 0.08f, 6);
            mesh.Tube(stone, new(at, 0.52f + low, 0.12f), new(at, 0.88f + low, 0.12f), 0.08f, 0.05f, 6);
        }
    }

    private static void Chain(MeshBuilder mesh, float length, float slope, bool isLast)
    {
        const float Steepest = 0.4f;
        Post(Vector3.Zero);
        if (isLast)
        {
            Post(new Vector3(length, slope, 0f));
        }

        // Down a quay's wall hangs no chain.
        if (MathF.Abs(slope) < Steepest)
        {
            mesh.Wire(new(0f, 0.66f, 0.15f), new(length, 0.66f + slope, 0.15f), 0.14f, 0.022f);
        }

        void Post(Vector3 foot)
        {
            Paint iron = Paint.Plain("3E4A50");
            mesh.Tube(iron, foot + new Vector3(0f, -0.1f, 0.15f), foot + new Vector3(0f, 0.78f, 0.15f), 0.09f, 0.07f, 7);
            mesh.Ball(iron, foot + new Vector3(0f, 0.82f, 0.15f), new Vector3(0.1f), 6);
        }
    }

    private static void Gate(MeshBuilder mesh, float length)
    {
        Paint post = Paint.Plaster("F1E7D4"), iron = Paint.Plain("35547F");
        foreach (float x in (ReadOnlySpan<float>)[0f, length - 0.24f])
        {
            mesh.Box(post, new(x, -0.4f, -0.02f), new(x + 0.24f, 1.45f, 0.24f), Sides.Standing, 0.03f);
        }

        for (float x = 0.32f; x < length - 0.28f; x += mesh.Near ? 0.14f : 0.3f)
        {
            mesh.Box(iron, new(x, 0.08f, 0.09f), new(x + 0.03f, 1.15f, 0.12f), Sides.Standing);
        }

        mesh.Box(iron, new(0.24f, 0.95f, 0.08f), new(length - 0.24f, 1f, 0.13f), Sides.All);
        mesh.Box(iron, new(0.24f, 0.15f, 0.08f), new(length - 0.24f, 0.2f, 0.13f), Sides.All);
    }

    /// <summary>A box whose right end lies higher or lower than its left one.</summary>
    private static void Slanted(MeshBuilder mesh, Paint paint, float left, float right, float low, float high, float front, float back, float slope, float length)
    {
        float a = slope * left / length, b = slope * right / length;
        mesh.Quad(paint, new(left, low + a, front), new(right, low + b, front), new(right, high + b, front), new(left, high + a, front));
        mesh.Quad(paint, new(right, low + b, back), new(left, low + a, back), new(left, high + a, back), new(right, high + b, back));
        mesh.Quad(paint.Shaded(1.04f), new(left, high + a, front), new(right, high + b, front), new(right, high + b, back), new(left, high + a, back));
        mesh.Quad(paint, new(left, low + a, back), new(left, low + a, front), new(left, high + a, front), new(left, high + a, back), 9f);
        mesh.Quad(paint, new(right, low + b, front), new(right, low + b, back), new(right, high + b, back), new(right, high + b, front), 9f);
    }
}
