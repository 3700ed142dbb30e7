/*
 * Builds a small brick house with a hipped roof, a front door and two valve pipes on the front
 * wall, in coordinates where the front is at negative z. Build adds body, roof and one solid box
 * first and stops there for a far mesh, so whatever is near detail must come after that return.
 * Pipe then draws each pipe from the ground up to the wall, wheel included.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The old pump house: bricks, pipes, and a door that nobody remembers opening.</summary>
public static class PumpHouse
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        // The walls take 68 percent of the height and the roof the rest: at a height of 10 they
        // end at 6.8 and the roof gets 3.2.
        float x = building.Size.X / 2f, z = building.Size.Y / 2f, high = building.Height * 0.68f;
        Paint brick = Paint.Paving(Color.Parse("BE7D58")), green = Building.Skin(mesh, Paint.Plain("3F6B4E"));
        Building.Body(mesh, building, brick, Color.Parse("E2D2B4"), building.Size.X, building.Size.Y, -0.8f, high, 1, 2.8f, 1.5f, 0.8f);
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("8A4A36"))), -x, x, -z, z, high, 0.5f, building.Height - high);
        mesh.Solid(new(-x, -0.8f, -z), new(x, high, z));
        if (mesh.Far)
        {
            return;
        }

        Entrance.Portal(mesh, green, -0.8f, 0.8f, 0f, 2.3f, -z - 0.08f);
        Building.Name(mesh, building, Color.Parse("3F6B4E"), 2.6f, 2.65f, -z, 0.08f);
        foreach (float px in (ReadOnlySpan<float>)[x * 0.6f, x * 0.82f])
        {
            Pipe(mesh, px, -z - 0.35f);
        }

        mesh.Light(LampKind.Lantern, new(0f, 2.9f, -z - 0.9f));
    }

    /// <summary>It comes up out of the ground, goes through the wall, and has a wheel that four children can hardly turn.</summary>
    private static void Pipe(MeshBuilder mesh, float x, float z)
    {
        const float Thick = 0.14f, High = 2.6f, Wheel = 0.24f, At = 1.25f;
        Paint pipe = Paint.Gloss(Color.Parse("4F7F6A")), joint = Paint.Gloss(Color.Parse("3D6454")), red = Paint.Plain("C8443A");
        mesh.Tube(pipe, new(x, 0f, z), new(x, High, z), Thick, Thick, 12);
        // The pipe stands 0.35 before the wall, so a bend of 0.45 ends 0.1 behind the wall's face
        // and shows no open end.
        mesh.Tube(pipe, new(x, High, z), new(x, High + 0.1f, z + 0.45f), Thick, Thick, 12);
        // Collars start at 0.03, 0.91, 1.53 and 2.5, the middle two below and above the valve at
        // 1.25.
        foreach (float y in (ReadOnlySpan<float>)[0.03f, At - 0.34f, At + 0.28f, High - 0.1f])
        {
            mesh.Tube(joint, new(x, y, z), new(x, y + 0.07f, z), Thick + 0.06f, Thick + 0.06f, 12, true);
        }

        // The valve's body, its spindle, and the wheel: a rim, spokes and a hub.
        mesh.Ball(joint, new(x, At, z), new(Thick + 0.08f, 0.24f, Thick + 0.08f), 12);
        float front = z - 0.42f;
        mesh.Tube(Paint.Plain("B8B2A4"), new(x, At, z), new(x, At, front), 0.03f, 0.03f, 6);
        mesh.Tube(red, new(x, At, front - 0.03f), new(x, At, front + 0.03f), 0.055f, 0.055f, 8, true);
        const int Pieces = 14;
        for (int i = 0; i < Pieces; i++)
        {
            Vector3 from = Rim(i), to = Rim(i + 1);
            mesh.Tube(red, from, to, 0.026f, 0.026f, 6);
            // Spokes go to pieces 0, 3, 6 and 9; 12 is left out because it lies just two pieces
            // before 0.
            if (i % 3 == 0 && i < 12)
            {
                mesh.Tube(red, new(x, At, front), from, 0.02f, 0.016f, 5);
            }
        }

        // Piece 14 is a full turn and lands on piece 0 again, which closes the wheel.
        Vector3 Rim(int piece)
        {
            (float sin, float cos) = MathF.SinCos(piece * MathF.Tau / Pieces);
            return new Vector3(x + cos * Wheel, At + sin * Wheel, front);
        }
    }
}
