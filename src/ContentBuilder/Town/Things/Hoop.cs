/*
 * Draws a basketball hoop that faces -Z: a post with an arm, a white board, a red rectangle laid
 * just in front of it, and a ring. Nothing is drawn when the mesh is Far, and the strings of the
 * net come only when it is Near.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

public static class Hoop
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("35547F"), Vector3.Zero, new(0f, 3.2f, 0f), 0.08f, 0.07f, 7);
        mesh.Tube(Paint.Plain("35547F"), new(0f, 3f, 0f), new(0f, 3.3f, -0.8f), 0.05f, 0.05f, 6);
        mesh.Box(Paint.Plain("F4F0E6"), new(-0.9f, 2.9f, -0.9f), new(0.9f, 3.95f, -0.85f), Sides.All, 0.02f);
        Paint red = Paint.Plain("D03A3A");
        mesh.Box(red, new(-0.3f, 3.1f, -0.915f), new(0.3f, 3.16f, -0.9f));
        mesh.Box(red, new(-0.3f, 3.5f, -0.915f), new(0.3f, 3.56f, -0.9f));
        mesh.Box(red, new(-0.3f, 3.16f, -0.915f), new(-0.24f, 3.5f, -0.9f));
        mesh.Box(red, new(0.24f, 3.16f, -0.915f), new(0.3f, 3.5f, -0.9f));
        for (int i = 0; i < 12; i++)
        {
            // Ring(12) is a full turn and lands on Ring(0) but for rounding, so the last piece
            // closes the circle.
            Vector3 a = Ring(i), b = Ring(i + 1);
            mesh.Tube(red, a, b, 0.018f, 0.018f, 4);
            if (mesh.Near)
            {
                // The net narrows around the ring's own centre, z = -1.15: a string from z = -0.92
                // ends at -1.15 + 0.23 * 0.6 = -1.012.
                mesh.Wire(a, new(a.X * 0.6f, a.Y - 0.42f, -1.15f + (a.Z + 1.15f) * 0.6f), 0f, 0.006f);
            }
        }

        static Vector3 Ring(int i)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / 12f);
            return new Vector3(sin * 0.23f, 3.05f, -1.15f + cos * 0.23f);
        }
    }
}
