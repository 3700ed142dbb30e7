/*
 * Builds the walls through Building.Body, then sets a row of roof teeth along x, each a steel
 * slope rising to an upright glazed face with a gable triangle at both ends. The Far pass keeps
 * this outline with plain glass. Otherwise the glass is split into panes, and a door, name, wall
 * piers and lantern are added.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Pabrik Lama: brick, broken panes, a saw-toothed roof.</summary>
public static class Factory
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, wall = building.Height * 0.62f;
        Paint brick = Paint.Paving(Color.Parse("B8694A")), steel = Building.Skin(mesh, Paint.Planks(Color.Parse("8A8F92")));
        Building.Body(mesh, building, brick, Color.Parse("D8C0A0"), building.Size.X, building.Size.Y, -0.6f, wall, 1, 4.2f, 2.2f);
        // At least three teeth keep the saw shape on a short building. A width of 40 gives 5
        // teeth, each 8 wide.
        int teeth = Math.Max(3, (int)(building.Size.X / 7f));
        float tooth = building.Size.X / teeth;
        Paint gable = Building.Skin(mesh, brick), glass = new(mesh.Far ? Paint.Distant : Paint.Glass, new Color(0.62f, 0.72f, 0.74f), 0f, 0.3f);
        for (int i = 0; i < teeth; i++)
        {
            float a = -x + i * tooth, b = a + tooth, top = building.Height;
            mesh.Quad(steel, new(a, wall, z), new(a, wall, -z), new(b, top, -z), new(b, top, z), 3f);
            if (mesh.Far)
            {
                mesh.Quad(glass, new(b, wall, -z), new(b, wall, z), new(b, top, z), new(b, top, -z));
            }
            else
            {
                // Panes are 2.8 wide on a step of 3, and the last is cut off at z. With z at 10 it
                // runs from 8 to 10. The 0.1 margin stops a sliver from being added at the end.
                for (float at = -z; at < z - 0.1f; at += 3f)
                {
                    float end = MathF.Min(z, at + 2.8f);
                    mesh.Picture(glass, Sheet.Window(7), new(b + 0.01f, wall, at), new(b + 0.01f, wall, end), new(b + 0.01f, top, end), new(b + 0.01f, top, at), 9f);
                }
            }

            mesh.Triangle(gable, new(a, wall, -z), new(b, wall, -z), new(b, top, -z));
            mesh.Triangle(gable, new(b, wall, z), new(a, wall, z), new(b, top, z));
        }

        // The Solid ends at the wall top, so the teeth are not part of it.
        mesh.Solid(new(-x, -0.6f, -z), new(x, wall, z));
        if (mesh.Far)
        {
            return;
        }

        mesh.Picture(Paint.Plain("6A4636"), Sheet.Slats, new(-2.4f, 0f, -z - 0.08f), new(2.4f, 0f, -z - 0.08f), new(2.4f, 3.8f, -z - 0.08f), new(-2.4f, 3.8f, -z - 0.08f));
        mesh.Box(Paint.Plain("D8C0A0"), new(-2.8f, 3.8f, -z - 0.2f), new(2.8f, 4.15f, -z), Sides.OnWall, 0.03f);
        Building.Name(mesh, building, Color.Parse("6A3A2A"), 5.6f, 4.2f, -z, 0.1f);
        Building.Around(mesh, x * 2f, z * 2f, length =>
        {
            // The step is stretched to fit whole gaps: a wall of 40 gets 9 gaps of 4.44. Piers are
            // clamped at the corners, which leaves them half as wide there.
            for (float at = 0f; at <= length; at += length / MathF.Round(length / 4.4f))
            {
                mesh.Box(brick.Shaded(0.9f), new(MathF.Max(0f, at - 0.25f), -0.6f, -0.2f), new(MathF.Min(length, at + 0.25f), wall, 0f), Sides.OnWall & ~Sides.Bottom);
            }
        });
        mesh.Light(LampKind.Lantern, new(0f, 4f, -z - 1.2f));
    }
}
