/*
 * Sets two to four gas bottles in a row, at the near level alone, each made of a foot ring, a
 * round body and a collar.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>The small green gas bottles that every kitchen here runs on.</summary>
public static class GasBottles
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (!mesh.Near)
        {
            return;
        }

        int count = 2 + random.Next(3);
        Paint green = Paint.Gloss(Color.Parse("7FBF4A")), dark = Paint.Plain("5F8F3A");
        for (int i = 0; i < count; i++)
        {
            // Bottles are 0.28 wide and 0.3 apart, so they never touch. Odd ones stand 0.04
            // further back to break the line.
            Vector3 at = new(-0.3f + i * 0.3f, 0f, 0.04f * (i % 2));
            mesh.Tube(dark, at, at + new Vector3(0f, 0.04f, 0f), 0.1f, 0.12f, 8);
            mesh.Ball(green, at + new Vector3(0f, 0.2f, 0f), new Vector3(0.14f, 0.17f, 0.14f), 8);
            mesh.Tube(dark, at + new Vector3(0f, 0.34f, 0f), at + new Vector3(0f, 0.44f, 0f), 0.09f, 0.09f, 7);
        }
    }
}
