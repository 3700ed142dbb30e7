/*
 * Builds a gate across a road: two square pillars, a dark beam lying on them, a chequered band
 * along both faces of the beam and a name on the front. Everything is placed around the middle of
 * the plot, with the front towards negative z. A far mesh gets pillars and beam but no chequers.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The arch over the road to the race track.</summary>
public static class StartArch
{
    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float x = building.Size.X / 2f, high = building.Height;
        Paint dark = Building.Skin(mesh, Paint.Plain("2B2B32")), white = Building.Skin(mesh, Paint.Plain("F4F0E6")), red = Building.Skin(mesh, Paint.Plain("D03A3A"));
        foreach (float px in (ReadOnlySpan<float>)[-x, x - 1.2f])
        {
            // The visible pillar ends where the beam begins, 1.8 m below the top, while its solid
            // runs on to full height.
            mesh.Box(red, new(px, -0.3f, -0.6f), new(px + 1.2f, high - 1.8f, 0.6f), Sides.Around, 0.05f);
            mesh.Solid(new(px, -0.3f, -0.6f), new(px + 1.2f, high, 0.6f));
        }

        mesh.Box(dark, new(-x - 0.2f, high - 1.8f, -0.7f), new(x + 0.2f, high, 0.7f), Sides.All, 0.05f);
        float square = building.Size.X / 16f;
        for (int i = 0; i < 16 && !mesh.Far; i++)
        {
            for (int row = 0; row < 2; row++)
            {
                if ((i + row) % 2 == 0)
                {
                    // Sixteen squares span the width in two rows of 0.35 m. The odd sums of column
                    // and row stay dark because the beam shows through.
                    float a = -x + i * square, y = high - 0.75f + row * 0.35f;
                    mesh.Quad(white, new(a, y, -0.72f), new(a + square, y, -0.72f), new(a + square, y + 0.35f, -0.72f), new(a, y + 0.35f, -0.72f), 9f);
                    // The corners run the other way round than in front, so that this square faces
                    // backwards.
                    mesh.Quad(white, new(a + square, y, 0.72f), new(a, y, 0.72f), new(a, y + 0.35f, 0.72f), new(a + square, y + 0.35f, 0.72f), 9f);
                }
            }
        }

        if (building.Sign < 0)
        {
            // This changes the placed building itself, and has to happen before the name is drawn
            // from it.
            building.Sign = 16;
        }

        Building.Name(mesh, building, Color.Parse("2B2B32"), 4f, high - 1.78f, -0.7f, 0.05f);
        mesh.Light(LampKind.Lantern, new(0f, high - 2.1f, 0f));
    }
}
