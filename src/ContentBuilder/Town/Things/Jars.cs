/*
 * Sets out three clay jars at fixed places, unless the mesh is Far; only the shade of clay is
 * random. Heights and radii are all multiplied by the jar's own size, so a small jar stands on the
 * ground like a big one.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Clay jars from the market.</summary>
public static class Jars
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        if (mesh.Far)
        {
            return;
        }

        foreach ((float x, float z, float s) in (ReadOnlySpan<(float, float, float)>)[(-0.28f, 0.05f, 1f), (0.26f, 0.1f, 0.85f), (0.02f, -0.24f, 0.7f)])
        {
            Paint clay = Paint.Plain(Color.Lerp(Color.Parse("B5673F"), Color.Parse("8A5A3E"), random.NextSingle()));
            Vector3 at = new(x, 0f, z);
            mesh.Ball(clay, at + new Vector3(0f, 0.26f * s, 0f), new Vector3(0.25f, 0.27f, 0.25f) * s, 10);
            mesh.Tube(clay.Shaded(1.08f), at + new Vector3(0f, 0.48f * s, 0f), at + new Vector3(0f, 0.6f * s, 0f), 0.1f * s, 0.14f * s, 9);
            // The dark opening lies just below the rim. At size 1 the neck has a radius of 0.135
            // at that height, so 0.13 stays inside it.
            mesh.Disc(Paint.Plain("3A2A20"), at + new Vector3(0f, 0.585f * s, 0f), Vector3.UnitY, 0.13f * s, 9);
        }
    }
}
