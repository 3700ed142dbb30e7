/*
 * Builds a tapering brick chimney on a square base, with a pale band, a wider collar and a dark
 * mouth. Size.X gives the thickness and Height the rest. Everything but the rungs is built at any
 * distance; those are added when the mesh is near.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The old factory's chimney, the highest thing in the west.</summary>
public static class Chimney
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height;
        Paint brick = Building.Skin(mesh, Paint.Plaster("B0603E")), band = Building.Skin(mesh, Paint.Plain("E4D2B4"));
        mesh.Box(brick, new(-half, -0.4f, -half), new(half, 3.2f, half), Sides.Standing, 0.05f);
        mesh.Tube(brick, new(0f, 3.2f, 0f), new(0f, high - 1f, 0f), half * 0.72f, half * 0.44f, 12);
        // Wider than the shaft at this height, so the band stands out from the brick instead of
        // sinking into it.
        mesh.Tube(band, new(0f, high * 0.8f, 0f), new(0f, high * 0.86f, 0f), half * 0.54f, half * 0.53f, 12);
        mesh.Tube(brick, new(0f, high - 1f, 0f), new(0f, high, 0f), half * 0.54f, half * 0.58f, 12);
        // Set 0.05 below the rim, to close the tube with a dark hole.
        mesh.Disc(Building.Skin(mesh, Paint.Plain("1E1A1A")), new(0f, high - 0.05f, 0f), Vector3.UnitY, half * 0.56f, 12);
        mesh.Solid(new(-half, 0f, -half), new(half, high, half));
        if (mesh.Near)
        {
            for (float y = 1f; y < high - 2f; y += 0.6f)
            {
                // Follows the shaft's taper: half = 2, height 30 and y = 15 give 1.2. Below 3.2
                // the square base reaches further out, so the rungs start from its face there.
                float r = half * (0.74f - 0.28f * y / high);
                mesh.Box(Paint.Plain("4A4448"), new(-0.2f, y, -MathF.Max(r, y < 3.2f ? half : r) - 0.1f), new(0.2f, y + 0.04f, -r * 0.9f), Sides.All);
            }
        }
    }
}
