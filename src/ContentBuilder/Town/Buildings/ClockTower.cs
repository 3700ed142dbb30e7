/*
 * Builds the tower from the ground up around the local origin, using only Size.X for its plan, so
 * the footprint is square. Heights are either fixed (base, plinth) or fractions of the building's
 * height (clock floor, eave). The body, roof and dials are added in every pass; a Far pass then
 * returns, and the trim, windows, portals, lights and Solid follow only in a closer one. Callbacks
 * given to Building.Around draw in wall coordinates: x runs from 0 to length, and negative z comes
 * out of the wall.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The clock tower in the middle of the square: whoever is lost looks up to it.</summary>
public static class ClockTower
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float high = building.Height, half = building.Size.X / 2f;
        Paint wall = Building.Skin(mesh, Paint.Plaster("F3E9D6")), red = Building.Skin(mesh, Paint.Plaster("B9473A")), blue = Building.Skin(mesh, Paint.Plain("35547F")), trim = Building.Skin(mesh, Paint.Plain("FBF6EA"));
        // A height of 30 puts the clock floor at 19.8 and the eave at 24.9, leaving 5.1 for the
        // clock storey.
        float shaft = half * 0.66f, clock = high * 0.66f, eave = high * 0.83f;
        mesh.Box(Building.Skin(mesh, Paint.Plain("B7A58C")), new(-half, -0.4f, -half), new(half, 0.45f, half), Sides.Standing, 0.04f);
        mesh.Box(red, new(-half * 0.86f, 0.45f, -half * 0.86f), new(half * 0.86f, 4.4f, half * 0.86f), Sides.Standing, 0.04f);
        mesh.Box(trim, new(-half * 0.92f, 4.4f, -half * 0.92f), new(half * 0.92f, 4.7f, half * 0.92f), Sides.All, 0.04f);
        mesh.Box(wall, new(-shaft, 4.7f, -shaft), new(shaft, clock, shaft), Sides.Around);
        mesh.Box(blue, new(-shaft - 0.2f, clock, -shaft - 0.2f), new(shaft + 0.2f, clock + 0.35f, shaft + 0.2f), Sides.All, 0.04f);
        float head = shaft + 0.08f;
        mesh.Box(wall, new(-head, clock + 0.35f, -head), new(head, eave, head), Sides.Around);
        // The last argument puts the peak at high - 0.6. The pole on the next line starts at high
        // - 0.7, so its foot is sunk 0.1 into the roof.
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("C0483A"))), -head, head, -head, head, eave, 0.5f, high - eave - 0.6f);
        mesh.Tube(Building.Skin(mesh, Paint.Plain("D9B04A")), new(0f, high - 0.7f, 0f), new(0f, high + 0.9f, 0f), 0.06f, 0.02f, 5);
        // The dial radius is capped by both the width of the head and the height of the storey; at
        // height 30 the second limit is 5.1 * 0.44 = 2.24. The centre is raised by 0.12 because
        // the blue ledge hides the lowest 0.35 of the storey.
        float size = MathF.Min(head * 0.82f, (eave - clock) * 0.44f), middle = (clock + eave) / 2f + 0.12f;
        var face = new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.75f);
        Building.Around(mesh, head * 2f, head * 2f, length =>
        {
            float x = length / 2f;
            mesh.Dial(face, Sheet.Clock, new(x, middle, -0.04f), size);
        });
        if (mesh.Far)
        {
            return;
        }

        // Corner pillars, a ring round each dial, and a gable above it: without them it would be a box with a clock.
        foreach ((float px, float pz) in (ReadOnlySpan<(float, float)>)[(-1f, -1f), (1f, -1f), (1f, 1f), (-1f, 1f)])
        {
            mesh.Box(trim, new(px * shaft - 0.24f, 4.7f, pz * shaft - 0.24f), new(px * shaft + 0.24f, clock - 0.25f, pz * shaft + 0.24f), Sides.Around, 0.03f);
            mesh.Box(trim, new(px * head - 0.2f, clock + 0.35f, pz * head - 0.2f), new(px * head + 0.2f, eave, pz * head + 0.2f), Sides.Around, 0.03f);
            mesh.Box(red, new(px * half * 0.86f - 0.3f, 4.7f, pz * half * 0.86f - 0.3f), new(px * half * 0.86f + 0.3f, 5.25f, pz * half * 0.86f + 0.3f), Sides.Standing, 0.03f);
            mesh.Ball(trim, new(px * half * 0.86f, 5.5f, pz * half * 0.86f), new Vector3(0.26f), 8);
        }

        // The bands start at 8 and step by 3.1, while the windows below start at 6 and step by 3,
        // which drops each band into the gap between two windows on a tower of ordinary height.
        // Changing one step means checking the other.
        for (float y = 8f; y < clock - 1.5f; y += 3.1f)
        {
            mesh.Box(blue, new(-shaft - 0.06f, y, -shaft - 0.06f), new(shaft + 0.06f, y + 0.16f, shaft + 0.06f), Sides.All);
        }

        Building.Around(mesh, head * 2f, head * 2f, length =>
        {
            float x = length / 2f;
            const int Stones = 16;
            // Sine feeds x and cosine feeds y, so the ring starts at the top of the dial. Each
            // stone spans 22.5 degrees and ends where the next begins; the last one ends at a full
            // turn and closes the ring.
            for (int i = 0; i < Stones; i++)
            {
                (float s0, float c0) = MathF.SinCos(i * MathF.Tau / Stones);
                (float s1, float c1) = MathF.SinCos((i + 1) * MathF.Tau / Stones);
                mesh.Tube(blue, new(x + s0 * size * 1.04f, middle + c0 * size * 1.04f, -0.06f), new(x + s1 * size * 1.04f, middle + c1 * size * 1.04f, -0.06f), 0.1f, 0.1f, 4);
            }

            // The gable stands 0.52 out from the head wall, just past the 0.5 given to Roofs.Hip,
            // and its trim lies 0.03 further out so that the two do not share a plane.
            mesh.Triangle(red, new(x - size * 1.1f, eave, -0.52f), new(x + size * 1.1f, eave, -0.52f), new(x, eave + size * 0.8f, -0.52f));
            mesh.Quad(trim, new(x - size * 1.16f, eave - 0.08f, -0.55f), new(x - size * 1.16f, eave + 0.1f, -0.55f), new(x, eave + size * 0.92f, -0.55f), new(x, eave + size * 0.74f, -0.55f), 9f);
            mesh.Quad(trim, new(x + size * 1.16f, eave + 0.1f, -0.55f), new(x + size * 1.16f, eave - 0.08f, -0.55f), new(x, eave + size * 0.74f, -0.55f), new(x, eave + size * 0.92f, -0.55f), 9f);
        });
        Building.Around(mesh, shaft * 2f, shaft * 2f, length =>
        {
            for (float y = 6f; y < clock - 2f; y += 3f)
            {
                Paint glass = new(Paint.Glass, new Color(0.7f, 0.74f, 0.78f), 0f, 0.8f);
                float x = length / 2f;
                mesh.Picture(glass, Sheet.Window(7), new(x - 0.4f, y, -0.03f), new(x + 0.4f, y, -0.03f), new(x + 0.4f, y + 1.5f, -0.03f), new(x - 0.4f, y + 1.5f, -0.03f), 9f);
                mesh.Box(trim, new(x - 0.55f, y - 0.12f, -0.14f), new(x + 0.55f, y, 0f), Sides.OnWall, 0.02f);
                mesh.Box(trim, new(x - 0.5f, y + 1.5f, -0.1f), new(x + 0.5f, y + 1.64f, 0f), Sides.OnWall, 0.02f);
            }
        });
        // This width is twice half * 0.86, the red base, so the portals sit on its walls and not
        // on the narrower shaft.
        Building.Around(mesh, half * 1.72f, half * 1.72f, length =>
        {
            float x = length / 2f;
            Entrance.Portal(mesh, Paint.Plain("6A4030"), x - 0.8f, x + 0.8f, 0.45f, 2.75f, -0.03f);
            mesh.Box(trim, new(x - 1f, 3.2f, -0.14f), new(x + 1f, 3.42f, 0f), Sides.OnWall, 0.03f);
            mesh.Light(LampKind.Lantern, new(x, 3.9f, -0.9f));
        });
        mesh.Solid(new(-half, 0f, -half), new(half, high, half));
    }
}
