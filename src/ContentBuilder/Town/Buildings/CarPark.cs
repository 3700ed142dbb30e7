using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Gedung Parkir: three open floors of concrete.</summary>
public static class CarPark
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f;
        const int Floors = 3;
        float storey = building.Height / Floors;
        Paint concrete = Building.Skin(mesh, Paint.Plaster("C4BFB4")), dark = Building.Skin(mesh, Paint.Plain("4A4A52")), yellow = Building.Skin(mesh, Paint.Plain("F0B93A"));
        mesh.Box(dark, new(-x + 0.5f, -0.4f, -z + 0.5f), new(x - 0.5f, building.Height - 0.3f, z - 0.5f), Sides.Around);
        for (int i = 0; i <= Floors; i++)
        {
            float y = i * storey;
            mesh.Box(concrete, new(-x, y - 0.3f, -z), new(x, y + (i > 0 ? 0.95f : 0.1f), z), Sides.All, 0.04f);
            if (!mesh.Far && i > 0)
            {
                mesh.Box(yellow, new(-x - 0.03f, y + 0.3f, -z - 0.03f), new(x + 0.03f, y + 0.5f, z + 0.03f), Sides.Around);
            }
        }

        mesh.Solid(new(-x, -0.4f, -z), new(x, building.Height, z));
        if (mesh.Far)
        {
            return;
        }

        Building.Around(mesh, x * 2f, z * 2f, length =>
        {
            for (int i = 0; i <= 5; i++)
            {
                float at = Math.Clamp(i * length / 5f, 0.25f, length - 0.25f);
                mesh.Box(concrete, new(at - 0.25f, 0f, 0f), new(at + 0.25f, building.Height, 0.4f), Sides.Around);
            }
        });
        mesh.Quad(Paint.Plain("26262C"), new(-4f, 0.1f, -z - 0.02f), new(4f, 0.1f, -z - 0.02f), new(4f, 2.6f, -z - 0.02f), new(-4f, 2.6f, -z - 0.02f));
        Building.Name(mesh, building, Color.Parse("35547F"), 5f, 3.2f, -z, 0.1f);
        mesh.Light(LampKind.Shop, new(0f, 2.6f, -z - 0.8f));
    }
}
