using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>An old iron lantern, as they stand along the canal and on the piers.</summary>
public static class Lantern
{
    /// <summary>Paler, and at night it would be nothing but white.</summary>
    public static readonly Color Glass = new(1f, 0.8f, 0.46f);

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        mesh.Light(LampKind.Lantern, new(0f, 3.25f, 0f));
        if (mesh.Far)
        {
            return;
        }

        Paint iron = Paint.Plain("2F4A4A");
        mesh.Tube(iron, new(0f, 0f, 0f), new(0f, 0.35f, 0f), 0.13f, 0.08f, 7);
        mesh.Tube(iron, new(0f, 0.35f, 0f), new(0f, 2.95f, 0f), 0.06f, 0.045f, 6);
        mesh.Box(iron, new(-0.2f, 2.95f, -0.2f), new(0.2f, 3.02f, 0.2f), Sides.All, 0.02f);
        mesh.Box(Paint.Plain(Glass, 1f), new(-0.13f, 3.02f, -0.13f), new(0.13f, 3.4f, 0.13f), Sides.Around);
        if (mesh.Near)
        {
            mesh.Box(iron, new(-0.015f, 3.02f, -0.145f), new(0.015f, 3.4f, 0.145f), Sides.Around);
            mesh.Box(iron, new(-0.145f, 3.2f, -0.145f), new(0.145f, 3.22f, 0.145f), Sides.Around);
        }

        mesh.Tube(iron, new(0f, 3.4f, 0f), new(0f, 3.62f, 0f), 0.26f, 0.03f, 4, true);
    }
}
