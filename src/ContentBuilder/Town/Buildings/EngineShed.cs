/*
 * Builds a brick box under a rounded roof, with both gables filled by triangles, and gives it one
 * box-shaped Solid. A Far pass stops there; otherwise two half-open doorways, a mural and a
 * lantern are added to the front at negative z.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The shed where locomotives slept, and where the Strays live now.</summary>
public static class EngineShed
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, wall = building.Height * 0.7f;
        Paint brick = Building.Skin(mesh, Paint.Paving(Color.Parse("AC6B4E"))), steel = Building.Skin(mesh, Paint.Planks(Color.Parse("7A6A60")));
        mesh.Box(brick, new(-x, -0.5f, -z), new(x, wall, z), Sides.Around);
        const int Steps = 6;
        for (int i = 0; i < Steps; i++)
        {
            (float a, float b) = (MathF.PI * i / Steps, MathF.PI * (i + 1) / Steps);
            // p and q are neighbouring points on a half ellipse running from the negative x eave
            // to the positive one. With height 10 the walls end at 7, the point at 30 degrees is
            // at 8.5 and the crown reaches 10. The extra 0.3 makes the roof overhang.
            Vector3 p = new(-MathF.Cos(a) * (x + 0.3f), wall + MathF.Sin(a) * building.Height * 0.3f, 0f), q = new(-MathF.Cos(b) * (x + 0.3f), wall + MathF.Sin(b) * building.Height * 0.3f, 0f), deep = new(0f, 0f, z + 0.3f);
            mesh.Quad(steel, p + deep, p - deep, q - deep, q + deep, 3f);
            Vector3 middle = new(0f, wall, -z), middleBack = new(0f, wall, z), front = new(0f, 0f, -z), back = new(0f, 0f, z);
            mesh.Triangle(brick, middle, q + front, p + front);
            // The back gable takes p and q in the opposite order to the front one, so that it
            // faces outwards too.
            mesh.Triangle(brick, middleBack, p + back, q + back);
        }

        mesh.Solid(new(-x, -0.5f, -z), new(x, building.Height, z));
        if (mesh.Far)
        {
            return;
        }

        foreach (float px in (ReadOnlySpan<float>)[-x * 0.5f, x * 0.5f])
        {
            mesh.Quad(Paint.Plain("2A2424"), new(px - 2.1f, 0f, -z - 0.02f), new(px + 2.1f, 0f, -z - 0.02f), new(px + 2.1f, 4.2f, -z - 0.02f), new(px - 2.1f, 4.2f, -z - 0.02f));
            mesh.Box(Paint.Planks(Color.Parse("6C8B4E")), new(px - 2.1f, 0f, -z - 0.16f), new(px - 0.1f, 4.1f, -z - 0.05f), Sides.All, 0.02f);
            // This leaf starts 0.6 beyond the other, and the dark quad behind shows through that
            // gap as the open doorway.
            mesh.Box(Paint.Planks(Color.Parse("6C8B4E")), new(px + 0.5f, 0f, -z - 0.16f), new(px + 2.5f, 4.1f, -z - 0.05f), Sides.All, 0.02f);
        }

        Mural.Build(mesh, Mural.Find(building.Name == "depo" ? "tooth" : "line"), 0f, 3f, 2.6f, -z - 0.05f);
        mesh.Light(LampKind.Lantern, new(0f, 4.6f, -z - 1f));
    }
}
