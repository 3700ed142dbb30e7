using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>The bus to the other schools, at its stop with both doors open.</summary>
public static class Bus
{
    private const float Half = 3.7f, Wide = 1.14f, Roof = 2.75f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        Color blue = Color.Parse("2F6FA6"), cream = Color.Parse("F4ECD8");
        if (mesh.Far)
        {
            mesh.Box(new Paint(Paint.Distant, cream), new(-Wide, 0.3f, -Half), new(Wide, Roof, Half), Sides.Standing);
            return;
        }

        var bus = new Vehicle(cream, Half, Wide, 1.28f, Roof, -Half + 0.04f, Half - 0.03f);
        bus.Build(mesh, 6);
        bus.Stripe(mesh, blue, 0.5f, 0.98f);
        if (!mesh.Near)
        {
            return;
        }

        bus.Stripe(mesh, Color.Parse("F0B429"), 1.04f, 1.1f);
        mesh.Box(Paint.Plain("1F2A38", 0.6f), new(-0.8f, Roof - 0.02f, -Half + 0.72f), new(0.8f, Roof + 0.22f, -Half + 0.82f), Sides.All);
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.8f), Sheet.Banner(0), new(-0.76f, Roof, -Half + 0.71f), new(0.76f, Roof, -Half + 0.71f), new(0.76f, Roof + 0.2f, -Half + 0.71f), new(-0.76f, Roof + 0.2f, -Half + 0.71f), 9f);
        Face(mesh, blue);
        foreach (float from in (ReadOnlySpan<float>)[-Half + 1.15f, Half - 1.55f])
        {
            Door(mesh, from, from + 0.85f);
        }
    }

    /// <summary>A blue chin with a grille, round lamps in dark rims, wipers.</summary>
    private static void Face(MeshBuilder mesh, Color blue)
    {
        const float Z = -Half - 0.012f;
        Paint dark = Paint.Plain("2C2C32"), steel = Paint.Plain("C9C9C4");
        mesh.Box(Paint.Gloss(blue), new(-Wide + 0.07f, 0.46f, Z), new(Wide - 0.07f, 1.0f, -Half), Sides.OnWall);
        mesh.Box(Paint.Plain("F0B429"), new(-Wide + 0.07f, 1.04f, Z), new(Wide - 0.07f, 1.1f, -Half), Sides.OnWall);
        mesh.Box(dark, new(-0.4f, 0.58f, Z - 0.02f), new(0.4f, 0.92f, Z), Sides.OnWall);
        for (int i = 0; i < 4; i++)
        {
            mesh.Box(steel, new(-0.37f, 0.615f + 0.075f * i, Z - 0.035f), new(0.37f, 0.64f + 0.075f * i, Z - 0.02f), Sides.OnWall);
        }

        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            Vector3 lamp = new(side * 0.76f, 0.75f, Z - 0.02f);
            mesh.Disc(dark, lamp, -Vector3.UnitZ, 0.19f, 14);
            mesh.Disc(Paint.Plain("FFF3D0", 0.8f), lamp - Vector3.UnitZ * 0.006f, -Vector3.UnitZ, 0.145f, 14);
            mesh.Tube(dark, new(side * 0.12f, 1.33f, -Half + 0.02f), new(side * 0.66f, 1.72f, -Half + 0.17f), 0.012f, 0.008f, 4);
        }
    }

    /// <summary>Two leaves folded outwards, steps, and a lit gangway behind them.</summary>
    private static void Door(MeshBuilder mesh, float from, float to)
    {
        const float X = Wide + 0.02f, Low = 0.34f, High = 2.2f;
        Paint inside = Paint.Plain("5A5048", 0.25f), step = Paint.Plain("9AA0A4"), leaf = Paint.Gloss(Color.Parse("2F6FA6")), pane = Paint.Gloss(Color.Parse("A9C4D2"));
        mesh.Box(inside, new(Wide - 0.2f, Low, from), new(X, High, to), Sides.All);
        for (int i = 0; i < 3; i++)
        {
            mesh.Box(step, new(X, Low + 0.26f * i, from + 0.06f), new(X + 0.01f, Low + 0.26f * i + 0.07f, to - 0.06f), Sides.All);
        }

        foreach (float z in (ReadOnlySpan<float>)[from, to])
        {
            mesh.Box(leaf, new(X, Low, z - 0.02f), new(X + 0.3f, High, z + 0.02f), Sides.All);
            mesh.Box(pane, new(X + 0.05f, Low + 0.8f, z - 0.025f), new(X + 0.25f, High - 0.1f, z + 0.025f), Sides.All);
        }
    }
}
