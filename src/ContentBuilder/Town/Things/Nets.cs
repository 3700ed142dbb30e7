/*
 * Piles up two flattened balls as nets, sets seven orange floats around the larger one, and puts a
 * single basket beside them. Nothing is drawn when the mesh is Far.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A heap of fishing nets with floats and two baskets.</summary>
public static class Nets
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Ball(Paint.Plain("4F8A8A"), new(-0.25f, 0.02f, 0f), new Vector3(0.55f, 0.34f, 0.5f), 10, 0f);
        mesh.Ball(Paint.Plain("3F7478"), new(0.15f, 0.02f, 0.2f), new Vector3(0.4f, 0.26f, 0.36f), 9, 0f);
        for (int i = 0; i < 7; i++)
        {
            float turn = i * 0.9f;
            mesh.Ball(Paint.Plain("E07B32"), new(-0.25f + MathF.Sin(turn) * 0.42f, 0.2f, MathF.Cos(turn) * 0.4f), new Vector3(0.06f), 6);
        }

        mesh.Tube(Paint.Planks(Engine.Color.Parse("C9A26A")), new(0.6f, 0f, -0.2f), new(0.6f, 0.35f, -0.2f), 0.2f, 0.27f, 9);
        // The basket's filling lies 0.07 below its rim, where the wall has a radius of 0.256, so a
        // disc of 0.24 does not stick out.
        mesh.Disc(Paint.Plain("5A4630"), new(0.6f, 0.28f, -0.2f), Vector3.UnitY, 0.24f, 9);
    }
}
