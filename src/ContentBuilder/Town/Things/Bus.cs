/*
 * Dresses a general Vehicle as a bus, with its front at negative Z and its doors on the positive X
 * side. A far mesh gets a single box and returns; otherwise the vehicle's body and a blue stripe
 * are drawn. Only a near mesh goes on to the roof board, Face, Back, the side boards and two calls
 * of Door. These details are thin boxes and flat quads set slightly in front of the surface behind
 * them, so the small offsets decide what covers what. Random numbers are drawn only on the near
 * path, for the advertising boards.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>The bus to the other schools, at its stop with both doors open.</summary>
public static class Bus
{
    /// <summary>
    /// Half and Wide are measured from the middle, so the bus is 7.4 long and 2.28 wide; Roof is a
    /// height above the ground.
    /// </summary>
    private const float Half = 3.7f, Wide = 1.14f, Roof = 2.75f;

    public static void Build(MeshBuilder mesh, Random random, float size)
    {
        Color blue = Color.Parse("3A8FD6"), cream = Color.Parse("FFE19A");
        if (mesh.Far)
        {
            mesh.Box(new Paint(Paint.Distant, cream), new(-Wide, 0.3f, -Half), new(Wide, Roof, Half), Sides.Standing);
            return;
        }

        var bus = new Vehicle(cream, Half, Wide, 1.28f, Roof, -Half + 0.04f, Half - 0.03f) { Axles = (-3f, 1.6f) };
        bus.Build(mesh, 6);
        // The side boards further down reach from 0.51 to 0.97 and rely on this band to frame
        // them.
        bus.Stripe(mesh, blue, 0.5f, 0.98f);
        if (!mesh.Near)
        {
            return;
        }

        bus.Stripe(mesh, Color.Parse("F0B429"), 1.04f, 1.1f);
        mesh.Box(Paint.Plain("1F2A38", 0.6f), new(-0.8f, Roof - 0.02f, -Half + 0.72f), new(0.8f, Roof + 0.22f, -Half + 0.82f), Sides.All);
        // Stands 0.01 in front of the box drawn just before, which would otherwise share its
        // plane.
        mesh.Picture(new Paint(Paint.Surface, new Color(0.75f, 0.75f, 0.75f), 0f, 0.8f), Sheet.Banner(0), new(-0.76f, Roof, -Half + 0.71f), new(0.76f, Roof, -Half + 0.71f), new(0.76f, Roof + 0.2f, -Half + 0.71f), new(-0.76f, Roof + 0.2f, -Half + 0.71f), 9f);
        Face(mesh, blue);
        Back(mesh, blue, random);
        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            // Whoever waits beside it for the doors reads who pays for the petrol.
            const float X = Wide + 0.016f, Low = 0.51f, High = 0.97f, Long = (High - Low) * 4f;
            (float from, float to) = side > 0 ? (-Long / 2f, Long / 2f) : (Long / 2f, -Long / 2f);
            // The corners begin at opposite ends on the two sides, so the lettering is not
            // mirrored on one of them. At 1.84 by 0.46 the board is four times as long as high,
            // like the one on the back.
            mesh.Picture(Board, AnySign(random), new(side * X, Low, from), new(side * X, Low, to), new(side * X, High, to), new(side * X, High, from), 9f);
        }

        // The doors span -2.55 to -1.7 and 2.15 to 3 along Z, clear of the axle positions at -3
        // and 1.6.
        foreach (float from in (ReadOnlySpan<float>)[-Half + 1.15f, Half - 1.55f])
        {
            Door(mesh, from, from + 0.85f);
        }
    }

    private static Paint Board => new(Paint.Surface, new Color(0.75f, 0.75f, 0.75f));

    /// <summary>The first ones belong to places that have no money for this.</summary>
    private static SheetCell AnySign(Random random) => Sheet.Sign(random.Next(24, Sheet.Signs));

    /// <summary>What everybody looks at who is late: a shop's board in a blue field, a ladder to the roof, a vent, and dents.</summary>
    private static void Back(MeshBuilder mesh, Color blue, Random random)
    {
        // Wide0 is half the board's width: twice the height of 0.4 gives 0.8, and so 1.6 across.
        const float Z = Half + 0.008f, Board0 = 0.59f, Board1 = 0.99f, Wide0 = (Board1 - Board0) * 2f;
        Paint steel = Paint.Plain("C9C9C4"), dark = Paint.Plain("2C2C32");
        Field(Paint.Plain(blue), -Wide + 0.07f, Wide - 0.07f, 0.46f, 1.08f, Z);
        Field(Paint.Plain("F0B429"), -Wide + 0.07f, Wide - 0.07f, 1.1f, 1.16f, Z);
        // The board lies 0.006 outside the blue field, and its corners start at positive X because
        // it is seen from behind.
        mesh.Picture(Board, AnySign(random), new(Wide0, Board0, Z + 0.006f), new(-Wide0, Board0, Z + 0.006f), new(-Wide0, Board1, Z + 0.006f), new(Wide0, Board1, Z + 0.006f), 9f);
        for (int i = 0; i < 4; i++)
        {
            Field(dark, -0.95f, -0.6f, 1.185f + 0.022f * i, 1.197f + 0.022f * i, Z);
        }

        // The engine's lid has two latches; whoever stands behind it breathes what comes out below.
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            mesh.Box(steel, new(side * 0.45f - 0.07f, 1.015f, Half), new(side * 0.45f + 0.07f, 1.05f, Half + 0.04f), Sides.All, 0.01f);
        }

        // Starts inside the body and slopes down to end 0.14 behind it, so the inner end stays
        // hidden.
        mesh.Tube(dark, new(-0.62f, 0.26f, Half - 0.2f), new(-0.62f, 0.22f, Half + 0.14f), 0.045f, 0.05f, 9);
        foreach (float x in (ReadOnlySpan<float>)[0.72f, 1f])
        {
            mesh.Tube(steel, new(x, 1.2f, Half + 0.06f), new(x, Roof + 0.04f, Half - 0.1f), 0.016f, 0.016f, 5);
        }

        for (int i = 0; i < 5; i++)
        {
            // The rungs follow the lean of the two rails: the middle one has share 0.5 and lies at
            // y 1.975 and z Half - 0.02. Changing the rails means changing this line as well.
            float share = (i + 0.5f) / 5f, y = float.Lerp(1.2f, Roof, share), z = Half + 0.06f - 0.16f * share;
            mesh.Tube(steel, new(0.72f, y, z), new(1f, y, z), 0.013f, 0.013f, 5);
        }

        // Takes left and right as smaller and larger X and lists the corners from the right, which
        // turns the quad to the rear.
        void Field(Paint paint, float left, float right, float low, float high, float z) => mesh.Quad(paint, new(right, low, z), new(left, low, z), new(left, high, z), new(right, high, z), 9f);
    }

    /// <summary>A blue chin with a grille, round lamps in dark rims, wipers.</summary>
    private static void Face(MeshBuilder mesh, Color blue)
    {
        const float Z = -Half - 0.012f;
        Paint dark = Paint.Plain("2C2C32"), steel = Paint.Plain("C9C9C4");
        mesh.Box(Paint.Gloss(blue), new(-Wide + 0.07f, 0.46f, Z), new(Wide - 0.07f, 1.0f, -Half), Sides.OnWall);
        mesh.Box(Paint.Plain("F0B429"), new(-Wide + 0.07f, 1.04f, Z), new(Wide - 0.07f, 1.1f, -Half), Sides.OnWall);
        // Each part of the grille begins where the one behind it ends: chin, dark plate, then
        // steel bars, stepping out towards negative Z.
        mesh.Box(dark, new(-0.4f, 0.58f, Z - 0.02f), new(0.4f, 0.92f, Z), Sides.OnWall);
        for (int i = 0; i < 4; i++)
        {
            mesh.Box(steel, new(-0.37f, 0.615f + 0.075f * i, Z - 0.035f), new(0.37f, 0.64f + 0.075f * i, Z - 0.02f), Sides.OnWall);
        }

        foreach (int side in (ReadOnlySpan<int>)[-1, 1])
        {
            Vector3 lamp = new(side * 0.76f, 0.75f, Z - 0.02f);
            mesh.Disc(dark, lamp, -Vector3.UnitZ, 0.19f, 14);
            // Moved 0.006 forward and made smaller, so the dark disc behind shows as a rim 0.045
            // wide.
            mesh.Disc(Paint.Plain("FFF3D0", 0.8f), lamp - Vector3.UnitZ * 0.006f, -Vector3.UnitZ, 0.145f, 14);
            mesh.Tube(dark, new(side * 0.12f, 1.33f, -Half + 0.02f), new(side * 0.66f, 1.72f, -Half + 0.17f), 0.012f, 0.008f, 4);
        }
    }

    /// <summary>Two leaves folded outwards, and behind them steps, a rail, a seat that is still free, and daylight from the other side.</summary>
    private static void Door(MeshBuilder mesh, float from, float to)
    {
        // The doorway is a painting on the closed side of the bus. X is its plane, and each layer
        // stands 0.003 further out than the last.
        const float X = Wide + 0.02f, Low = 0.34f, High = 2.2f, Layer = 0.003f, Light = 0.35f;
        Paint leaf = Paint.Gloss(Color.Parse("3A8FD6")), pane = Paint.Plain("B7DCE4"), rubber = Paint.Plain("2C2C32");
        float wide = to - from;
        // Ends one layer behind layer 0, so it shows only as an edge of 0.03 to 0.04 around the
        // picture.
        mesh.Box(rubber, new(Wide - 0.2f, Low - 0.03f, from - 0.03f), new(X - Layer, High + 0.04f, to + 0.03f), Sides.All);
        Field(0, "E9CB93", 0f, Low, 1f, High);
        Field(1, "F6E3B8", 0f, 1.95f, 1f, High);
        Field(1, "A9D3DE", 0.12f, 1.3f, 0.88f, 1.86f);
        Field(2, "DDF0F4", 0.2f, 1.42f, 0.42f, 1.86f);
        Field(2, "4F64A6", 0.3f, 0.98f, 0.86f, 1.52f);
        Field(3, "F2E6CC", 0.38f, 1.36f, 0.78f, 1.56f);
        Field(3, "3E5088", 0.26f, 0.98f, 0.9f, 1.1f);
        for (int i = 0; i < 3; i++)
        {
            // The three steps stack from 0.34 to 0.97, just under the seat, which begins at 0.98.
            // Each one's yellow edge covers its upper 0.045.
            float step = Low + 0.21f * i;
            Field(4, i % 2 == 0 ? "B08C6C" : "BF9A78", 0f, step, 1f, step + 0.21f);
            Field(5, "F6C443", 0f, step + 0.165f, 1f, step + 0.21f);
        }

        mesh.Tube(Paint.Plain("F6C443"), new(X + 0.02f, Low + 0.3f, from + wide * 0.16f), new(X + 0.02f, High - 0.02f, from + wide * 0.16f), 0.017f, 0.017f, 7);
        foreach (float z in (ReadOnlySpan<float>)[from, to])
        {
            // Rubber and pane are each 0.003 thicker on both faces than the piece they are set
            // into, so one box serves both sides of the leaf.
            mesh.Box(leaf, new(X, Low, z - 0.02f), new(X + 0.3f, High, z + 0.02f), Sides.All);
            mesh.Box(rubber, new(X + 0.035f, Low + 0.72f, z - 0.023f), new(X + 0.265f, High - 0.07f, z + 0.023f), Sides.All);
            mesh.Box(pane, new(X + 0.055f, Low + 0.75f, z - 0.026f), new(X + 0.245f, High - 0.1f, z + 0.026f), Sides.All);
        }

        void Field(int layer, string color, float left, float low, float right, float high)
        {
            // Left and right are shares of the door's width, not metres: for the front door 0.12
            // gives -2.55 + 0.85 * 0.12 = -2.448.
            float x = X + Layer * layer, start = from + wide * left, end = from + wide * right;
            mesh.Quad(Paint.Plain(Color.Parse(color), Light), new(x, low, start), new(x, low, end), new(x, high, end), new(x, high, start), 9f);
        }
    }
}
