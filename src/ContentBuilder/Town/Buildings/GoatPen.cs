/*
 * Builds a low shed along the back of the plot, a fence round the rest and two goats inside.
 * Nothing at all is added in a Far pass, not even the Solid. Goat is a helper that assembles one
 * animal from balls and tubes around a point on the ground.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A shed with a fence, and two goats who own the football field.</summary>
public static class GoatPen
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f;
        if (mesh.Far)
        {
            return;
        }

        Paint wood = Paint.Planks(Color.Parse("9A7448"));
        mesh.Box(wood, new(-x, 0f, z - 1f), new(x, 1.5f, z), Sides.Around);
        mesh.Quad(Paint.Planks(Color.Parse("B5673F")), new(-x - 0.2f, 1.5f, z - 1.4f), new(x + 0.2f, 1.5f, z - 1.4f), new(x + 0.2f, 2f, z + 0.2f), new(-x - 0.2f, 2f, z + 0.2f));
        // The 0.01 allowance keeps rounding in the repeated addition from losing the last picket.
        // A width of 6 gives nine pickets; a width that is not a multiple of 0.75 ends short of
        // the corner.
        for (float px = -x; px <= x + 0.01f; px += 0.75f)
        {
            mesh.Box(wood, new(px - 0.04f, 0f, -z), new(px + 0.04f, 1f, -z + 0.08f), Sides.Standing);
        }

        foreach (float y in (ReadOnlySpan<float>)[0.35f, 0.75f])
        {
            mesh.Box(wood, new(-x, y, -z - 0.03f), new(x, y + 0.1f, -z), Sides.All);
            // The side rails stop at z - 1, where the shed begins and closes the pen.
            mesh.Box(wood, new(-x - 0.03f, y, -z), new(-x, y + 0.1f, z - 1f), Sides.All);
            mesh.Box(wood, new(x, y, -z), new(x + 0.03f, y + 0.1f, z - 1f), Sides.All);
        }

        Goat(mesh, new(-0.7f, 0f, -0.2f), Color.Parse("E8E0D0"));
        Goat(mesh, new(0.8f, 0f, 0.1f), Color.Parse("7A5A42"));
        // One block covers the whole plot up to 1.2, so the goats have no Solid of their own.
        mesh.Solid(new(-x, 0f, -z), new(x, 1.2f, z));
    }

    /// <summary>
    /// The goat looks along positive x, and at is the ground between its feet. The legs end at
    /// 0.42, above the belly at 0.33, so that they sink into the body and leave no gap.
    /// </summary>
    private static void Goat(MeshBuilder mesh, Vector3 at, Color color)
    {
        Paint coat = Paint.Plain(color), dark = Paint.Plain(color * 0.6f);
        mesh.Ball(coat, at + new Vector3(0f, 0.52f, 0f), new Vector3(0.36f, 0.19f, 0.17f), 9);
        mesh.Ball(coat, at + new Vector3(0.42f, 0.76f, 0f), new Vector3(0.16f, 0.1f, 0.08f), 7);
        mesh.Tube(coat, at + new Vector3(0.26f, 0.56f, 0f), at + new Vector3(0.36f, 0.76f, 0f), 0.09f, 0.07f, 6);
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-0.22f, -0.09f), (0.22f, -0.09f), (-0.22f, 0.09f), (0.22f, 0.09f)])
        {
            mesh.Tube(dark, at + new Vector3(x, 0f, z), at + new Vector3(x, 0.42f, z), 0.03f, 0.045f, 5);
        }

        mesh.Tube(dark, at + new Vector3(0.36f, 0.84f, 0.04f), at + new Vector3(0.24f, 1f, 0.07f), 0.025f, 0.008f, 4);
        mesh.Tube(dark, at + new Vector3(0.36f, 0.84f, -0.04f), at + new Vector3(0.24f, 1f, -0.07f), 0.025f, 0.008f, 4);
    }
}
