/*
 * Builds a planter with a sheet of soil and four clumps of green in a row, with flowers on them at
 * the near level and nothing at all at the far one.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class FlowerBed
{
    private static readonly string[] Colors = ["E04A5A", "F3B63A", "E58AB8", "F6F0E2", "8A5AC0"];

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Box(Paint.Plain("B7A58C"), new(-1.2f, 0f, -0.6f), new(1.2f, 0.32f, 0.6f), Sides.Standing, 0.03f);
        // Lies 0.01 above the box's top so that the two surfaces don't coincide.
        mesh.Quad(Paint.Plain("4A3A2C"), new(-1.08f, 0.33f, -0.48f), new(1.08f, 0.33f, -0.48f), new(1.08f, 0.33f, 0.48f), new(-1.08f, 0.33f, 0.48f));
        for (int i = 0; i < 4; i++)
        {
            // Centres are 0.53 apart and clumps 0.68 wide, so they grow into one another.
            Vector3 at = new(-0.8f + i * 0.53f, 0.42f, 0f);
            Foliage.Clump(mesh, at, new Vector3(0.34f, 0.24f, 0.42f), at - Vector3.UnitY * 0.3f, mesh.Near ? 45 : 10, mesh.Near ? 0.2f : 0.4f, Color.Parse("5F9A48"), random);
            if (mesh.Near)
            {
                // Raised and slightly larger than the clump, which keeps the flowers outside the
                // leaves.
                Foliage.Bloom(mesh, at + Vector3.UnitY * 0.06f, new Vector3(0.36f, 0.26f, 0.42f), 14, 0.13f, Color.Parse(Colors[random.Next(Colors.Length)]), random);
            }
        }
    }
}
