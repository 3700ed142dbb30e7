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
        foreach (float from in (ReadOnlySpan<float>)[-Half + 1.15f, Half - 1.55f])
        {
            Door(mesh, from, from + 0.85f);
        }
    }

    /// <summary>Two leaves folded outwards, steps, and a lit gangway behind them.</summary>
    private static void Door(MeshBuilder mesh, float from, float to)
    {
        const float X = Wide + 0.02f, Low = 0.34f, High = 2.2f;
        Paint inside = Paint.Plain("5A5048", 0.25f), step = Paint.Plain("9AA0A4"), leaf = Paint.Gloss(Color.Parse("2F6FA6"));
        mesh.Quad(inside, new(X, Low, from), new(X, Low, to), new(X - 0.1f, High, to), new(X - 0.1f, High, from), 9f);
        for (int i = 0; i < 3; i++)
        {
            mesh.Quad(step, new(X + 0.006f, Low + 0.26f * i, from + 0.06f), new(X + 0.006f, Low + 0.26f * i, to - 0.06f), new(X + 0.006f, Low + 0.26f * i + 0.07f, to - 0.06f), new(X + 0.006f, Low + 0.26f * i + 0.07f, from + 0.06f), 9f);
        }

        foreach (float z in (ReadOnlySpan<float>)[from, to])
        {
            mesh.Box(leaf, new(X, Low, z - 0.02f), new(X + 0.3f, High, z + 0.02f), Sides.All);
        }
    }
}
