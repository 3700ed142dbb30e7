/*
 * Builds a platform on nine posts, with a thatched hut and a lamp on a pole. It stays in sight
 * when the mesh is Far: Cover then hands out Distant paint, and only the braces and rails are left
 * out. Heights are counted from Deck, so the beams, rails, hut and lamp move with it.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A bamboo platform out in the water, from which fishermen lower a net at night, below a lamp.</summary>
public static class LiftNet
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        const float Half = 3.4f, Deck = 2.1f;
        Paint Cover(string color) => mesh.Far ? new Paint(Paint.Distant, Color.Parse(color)) : Paint.Plain(color);
        Paint bamboo = Cover("C9A25A"), old = Cover("8F6E42"), thatch = Cover("A8854E");
        for (int x = -1; x < 2; x++)
        {
            for (int z = -1; z < 2; z++)
            {
                // Feet stand 8 percent farther out than heads, at 3.672 against 3.4, so the outer
                // posts splay while the one in the middle is upright. They start at -1 to reach
                // below the water.
                mesh.Tube(old, new(x * Half * 1.08f, -1f, z * Half * 1.08f), new(x * Half, Deck + 0.9f, z * Half), 0.08f, 0.06f, 5);
            }
        }

        foreach (float at in (ReadOnlySpan<float>)[-Half, 0f, Half])
        {
            mesh.Tube(bamboo, new(-Half - 0.6f, Deck, at), new(Half + 0.6f, Deck, at), 0.07f, 0.07f, 5);
            // These beams lie 0.1 higher than those they cross, so that they rest on them rather
            // than run through them.
            mesh.Tube(bamboo, new(at, Deck + 0.1f, -Half - 0.6f), new(at, Deck + 0.1f, Half + 0.6f), 0.07f, 0.07f, 5);
        }

        if (!mesh.Far)
        {
            for (int side = -1; side < 2; side += 2)
            {
                mesh.Tube(old, new(side * Half, 0f, -Half), new(side * Half, Deck, Half), 0.045f, 0.045f, 4);
                mesh.Tube(old, new(-Half, 0f, side * Half), new(Half, Deck, side * Half), 0.045f, 0.045f, 4);
                // Only the two sides along X get a rail, 0.05 below the heads of the posts.
                mesh.Tube(bamboo, new(-Half, Deck + 0.85f, side * Half), new(Half, Deck + 0.85f, side * Half), 0.04f, 0.04f, 4);
            }
        }

        // Whoever waits for fish has a roof.
        Vector3 hut = new(-1.6f, Deck + 0.15f, 1.4f);
        mesh.Box(thatch, hut + new Vector3(-1f, 0f, -0.9f), hut + new Vector3(1f, 1.3f, 0.9f), Sides.Around);
        Vector3 ridge = hut + new Vector3(0f, 2.1f, 0f);
        // The eaves hang lower than the walls end, 1.2 against 1.3, but also 0.3 farther out. Over
        // the wall the roof is already at 1.2 + 0.9 * 0.3 / 1.2 = 1.425, so the thatch does not
        // poke through.
        mesh.Cloth(old, hut + new Vector3(-1.3f, 1.2f, -1.2f), hut + new Vector3(1.3f, 1.2f, -1.2f), ridge + new Vector3(1.3f, 0f, 0f), ridge - new Vector3(1.3f, 0f, 0f));
        mesh.Cloth(old, hut + new Vector3(1.3f, 1.2f, 1.2f), hut + new Vector3(-1.3f, 1.2f, 1.2f), ridge - new Vector3(1.3f, 0f, 0f), ridge + new Vector3(1.3f, 0f, 0f));
        mesh.Tube(bamboo, new(1.5f, Deck, -1.2f), new(1.5f, Deck + 3.2f, -1.2f), 0.06f, 0.05f, 5);
        mesh.Ball(mesh.Far ? new Paint(Paint.Distant, Color.Parse("FFE2A0"), 0f, 1f) : Paint.Plain(Color.Parse("FFE2A0"), 1f), new(1.5f, Deck + 3.35f, -1.2f), new Vector3(0.2f, 0.24f, 0.2f), 6);
    }
}
