/*
 * Builds a domed hall on a low platform, with a flat-roofed arcade around it. Build places
 * platform, hall, arcade roof, main dome and four corner domes first, and returns there for a far
 * mesh. Then it uses Building.Around twice: on the outer rectangle for posts, arches and lanterns,
 * and on the hall's walls for windows. The callbacks work along one side, with x from 0 to length
 * and negative z pointing outwards.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>A white mosque with a green dome and an arcade around it.</summary>
public static class Mosque
{
    /// <summary>The porch is one step up from every side, also where the ground lies a little lower.</summary>
    private const float Floor = 0.24f;

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, wall = 5.2f, inner = 0.72f;
        Paint white = Building.Skin(mesh, Paint.Plaster("F6F4EA")), green = Building.Skin(mesh, Paint.Gloss(Color.Parse("3FA394"))), trim = Building.Skin(mesh, Paint.Plain("2F8A7A"));
        mesh.Box(Building.Skin(mesh, Paint.Plain("CFC6B2")), new(-x, -0.6f, -z), new(x, Floor, z), Sides.Standing, 0.04f);
        mesh.Box(white, new(-x * inner, Floor, -z * inner), new(x * inner, wall + 1.6f, z * inner), Sides.Standing);
        mesh.Box(white, new(-x, 3.4f, -z), new(x, 4f, z), Sides.All, 0.04f);
        mesh.Tube(white, new(0f, wall + 1.6f, 0f), new(0f, wall + 2.6f, 0f), 4f, 4f, 16);
        // The drum ends at wall + 2.6, so this height brings the top of the dome to Height - 0.8,
        // and the tip below starts 0.1 inside it. Height must be more than 8.6 for the dome to
        // rise at all.
        mesh.Ball(green, new(0f, wall + 2.6f, 0f), new Vector3(4.1f, building.Height - wall - 3.4f, 4.1f), mesh.Near ? 18 : 12, 0f);
        mesh.Tube(Building.Skin(mesh, Paint.Plain("E0B84A")), new(0f, building.Height - 0.9f, 0f), new(0f, building.Height + 1f, 0f), 0.09f, 0.03f, 5);
        // Two boxes, so that one can step onto the porch and is stopped only by the hall.
        mesh.Solid(new(-x, -0.6f, -z), new(x, Floor, z));
        mesh.Solid(new(-x * inner, 0f, -z * inner), new(x * inner, 8f, z * inner));
        foreach ((float cx, float cz) in (ReadOnlySpan<(float, float)>)[(-1f, -1f), (1f, -1f), (-1f, 1f), (1f, 1f)])
        {
            // 0.86 pulls the small domes in from the corners, so that they stand on the hall's
            // roof.
            Vector3 at = new(cx * x * inner * 0.86f, wall + 1.6f, cz * z * inner * 0.86f);
            mesh.Tube(white, at, at + Vector3.UnitY * 0.7f, 0.8f, 0.8f, 8);
            mesh.Ball(green, at + Vector3.UnitY * 0.7f, new Vector3(0.85f, 1.1f, 0.85f), 9, 0f);
        }

        if (mesh.Far)
        {
            return;
        }

        Building.Around(mesh, x * 2f - 0.6f, z * 2f - 0.6f, length =>
        {
            int arches = 6;
            float bay = length / arches;
            // Runs to arches inclusive: six bays need seven posts.
            for (int i = 0; i <= arches; i++)
            {
                mesh.Box(white, new(i * bay - 0.18f, Floor, -0.18f), new(i * bay + 0.18f, 3.4f, 0.18f), Sides.Around, 0.03f);
                mesh.Solid(new(i * bay - 0.18f, Floor, -0.18f), new(i * bay + 0.18f, 3.4f, 0.18f));
            }

            for (int i = 0; i < arches; i++)
            {
                // An arch is a fan of short pieces under the beam.
                const int Steps = 6;
                for (int step = 0; step < Steps; step++)
                {
                    // reach is the opening between two posts, a bay less half a post on both
                    // sides, and left is where it begins.
                    float a = step / (float)Steps, b = (step + 1f) / Steps, reach = bay - 0.36f, left = i * bay + 0.18f;
                    // The lower edge follows half a sine wave, from 2.3 at the posts to 3.35 in
                    // the middle. The first piece rises from 2.3 to 2.825. The peak must stay
                    // below 3.42, the upper edge, which is sunk 0.02 into the beam.
                    float ya = 2.3f + 1.05f * MathF.Sin(a * MathF.PI), yb = 2.3f + 1.05f * MathF.Sin(b * MathF.PI);
                    mesh.Quad(white, new(left + a * reach, ya, -0.12f), new(left + b * reach, yb, -0.12f), new(left + b * reach, 3.42f, -0.12f), new(left + a * reach, 3.42f, -0.12f), 9f);
                    // The same piece for the inner side, with its corners in reverse order so that
                    // it faces the hall.
                    mesh.Quad(white, new(left + b * reach, yb, 0.12f), new(left + a * reach, ya, 0.12f), new(left + a * reach, 3.42f, 0.12f), new(left + b * reach, 3.42f, 0.12f), 9f);
                }
            }

            mesh.Box(trim, new(-0.3f, 3.95f, -0.36f), new(length + 0.3f, 4.1f, 0.1f), Sides.All);
            mesh.Light(LampKind.Lantern, new(length / 2f, 3f, 1f));
        });
        Building.Around(mesh, x * inner * 2f, z * inner * 2f, length =>
        {
            for (int i = 0; i < 4; i++)
            {
                // Centres a window in each quarter of the wall, at 1/8, 3/8, 5/8 and 7/8 of its
                // length.
                float at = length * (i + 0.5f) / 4f;
                mesh.Picture(new Paint(Paint.Glass, new Color(0.7f, 0.86f, 0.8f), 0f, 0.85f), Sheet.Window(7), new(at - 0.5f, 1f, -0.03f), new(at + 0.5f, 1f, -0.03f), new(at + 0.5f, 3.1f, -0.03f), new(at - 0.5f, 3.1f, -0.03f), 9f);
                mesh.Box(trim, new(at - 0.6f, 5.2f, -0.08f), new(at + 0.6f, 6.2f, 0f), Sides.OnWall, 0.03f);
            }
        });
    }
}
