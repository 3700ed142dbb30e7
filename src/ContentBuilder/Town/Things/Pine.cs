using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>A narrow tree that leaves the view along a street free.</summary>
public static class Pine
{
    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        Color green = Color.Lerp(Color.Parse("3F7A4A"), Color.Parse("5F9048"), random.NextSingle());
        float height = 5.2f * size, radius = 0.62f * size;
        Vector3 middle = new(0f, 0.9f + height / 2f, 0f);
        if (mesh.Far)
        {
            mesh.Ball(new Paint(Paint.Distant, green), middle, new Vector3(radius, height / 2f, radius), 5);
            return;
        }

        mesh.Tube(Paint.Plain("6E5340"), new(0f, -0.1f, 0f), new(0f, 1.4f, 0f), 0.11f, 0.08f, 6);
        for (int i = 0; i < 3; i++)
        {
            float at = 1.5f + i * height * 0.27f, wide = radius * (1f - 0.2f * i);
            Foliage.Clump(mesh, new(0f, at + height * 0.14f, 0f), new Vector3(wide, height * 0.24f, wide), middle - Vector3.UnitY * height * 0.4f, mesh.Near ? 90 : 14, mesh.Near ? 0.36f : 0.8f, green * (0.94f + 0.06f * i), random);
        }
    }
}
