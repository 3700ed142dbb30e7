/*
 * Builds a drinks fridge whose front faces negative z: a box for the body, then flat pictures laid
 * a few thousandths off its faces so that they don't coincide with it. The front carries a lit
 * sign and four shelves of goods, the sides a painted drink, the back a dark panel. Cooling bars
 * and a door handle come at the near level, and nothing is drawn at the far one.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A cold cupboard full of tea and lemonade; at night it is the brightest thing on the pavement.</summary>
public static class Fridge
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        Color color = Color.Parse(random.Next(3) switch { 0 => "C8323C", 1 => "2F6FC0", _ => "2F8F5E" });
        Paint body = Paint.Plain(color);
        mesh.Box(body, new(-0.36f, 0.08f, -0.3f), new(0.36f, 1.86f, 0.3f), Sides.All, 0.025f);
        mesh.Quad(Paint.Plain(color * 1.25f, 0.8f), new(-0.33f, 1.6f, -0.306f), new(0.33f, 1.6f, -0.306f), new(0.33f, 1.83f, -0.306f), new(-0.33f, 1.83f, -0.306f), 9f);
        int goods = random.Next(Sheet.PacketStrips);
        for (int i = 0; i < 4; i++)
        {
            // Shelves start at 0.20, 0.54, 0.88 and 1.22 and are 0.31 high, so the last ends at
            // 1.53, below the sign. Each shows a quarter of its strip, starting at 0, 0.25 or 0.5.
            float low = 0.2f + i * 0.34f, from = 0.25f * random.Next(3);
            mesh.Picture(new Paint(Paint.Surface, new Color(0.78f, 0.82f, 0.84f), 0f, 0.9f), Sheet.Packets(goods + i), new(-0.31f, low, -0.306f), new(0.31f, low, -0.306f), new(0.31f, low + 0.31f, -0.306f), new(-0.31f, low + 0.31f, -0.306f), 9f, from, from + 0.25f);
        }

        // A drink painted large on both sides, and behind it what keeps it cold.
        Paint cream = Paint.Plain("F4ECD8"), drink = Paint.Plain(random.Next(2) == 0 ? "E88A2C" : "7A3A22"), dark = Paint.Plain("34363C");
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            Side(cream, 0.5f, 1.5f, 0.24f, 0.24f, 0.364f);
            Side(drink, 0.62f, 1.16f, 0.13f, 0.17f, 0.368f);
            Side(dark, 1.16f, 1.42f, 0.015f, 0.015f, 0.368f);

            void Side(Paint paint, float low, float high, float below, float above, float x)
            {
                // The side flips x and z together, which is a half turn and no mirror image, so
                // one order of corners faces outward on both sides. The widths below and above let
                // the glass flare.
                Vector3 a = new(side * x, low, side * below), b = new(side * x, low, -side * below), c = new(side * x, high, -side * above), d = new(side * x, high, side * above);
                mesh.Quad(paint, b, a, d, c, 9f);
            }
        }

        // Corners run from positive to negative x, the reverse of the front, to face backward.
        mesh.Quad(dark, new(0.28f, 0.14f, 0.304f), new(-0.28f, 0.14f, 0.304f), new(-0.28f, 0.5f, 0.304f), new(0.28f, 0.5f, 0.304f), 9f);
        for (int i = 0; mesh.Near && i < 9; i++)
        {
            float y = 0.62f + i * 0.13f;
            mesh.Box(dark, new(-0.27f, y, 0.3f), new(0.27f, y + 0.025f, 0.325f), Sides.Back | Sides.Top);
        }

        if (mesh.Near)
        {
            mesh.Box(Paint.Plain("D8DCDC"), new(0.27f, 0.7f, -0.345f), new(0.3f, 1.3f, -0.31f), Sides.Around);
        }
    }
}
