/*
 * Draws a round bin in one of three colours, as a widening body, a lighter rim and a dark disc,
 * and nothing at all when far.
 */
namespace Corvane.ContentBuilder.Town.Things;

public static class Bin
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        string color = random.Next(3) switch { 0 => "2F8A5A", 1 => "E0A030", _ => "3A6FA0" };
        mesh.Tube(Paint.Plain(color), new(0f, 0.05f, 0f), new(0f, 0.78f, 0f), 0.2f, 0.25f, 10);
        mesh.Tube(Paint.Plain(color).Shaded(1.1f), new(0f, 0.72f, 0f), new(0f, 0.8f, 0f), 0.27f, 0.27f, 10);
        // Lies 0.06 below the rim's top, so the bin looks open.
        mesh.Disc(Paint.Plain("2A2A2E"), new(0f, 0.74f, 0f), System.Numerics.Vector3.UnitY, 0.24f, 10);
    }
}
