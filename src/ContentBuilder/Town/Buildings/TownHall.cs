/*
 * Builds a wide hall on a terrace, with a portico of six columns under a gable before its three
 * doors. All depths are measured from front, the line of the columns; the wall of the hall stands
 * 1.5 m behind it. Build makes the large shapes for every mesh, then returns early for a far one.
 * Otherwise it adds the doors and has Terrace dress the stone below and Cloths decorate the wall
 * on both sides of the portico, each from the measures that Build hands over.
 */
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>The town hall: white, wide, with columns before its door.</summary>
public static class TownHall
{
    /// <summary>The street before it lies lower than its hill.</summary>
    private const float Deep = -3.4f;

    public static void Build(MeshBuilder mesh, PlacedBuilding building)
    {
        float width = building.Size.X, depth = building.Size.Y, high = building.Height, front = -depth / 2f, half = 5f;
        Paint white = Paint.Plaster("F6F1E6"), stone = Building.Skin(mesh, Paint.Plain("CBBFA8")), column = Building.Skin(mesh, Paint.Plain("FBF7EE"));
        Color trim = Color.Parse("FFFBF2");
        // The body is 3 m less deep than the plot, which leaves 1.5 m before it for the portico
        // and as much behind. The roof below uses the same two insets, so they change together.
        Building.Body(mesh, building, white, trim, width, depth - 3f, Deep, high, 1, 3f, 1.6f, 2.6f);
        Roofs.Hip(mesh, Building.Skin(mesh, Paint.Tiles(Color.Parse("B5573A"))), -width / 2f, width / 2f, front + 1.5f, depth / 2f - 1.5f, high, 0.8f, 3.6f);
        mesh.Box(stone, new(-half - 0.6f, Deep, front - 0.5f), new(half + 0.6f, 0.5f, front + 1.6f), Sides.Standing, 0.03f);
        // A lower step before the terrace, 0.3 m below its floor. Its front face, at front - 1, is
        // the one that Terrace covers.
        mesh.Box(stone, new(-half - 0.2f, Deep, front - 1f), new(half + 0.2f, 0.2f, front - 0.5f), Sides.Standing, 0.03f);
        for (int i = 0; i < 6; i++)
        {
            // With half at 5 the columns stand at -4.7, -2.82, -0.94, 0.94, 2.82 and 4.7. The
            // doors further down sit in the three middle gaps, so moving one means moving the
            // other.
            float x = -half + 0.3f + i * (half * 2f - 0.6f) / 5f;
            mesh.Tube(column, new(x, 0.5f, front), new(x, high - 0.6f, front), 0.26f, 0.22f, 10);
            mesh.Solid(new(x - 0.2f, 0.5f, front - 0.2f), new(x + 0.2f, high - 0.6f, front + 0.2f));
        }

        mesh.Box(column, new(-half - 0.2f, high - 0.6f, front - 0.45f), new(half + 0.2f, high, front + 1.6f), Sides.All, 0.04f);
        mesh.Triangle(column, new(-half - 0.4f, high, front - 0.45f), new(half + 0.4f, high, front - 0.45f), new(0f, high + 2f, front - 0.45f));
        Paint tiles = Building.Skin(mesh, Paint.Tiles(Color.Parse("B5573A")));
        // The gable roof starts 10 cm before the triangle and runs 2 m past the wall, so that it
        // ends inside the main roof instead of leaving a gap.
        mesh.Quad(tiles, new(-half - 0.5f, high, front + 3.5f), new(-half - 0.5f, high, front - 0.55f), new(0f, high + 2.1f, front - 0.55f), new(0f, high + 2.1f, front + 3.5f));
        mesh.Quad(tiles, new(half + 0.5f, high, front - 0.55f), new(half + 0.5f, high, front + 3.5f), new(0f, high + 2.1f, front + 3.5f), new(0f, high + 2.1f, front - 0.55f));
        // What follows, including the lantern and the solids of hall and terrace, is made only for
        // a mesh that isn't far.
        if (mesh.Far)
        {
            return;
        }

        foreach (float x in (ReadOnlySpan<float>)[-2.6f, -0.7f, 1.2f])
        {
            // The doors stand on the terrace floor at 0.5 m, 4 cm before the wall.
            Entrance.Portal(mesh, Paint.Plain("7A4A2E"), x, x + 1.4f, 0.5f, 3f, front + 1.46f);
        }

        Terrace(mesh, stone, half + 0.2f, front - 1f);
        Cloths(mesh, width, half + 0.6f, high, front + 1.5f);
        FlagPole.Small(mesh, new(half + 2.5f, 0f, front - 1.2f), 7f);
        mesh.Light(LampKind.Lantern, new(0f, 4f, front));
        mesh.Solid(new(-width / 2f, -1.2f, front + 1.5f), new(width / 2f, high, depth / 2f));
        mesh.Solid(new(-half - 0.6f, -1.2f, front - 0.5f), new(half + 0.6f, 0.5f, front + 1.6f));
    }

    /// <summary>Long cloths hang between the windows, as on every feast day; nobody has taken them down since the last.</summary>
    private static void Cloths(MeshBuilder mesh, float width, float portico, float high, float wall)
    {
        const float Every = 3f, Half = 0.42f, Low = 1.5f, Under = 0.9f, Out = 0.07f, Tip = 0.45f;
        string[] colors = ["C8323C", "E3A92D", "2F7F86"];
        // The cloths divide the width evenly, and the loop leaves out both ends. A hall 30 m wide
        // gives 9 parts and places at -11.67, -8.33, -5 and so on; a count of 1 hangs none.
        int count = Math.Max(1, (int)((width - 1f) / Every));
        for (int i = 1; i < count; i++)
        {
            float middle = width * (i / (float)count - 0.5f), top = high - Under, z = wall - Out;
            // A cloth that would reach behind the portico is left out. With the portico's 5.6 m
            // that is any whose middle is less than 6.02 m from the centre, so the 30 m hall keeps
            // two on each side.
            if (MathF.Abs(middle) < portico + Half)
            {
                continue;
            }

            Paint cloth = Paint.Plain(colors[i % colors.Length]), band = Paint.Plain("F6F1E6");
            // The lower edge hangs 7 cm off the wall and the upper one 3 cm, so the cloth leans
            // slightly.
            mesh.Quad(cloth, new(middle - Half, Low + Tip, z), new(middle + Half, Low + Tip, z), new(middle + Half, top, z + 0.04f), new(middle - Half, top, z + 0.04f), 9f);
            mesh.Triangle(cloth.Shaded(0.9f), new(middle, Low, z), new(middle + Half, Low + Tip, z), new(middle - Half, Low + Tip, z));
            mesh.Quad(band, new(middle - Half, Low + 0.75f, z - 0.006f), new(middle + Half, Low + 0.75f, z - 0.006f), new(middle + Half, Low + 1f, z - 0.006f), new(middle - Half, Low + 1f, z - 0.006f), 9f);
        }
    }

    /// <summary>The front of the terrace is laid in courses, and hung with cloth in the flag's colours.</summary>
    private static void Terrace(MeshBuilder mesh, Paint stone, float half, float front)
    {
        const float Course = 0.42f, Block = 1.1f, Joint = 0.014f, Swag = 1.04f;
        const int Folds = 8;
        Paint joint = stone.Shaded(0.74f), red = Paint.Plain("C8323C"), white = Paint.Plain("F6F1E6");
        // Five joints, from -0.22 down to -1.9 m. Each lies 6 mm before the stone, so that the two
        // faces don't flicker.
        for (int row = 1; row < 6; row++)
        {
            float y = 0.2f - row * Course;
            mesh.Quad(joint, new(-half, y - Joint, front - 0.006f), new(half, y - Joint, front - 0.006f), new(half, y + Joint, front - 0.006f), new(-half, y + Joint, front - 0.006f), 9f);
            // Odd rows begin a whole block from the edge and even rows half a block, which
            // staggers the upright joints.
            for (float x = -half + Block * (0.5f + 0.5f * (row & 1)); x < half; x += Block)
            {
                mesh.Quad(joint, new(x - Joint, y, front - 0.006f), new(x + Joint, y, front - 0.006f), new(x + Joint, y + Course, front - 0.006f), new(x - Joint, y + Course, front - 0.006f), 9f);
            }
        }

        // A half width of 5.2 m holds ten swags, centred from -4.68 to 4.68.
        int count = (int)(half * 2f / Swag);
        for (int i = 0; i < count; i++)
        {
            float middle = (i - (count - 1) / 2f) * Swag;
            // White is smaller and 1.5 cm nearer the street, so it covers the middle of the red.
            foreach ((Paint paint, float radius, float z) in (ReadOnlySpan<(Paint, float, float)>)[(red, 0.5f, front - 0.03f), (white, 0.3f, front - 0.045f)])
            {
                for (int fold = 0; fold < Folds; fold++)
                {
                    (float sin, float cos) = MathF.SinCos(MathF.PI * fold / Folds);
                    (float sinNext, float cosNext) = MathF.SinCos(MathF.PI * (fold + 1) / Folds);
                    // Each swag is a half circle hanging from 0.16 m, cut into eight wedges from
                    // left to right; every second one is darker and looks like a pleat.
                    mesh.Triangle(fold % 2 == 0 ? paint : paint.Shaded(0.88f), new(middle, 0.16f, z), new(middle - cos * radius, 0.16f - sin * radius, z), new(middle - cosNext * radius, 0.16f - sinNext * radius, z));
                }
            }
        }
    }
}
