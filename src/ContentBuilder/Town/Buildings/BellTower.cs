/*
 * Stacks a square tower from its height alone: brick base, narrower middle, platform, four posts
 * with a drum between them, and a hipped roof. Skin swaps the materials for a far mesh, but the
 * shapes stay the same at every distance.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The market's drum tower: four posts, a hanging slit drum, a small steep roof.</summary>
public static class BellTower
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // With a height of 10 the platform lies at 5.5 and the eave at 7.8, which leaves 2.2 for
        // the roof. The depth is taken from Size.X as well.
        float half = building.Size.X / 2f, high = building.Height, floor = high * 0.55f, eave = high * 0.78f;
        Paint brick = Building.Skin(mesh, Paint.Plaster("B8623A")), wood = Building.Skin(mesh, Paint.Plain("7A4A2E"));
        mesh.Box(brick, new(-half, -0.4f, -half), new(half, floor * 0.5f, half), Sides.Standing, 0.04f);
        mesh.Box(Building.Skin(mesh, Paint.Plaster("E8D3A4")), new(-half * 0.8f, floor * 0.5f, -half * 0.8f), new(half * 0.8f, floor, half * 0.8f), Sides.Around);
        mesh.Box(wood, new(-half, floor, -half), new(half, floor + 0.2f, half), Sides.All, 0.03f);
        foreach ((float x, float z) in (ReadOnlySpan<(float, float)>)[(-1f, -1f), (1f, -1f), (-1f, 1f), (1f, 1f)])
        {
            mesh.Box(wood, new(x * half * 0.8f - 0.1f, floor, z * half * 0.8f - 0.1f), new(x * half * 0.8f + 0.1f, eave, z * half * 0.8f + 0.1f), Sides.Around);
        }

        // Kept 0.5 off the platform and 0.3 under the eave, so the drum hangs free between the
        // posts.
        mesh.Tube(Building.Skin(mesh, Paint.Plain("5A3A24")), new(0f, floor + 0.5f, 0f), new(0f, eave - 0.3f, 0f), 0.32f, 0.32f, 9, true);
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("8A4A32"))), -half, half, -half, half, eave, 0.6f, high - eave);
        mesh.Solid(new(-half, 0f, -half), new(half, high, half));
    }
}
