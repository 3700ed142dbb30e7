/*
 * Decorates the stretches of a house wall between its windows. Build walks the borders between the
 * window parts, draws a number for each and lets that and the house's style pick one scene, whose
 * method adds its shapes to the MeshBuilder. The scenes use the wall's own coordinates: x along
 * it, y up, its surface at z = 0 and the street at negative z. They share one Random, so another
 * order of draws changes everything drawn after it.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What people hang on a wall between its windows, by the part of the town: whoever walks past it closely has something to look at.</summary>
public static class WallThings
{
    private const float Least = 4.4f;
    private static readonly Paint Wood = Paint.Plain("9A6B42"), Iron = Paint.Plain("4A4A50"), Brass = Paint.Plain("D2A24A");

    /// <param name="gaps">So many parts the wall has, with a window in the middle of each.</param>
    /// <param name="ground">How high the ground lies before it.</param>
    public static void Build(MeshBuilder mesh, House house, float length, int gaps, float ground, Random random)
    {
        // Returns before the first draw, so a wall that is short or not near takes nothing from
        // random.
        if (!mesh.Near || length < Least)
        {
            return;
        }

        // Runs over inner borders only, so that each place has a window part on both sides: 9 m in
        // 3 parts gives x = 3 and 6, between windows centred on 1.5, 4.5 and 7.5. A single part
        // gives no place.
        for (int i = 1; i < gaps; i++)
        {
            int luck = random.Next(8);
            if (luck > 5)
            {
                continue;
            }

            float x = length * i / gaps;
            // The first match wins, so the order matters: an old house with 3 gets batik, and 2 or
            // 3 mean tools only where no earlier case has taken them. Shelf gets the rest, such as
            // 4 and 5 in a neon house.
            switch (house.Style, luck)
            {
                case ("store", _):
                    Buoys(mesh, x, ground + 1.9f, random);
                    break;
                case ("neon", < 4):
                    Arrow(mesh, x, ground + 2.35f, random);
                    break;
                case ("old", < 4):
                    Batik(mesh, x, ground + 2.75f, random);
                    break;
                case ("kos" or "warung" or "home", 0 or 1):
                    Cage(mesh, x, ground + 2.45f);
                    break;
                case (_, 2 or 3):
                    Tools(mesh, x, ground, random);
                    break;
                default:
                    Shelf(mesh, x, ground + 1.35f, random);
                    break;
            }
        }
    }

    /// <summary>Herbs and flowers on a board.</summary>
    public static void Shelf(MeshBuilder mesh, float x, float y, Random random)
    {
        mesh.Box(Wood, new(x - 0.5f, y, -0.26f), new(x + 0.5f, y + 0.035f, 0f), Sides.OnWall);
        foreach (float side in (ReadOnlySpan<float>)[-0.4f, 0.4f])
        {
            mesh.Tube(Iron, new(x + side, y, -0.22f), new(x + side, y - 0.2f, -0.01f), 0.012f, 0.012f, 4);
        }

        for (int i = -1; i < 2; i++)
        {
            FlowerPot.Build(mesh, new(x + i * 0.32f, y + 0.035f, -0.14f), 0.34f + 0.1f * random.NextSingle(), random);
        }
    }

    /// <summary>The neighbour's songbird, out of the sun.</summary>
    private static void Cage(MeshBuilder mesh, float x, float y)
    {
        const float Out = -0.3f, Radius = 0.17f, High = 0.4f;
        const int Bars = 9;
        mesh.Tube(Iron, new(x, y + 0.2f, 0f), new(x, y + 0.14f, Out), 0.012f, 0.012f, 4);
        mesh.Tube(Brass, new(x, y - High - 0.05f, Out), new(x, y - High, Out), Radius, Radius, 9, true);
        mesh.Tube(Brass, new(x, y - 0.04f, Out), new(x, y + 0.12f, Out), Radius, 0.02f, 9);
        for (int i = 0; i < Bars; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / Bars);
            Vector3 foot = new(x + sin * Radius, y - High, Out + cos * Radius);
            // The bars end at y - 0.03, a centimetre above the roof's lower edge, so no gap shows.
            // Changing High moves floor and bars, but neither the roof nor the bird.
            mesh.Tube(Brass, foot, foot + Vector3.UnitY * (High - 0.03f), 0.006f, 0.006f, 3);
        }

        mesh.Ball(Paint.Plain("E8B82F"), new(x, y - 0.22f, Out), new(0.045f, 0.055f, 0.07f), 6);
        mesh.Ball(Paint.Plain("F4ECDC"), new(x, y - 0.15f, Out - 0.04f), new(0.035f), 5);
    }

    /// <summary>A broom, a basin, and a stool that is too good to be thrown away.</summary>
    private static void Tools(MeshBuilder mesh, float x, float ground, Random random)
    {
        Paint plastic = Paint.Plain(random.Next(3) switch { 0 => "2FA8B5", 1 => "E0468A", _ => "4FAF6B" });
        mesh.Tube(Wood, new(x - 0.34f, ground + 0.3f, -0.12f), new(x - 0.28f, ground + 1.75f, -0.03f), 0.016f, 0.016f, 5);
        mesh.Tube(Paint.Plain("C9A24A"), new(x - 0.35f, ground + 0.02f, -0.15f), new(x - 0.34f, ground + 0.42f, -0.12f), 0.13f, 0.035f, 7);
        // The basin hangs with its hollow side to the street.
        Vector3 basin = new(x + 0.12f, ground + 1.5f, 0f);
        mesh.Tube(plastic, basin - Vector3.UnitZ * 0.01f, basin - Vector3.UnitZ * 0.12f, 0.19f, 0.25f, 12);
        mesh.Tube(plastic.Shaded(0.7f), basin - Vector3.UnitZ * 0.02f, basin - Vector3.UnitZ * 0.12f, 0.18f, 0.24f, 12, false, true);
        mesh.Disc(plastic.Shaded(0.55f), basin - Vector3.UnitZ * 0.02f, -Vector3.UnitZ, 0.185f, 12);
        // This flat ring runs from radius 0.275 to 0.235 and so covers the slit between the outer
        // wall, 0.25 wide there, and the inner one, 0.24.
        mesh.Tube(plastic.Shaded(1.25f), basin - Vector3.UnitZ * 0.12f, basin - Vector3.UnitZ * 0.122f, 0.275f, 0.235f, 12);
        mesh.Tube(plastic.Shaded(0.92f), new(x + 0.16f, ground, -0.2f), new(x + 0.16f, ground + 0.3f, -0.2f), 0.13f, 0.17f, 9);
        // At 0.24 of its 0.3 m the tube has widened to 0.13 + 0.04 * 0.8 = 0.162, so a disc of
        // 0.16 just fits inside, 6 cm below the rim.
        mesh.Disc(Paint.Plain("5F8FA6"), new(x + 0.16f, ground + 0.24f, -0.2f), Vector3.UnitY, 0.16f, 9);
    }

    /// <summary>A length of cloth that dries in the shade, dyed in the colours of the old market.</summary>
    private static void Batik(MeshBuilder mesh, float x, float y, Random random)
    {
        ReadOnlySpan<string> grounds = ["7A3F2A", "35547F", "8E2F3F", "5A3A6A"];
        const float Half = 0.42f, Drop = 1.7f, Out = -0.1f;
        Paint ground = Paint.Plain(grounds[random.Next(grounds.Length)]), gold = Paint.Plain("E3B35A"), cream = Paint.Plain("F0DCB4");
        mesh.Tube(Wood, new(x - Half - 0.1f, y, Out), new(x + Half + 0.1f, y, Out), 0.02f, 0.02f, 5);
        // Field counts from and to downwards from the rod, and before towards the street. Bands
        // lie 4 mm and diamonds 6 mm in front of the cloth, as surfaces in one plane would
        // flicker.
        Field(ground, -Half, Half, 0f, Drop, 0f);
        Field(gold, -Half, Half, Drop - 0.24f, Drop - 0.08f, 0.004f);
        Field(gold, -Half, Half, 0.1f, 0.16f, 0.004f);
        for (int row = 0; row < 5; row++)
        {
            for (int i = 0; i < 3; i++)
            {
                // Rows shift left and right in turn: (0 - 0.5) * 0.5 * 0.26 = -0.065 for even
                // ones. The farthest corner lies 0.26 + 0.065 + 0.075 = 0.4 from the middle, still
                // within Half.
                float cx = x + (i - 1 + (row % 2 - 0.5f) * 0.5f) * 0.26f, cy = y - 0.32f - row * 0.235f;
                Vector3 a = new(cx, cy - 0.09f, Out - 0.006f), b = new(cx + 0.075f, cy, Out - 0.006f), c = new(cx, cy + 0.09f, Out - 0.006f), d = new(cx - 0.075f, cy, Out - 0.006f);
                mesh.Quad((row + i) % 2 == 0 ? cream : gold, a, b, c, d, 9f);
            }
        }

        void Field(Paint paint, float left, float right, float from, float to, float before) =>
            mesh.Quad(paint, new(x + left, y - to, Out - before), new(x + right, y - to, Out - before), new(x + right, y - from, Out - before), new(x + left, y - from, Out - before), 9f);
    }

    /// <summary>It has shown the way to a place upstairs since before anybody can remember which.</summary>
    private static void Arrow(MeshBuilder mesh, float x, float y, Random random)
    {
        Color color = Color.Parse(random.Next(3) switch { 0 => "FF6FB0", 1 => "4FE0F0", _ => "F6D35A" });
        var tube = Paint.Plain(color, 1f);
        float way = random.Next(2) == 0 ? -1f : 1f;
        mesh.Box(Paint.Plain("2A2050"), new(x - 0.52f, y - 0.3f, -0.07f), new(x + 0.52f, y + 0.3f, 0f), Sides.OnWall, 0.02f);
        // Each tube joins a point to the one before it, so the line returns to the tip at 0.36
        // before it draws the second barb. way mirrors x alone: at -1 the tip lies at x - 0.36.
        ReadOnlySpan<Vector2> line = [new(-0.38f, 0f), new(0.36f, 0f), new(0.14f, 0.18f), new(0.36f, 0f), new(0.14f, -0.18f)];
        for (int i = 1; i < line.Length; i++)
        {
            mesh.Tube(tube, new(x + line[i - 1].X * way, y + line[i - 1].Y, -0.1f), new(x + line[i].X * way, y + line[i].Y, -0.1f), 0.022f, 0.022f, 5);
        }
    }

    /// <summary>Buoys on a rope, waiting for a boat.</summary>
    private static void Buoys(MeshBuilder mesh, float x, float y, Random random)
    {
        ReadOnlySpan<string> colors = ["E8492A", "F4ECDC", "F0B429", "2F7FA6"];
        mesh.Wire(new(x - 0.6f, y + 0.25f, -0.05f), new(x + 0.6f, y + 0.25f, -0.05f), 0.12f, 0.02f);
        for (int i = -1; i < 2; i++)
        {
            // The middle buoy hangs 0.1 m lower than the others. With a radius of 0.14 at a
            // distance of 0.16, they stay 2 cm clear of the wall.
            Vector3 at = new(x + i * 0.36f, y - (i == 0 ? 0.12f : 0.02f), -0.16f);
            mesh.Ball(Paint.Plain(colors[random.Next(colors.Length)]), at, new Vector3(0.14f, 0.18f, 0.14f), 8);
            mesh.Tube(Iron, at + new Vector3(0f, 0.17f, 0f), at + new Vector3(0f, 0.28f, 0.05f), 0.015f, 0.015f, 4);
        }
    }
}
