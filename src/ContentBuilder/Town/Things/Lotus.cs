/*
 * Scatters four round leaves on the water, up to 0.7 from the middle along X and Z, and adds a
 * pink clump of blossom when the mesh is Near. Nothing is drawn when it is Far.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

public static class Lotus
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        for (int i = 0; i < 4; i++)
        {
            // Each leaf lies 0.004 above the one before, since overlapping leaves at the same
            // height would flicker.
            Vector3 at = new((random.NextSingle() - 0.5f) * 1.4f, 0.02f + i * 0.004f, (random.NextSingle() - 0.5f) * 1.4f);
            mesh.Disc(Paint.Plain(Color.Lerp(Color.Parse("4F8A4A"), Color.Parse("7FA850"), random.NextSingle())), at, Vector3.UnitY, 0.22f + 0.12f * random.NextSingle(), 9);
        }

        if (mesh.Near)
        {
            Foliage.Clump(mesh, new(0f, 0.1f, 0f), new Vector3(0.1f, 0.08f, 0.1f), Vector3.Zero, 12, 0.16f, Color.Parse("F0A0C0"), random, false);
        }
    }
}
