/*
 * Stacks two to four tyres, or none when the mesh is far, and lays a dark disc over the topmost as
 * its hole.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

public static class Tyres
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        int count = 2 + random.Next(3);
        for (int i = 0; i < count; i++)
        {
            float x = (random.NextSingle() - 0.5f) * 0.08f, z = (random.NextSingle() - 0.5f) * 0.08f, low = i * 0.2f;
            Paint rubber = Paint.Plain(i % 2 == 0 ? "2B2B30" : "34343A");
            // Three tubes make one tyre 0.2 high: widening from 0.29 to 0.35, straight, then
            // narrowing again.
            mesh.Tube(rubber, new(x, low, z), new(x, low + 0.06f, z), 0.29f, 0.35f, 12);
            mesh.Tube(rubber, new(x, low + 0.06f, z), new(x, low + 0.14f, z), 0.35f, 0.35f, 12);
            mesh.Tube(rubber, new(x, low + 0.14f, z), new(x, low + 0.2f, z), 0.35f, 0.29f, 12, true);
        }

        // Lifted 0.005 off the top tyre, so the two don't share a plane.
        mesh.Disc(Paint.Plain("17171A"), new(0f, count * 0.2f + 0.005f, 0f), Vector3.UnitY, 0.18f, 10);
    }
}
