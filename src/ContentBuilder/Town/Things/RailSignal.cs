/*
 * Builds a rail signal as a post with a box of two lamps and a pale sleeve, and nothing for a far
 * mesh.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

public static class RailSignal
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        mesh.Tube(Paint.Plain("4A4A50"), Vector3.Zero, new(0f, 4.2f, 0f), 0.09f, 0.07f, 7);
        mesh.Box(Paint.Plain("26262A"), new(-0.22f, 3.5f, -0.2f), new(0.22f, 4.5f, -0.08f), Sides.All, 0.03f);
        // Both discs stand 0.01 before the box's face at z = -0.2, so they don't share its plane.
        mesh.Disc(Paint.Plain("C8323C", 1f), new(0f, 4.22f, -0.21f), -Vector3.UnitZ, 0.12f, 10);
        mesh.Disc(Paint.Plain("2F5F3F"), new(0f, 3.8f, -0.21f), -Vector3.UnitZ, 0.12f, 10);
        mesh.Box(Paint.Plain("F4F0E6"), new(-0.1f, 0.6f, -0.1f), new(0.1f, 1.4f, 0.1f), Sides.Around);
    }
}
