/*
 * Stacks five stone steps that rise from the front at negative z, closes them with a back wall and
 * covers them with a roof sloping down to the rear. Far passes keep the steps, wall and roof but
 * drop the benches, posts and lanterns. Row depth comes from Size.Y, while row height is fixed.
 */
using Corvane.ContentBuilder.Town.Layout;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>Rows of painted benches below a light roof, looking at the race.</summary>
public static class Grandstand
{
    private const int Rows = 5;
    private static readonly string[] Seats = ["C8323C", "F1ECE4", "2F6FC0", "E3B33A", "F1ECE4"];

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, step = building.Size.Y / Rows, high = building.Height;
        Paint stone = Building.Skin(mesh, Paint.Plain("C9C2B4")), steel = Building.Skin(mesh, Paint.Plain("E4E0D6")), roof = Building.Skin(mesh, Paint.Plain("C8323C"));
        for (int row = 0; row < Rows; row++)
        {
            float front = -z + row * step, top = 0.5f + row * 0.42f;
            // Tops run from 0.5 to 2.18 in steps of 0.42. The back face is left out because the
            // next, higher row or the back wall covers it.
            mesh.Box(stone, new(-x, -0.5f, front), new(x, top, front + step), Sides.Front | Sides.Top | Sides.Left | Sides.Right);
            if (mesh.Far)
            {
                continue;
            }

            float part = building.Size.X / 8f;
            for (int i = 0; i < 8; i++)
            {
                // Adding row to the index shifts the colours by one seat per row, giving diagonal
                // stripes; the remainder keeps it inside Seats.
                mesh.Box(Paint.Plain(Seats[(i + row) % Seats.Length]), new(-x + i * part + 0.2f, top, front + step * 0.45f), new(-x + (i + 1) * part - 0.2f, top + 0.16f, front + step * 0.8f), Sides.Standing, 0.02f);
            }
        }

        mesh.Box(stone, new(-x, -0.5f, z), new(x, 0.5f + Rows * 0.42f, z + 0.15f), Sides.Around | Sides.Top);
        mesh.Quad(roof, new(-x - 0.4f, high, -z - 0.8f), new(x + 0.4f, high, -z - 0.8f), new(x + 0.4f, high - 0.7f, z + 0.3f), new(-x - 0.4f, high - 0.7f, z + 0.3f), 4f);
        // The underside lies 0.06 below the roof with its corners in reverse order, so it can be
        // seen from the benches, and is shaded darker.
        mesh.Quad(roof.Shaded(0.75f), new(-x - 0.4f, high - 0.76f, z + 0.3f), new(x + 0.4f, high - 0.76f, z + 0.3f), new(x + 0.4f, high - 0.06f, -z - 0.8f), new(-x - 0.4f, high - 0.06f, -z - 0.8f), 4f);
        mesh.Box(steel, new(-x - 0.4f, high - 0.35f, -z - 0.9f), new(x + 0.4f, high + 0.05f, -z - 0.78f), Sides.All);
        for (int i = 0; i <= 4 && !mesh.Far; i++)
        {
            float at = -x + 0.2f + i * (building.Size.X - 0.4f) / 4f;
            mesh.Box(steel, new(at - 0.08f, 0f, z - 0.25f), new(at + 0.08f, high - 0.65f, z - 0.09f), Sides.Around);
            // Lanterns share the x of the posts but hang at the front edge, while the posts stand
            // at the back.
            mesh.Light(LampKind.Lantern, new(at, high - 0.5f, -z));
        }

        // A single block as high as the back wall, 2.6, covers every row.
        mesh.Solid(new(-x, -0.5f, -z), new(x, 0.5f + Rows * 0.42f, z + 0.15f));
    }
}
