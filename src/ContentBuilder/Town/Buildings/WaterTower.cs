/*
 * Builds a tank with a conical roof on four legs that lean inwards, braced against each other,
 * with a pipe down the middle. Heights are shares of the building's: at 10 m the tank begins at
 * 5.8, its roof at 8.6. A far mesh leaves out the braces.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A riveted tank on steel legs beside the rails.</summary>
public static class WaterTower
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float half = building.Size.X / 2f, high = building.Height, tank = high * 0.58f;
        Paint rust = Building.Skin(mesh, Paint.Planks(Color.Parse("9A5238"))), steel = Building.Skin(mesh, Paint.Plain("5A4A44"));
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-1f, -1f), (1f, -1f), (1f, 1f), (-1f, 1f)])
        {
            // At the top a leg is 0.75 of the half width from both axes, about 1.06 from the
            // middle and so just at the tank's rim.
            mesh.Tube(steel, new(x * half, -0.2f, z * half), new(x * half * 0.75f, tank, z * half * 0.75f), 0.14f, 0.12f, 5);
            mesh.Solid(new(x * half - 0.2f, 0f, z * half - 0.2f), new(x * half + 0.2f, 4f, z * half + 0.2f));
            if (!mesh.Far)
            {
                // Swapping the coordinates and negating z gives the next corner: (-1, -1) leads to
                // (1, -1). So each leg braces only towards one neighbour, and the four together
                // close the ring.
                mesh.Tube(steel, new(x * half, 0.4f, z * half), new(z * half * -0.86f, tank * 0.5f, x * half * 0.86f), 0.05f, 0.05f, 4);
                mesh.Tube(steel, new(x * half * 0.87f, tank * 0.5f, z * half * 0.87f), new(z * half * -0.87f, tank * 0.5f, x * half * 0.87f), 0.07f, 0.07f, 4);
            }
        }

        mesh.Tube(rust, new(0f, tank, 0f), new(0f, high * 0.86f, 0f), half * 1.05f, half * 1.05f, 14);
        // The tube is given no bottom of its own here; this disc faces down to close it.
        mesh.Disc(steel, new(0f, tank, 0f), -Vector3.UnitY, half * 1.05f, 14);
        mesh.Tube(Building.Skin(mesh, Paint.Planks(Color.Parse("6A6A6A"))), new(0f, high * 0.86f, 0f), new(0f, high, 0f), half * 1.2f, 0.1f, 14);
        mesh.Tube(steel, new(0f, 0f, 0f), new(0f, tank, 0f), 0.16f, 0.16f, 6);
    }
}
