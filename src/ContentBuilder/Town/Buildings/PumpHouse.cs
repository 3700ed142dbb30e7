using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The old pump house: bricks, pipes, and a door that nobody remembers opening.</summary>
public static class PumpHouse
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.68f;
        Paint brick = Paint.Plaster("A9694A"), green = Building.Skin(mesh, Paint.Plain("3F6B4E"));
        Building.Body(mesh, building, brick, Color.Parse("E2D2B4"), building.Size.X, building.Size.Y, -0.8f, high, 1, 2.8f, 1.5f, 0.8f);
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("8A4A36"))), -x, x, -z, z, high, 0.5f, building.Height - high);
        mesh.Solid(new(-x, -0.8f, -z), new(x, high, z));
        if (mesh.Far)
        {
            return;
        }

        Entrance.Portal(mesh, green, -0.8f, 0.8f, 0f, 2.3f, -z - 0.08f);
        Building.Name(mesh, building, Color.Parse("3F6B4E"), 2.6f, 2.65f, -z, 0.08f);
        Paint pipe = Paint.Gloss(Color.Parse("4F7F6A"));
        foreach (float px in (ReadOnlySpan<float>)[x * 0.6f, x * 0.82f])
        {
            mesh.Tube(pipe, new(px, 0f, -z - 0.35f), new(px, 2.6f, -z - 0.35f), 0.16f, 0.16f, 8);
            mesh.Tube(pipe, new(px, 2.6f, -z - 0.35f), new(px, 2.7f, -z + 0.1f), 0.16f, 0.16f, 8);
            mesh.Tube(Paint.Plain("C8443A"), new(px, 1.2f, -z - 0.56f), new(px, 1.2f, -z - 0.5f), 0.2f, 0.2f, 10, true);
        }

        mesh.Light(LampKind.Lantern, new(0f, 2.9f, -z - 0.9f));
    }
}
