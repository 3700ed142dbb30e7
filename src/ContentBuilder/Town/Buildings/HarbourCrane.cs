/*
 * Builds four leaning legs, a cabin on top of them and a long jib reaching towards negative z, all
 * sized from Size.X and Height. The Far pass keeps these main shapes; closer ones add the leg
 * braces, the jib lattice and a hanging load. Only the feet of the legs are given a Solid.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The yellow crane on the quay.</summary>
public static class HarbourCrane
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height, cabin = high * 0.5f;
        Paint yellow = Building.Skin(mesh, Paint.Plain("F0B02E")), dark = Building.Skin(mesh, Paint.Plain("3A3A40"));
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-1f, -1f), (1f, -1f), (1f, 1f), (-1f, 1f)])
        {
            mesh.Tube(yellow, new(x * half, 0f, z * half), new(x * half * 0.5f, cabin, z * half * 0.5f), 0.22f, 0.18f, 5);
            mesh.Solid(new(x * half - 0.35f, 0f, z * half - 0.35f), new(x * half + 0.35f, 4f, z * half + 0.35f));
            if (!mesh.Far)
            {
                // Turning (x, z) into (-z, x) gives the next corner round, so four passes close a
                // square. The legs lean in to half their spread at the cabin, so at 0.4 of that
                // height they are at 0.8 of it, where the braces meet them.
                mesh.Tube(yellow, new(x * half * 0.8f, cabin * 0.4f, z * half * 0.8f), new(z * half * -0.8f, cabin * 0.4f, x * half * 0.8f), 0.1f, 0.1f, 4);
            }
        }

        mesh.Box(yellow, new(-half * 0.7f, cabin, -half * 0.8f), new(half * 0.7f, cabin + 2.4f, half * 1.1f), Sides.All, 0.05f);
        mesh.Box(dark, new(-half * 0.72f, cabin + 1f, -half * 0.85f), new(half * 0.72f, cabin + 2f, 0f), Sides.Around);
        // A height of 20 puts the tip 14.4 out from the centre. The three tubes below start apart,
        // two at the sides and one 1.4 higher, and meet at this point.
        Vector3 foot = new(0f, cabin + 2.2f, -half * 0.5f), tip = new(0f, high, -high * 0.72f);
        mesh.Tube(yellow, foot + Vector3.UnitX * 0.5f, tip, 0.14f, 0.1f, 4);
        mesh.Tube(yellow, foot - Vector3.UnitX * 0.5f, tip, 0.14f, 0.1f, 4);
        mesh.Tube(yellow, foot + Vector3.UnitY * 1.4f, tip, 0.14f, 0.1f, 4);
        if (!mesh.Far)
        {
            for (int i = 1; i < 9; i++)
            {
                // u is half a step ahead of t, so every brace slants forward from a lower tube to
                // the upper one, and they shorten as the tubes close in on the tip.
                float t = i / 9f, u = (i + 0.5f) / 9f;
                mesh.Tube(yellow, Vector3.Lerp(foot + Vector3.UnitX * 0.5f, tip, t), Vector3.Lerp(foot + Vector3.UnitY * 1.4f, tip, u), 0.05f, 0.05f, 4);
                mesh.Tube(yellow, Vector3.Lerp(foot - Vector3.UnitX * 0.5f, tip, t), Vector3.Lerp(foot + Vector3.UnitY * 1.4f, tip, u), 0.05f, 0.05f, 4);
            }

            // A rope that is seen from the street, and four slings around the load.
            Vector3 hook = new(0f, cabin * 0.8f + 1.1f, tip.Z);
            mesh.Tube(dark, tip, hook, 0.06f, 0.06f, 4);
            foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-0.46f, -0.26f), (0.46f, -0.26f), (0.46f, 0.26f), (-0.46f, 0.26f)])
            {
                mesh.Tube(dark, hook, new(x, cabin * 0.8f, tip.Z + z), 0.035f, 0.035f, 4);
            }

            mesh.Box(Paint.Plain("D2453C"), new(-0.5f, cabin * 0.8f - 0.7f, tip.Z - 0.3f), new(0.5f, cabin * 0.8f, tip.Z + 0.3f), Sides.All, 0.04f);
        }
    }
}
