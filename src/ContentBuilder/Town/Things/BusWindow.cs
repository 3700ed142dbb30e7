/*
 * Paints a small flat scene onto a window given by its four corners. Fill lays down the
 * background, then the figures for one Guest, then the curtains. Seat, Body, Face and the simple
 * forms all end in Shape, which splits an outline into triangles and sends each corner through At
 * to its place in the world. A layer number moves a form out from the glass, so the higher layer
 * covers the lower, whatever the order of the calls. The struct only holds the corners and the
 * builder; the result goes into the mesh.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>What one sees through a bus's windows: seats, curtains with a fringe, and who waits for it to leave. Painted flat on the glass, in metres from the middle of its lower edge.</summary>
public readonly struct BusWindow(MeshBuilder mesh, Vector3 lowLeft, Vector3 lowRight, Vector3 highRight, Vector3 highLeft)
{
    private const float Layer = 0.0025f, Light = 0.5f;

    private static readonly Color Air = Color.Parse("8FB3BE"), Skin = Color.Parse("B9794C"), Hair = Color.Parse("2A2226"), Cream = Color.Parse("F6EEDC"), Red = Color.Parse("C8443A"), Dark = Color.Parse("3A2E36"), Cloth = Color.Parse("E8A23A"), Curtain = Color.Parse("3F7F88");

    /// <summary>
    /// The step from one layer to the next, at right angles to the glass. Its direction comes from
    /// the order of the corners: swapping left and right would send the layers to the other side.
    /// The corners must span an area, since normalizing a zero vector gives no usable direction.
    /// </summary>
    private readonly Vector3 _away = Vector3.Normalize(Vector3.Cross(highLeft - lowLeft, lowRight - lowLeft)) * Layer;

    /// <summary>
    /// Measured on the lower edge only, as High is on the left edge only. In a window that is not a
    /// rectangle, At stretches the picture to fit the other edges.
    /// </summary>
    private float Wide => (lowRight - lowLeft).Length();

    private float High => (highLeft - lowLeft).Length();

    public enum Guest
    {
        Sleeper,
        Reader,
        Hen,
        Soles,
        /// <summary>
        /// Has no case of its own in Fill; the default draws two empty seats.
        /// </summary>
        Nobody,
        Driver,
        LastRow,
    }

    public void Fill(Guest guest)
    {
        // The local wide is half the window, so X runs from -wide to wide, while the property Wide
        // is the whole.
        float wide = Wide / 2f, high = High;
        Box(0, "566C74", -wide, 0f, wide, high);
        // Leaves the darker layer 0 visible as a border and as the whole strip below 0.3.
        Box(1, "B4D6DE", -wide + 0.07f, 0.3f, wide - 0.07f, high - 0.08f);
        Slant(2, "DDF0F4", -wide * 0.55f, 0.16f, 0.3f, high - 0.08f);
        // Starts 0.24 further along than the first streak, which is 0.16 wide, so 0.08 of pane
        // stays between them.
        Slant(2, "DDF0F4", -wide * 0.55f + 0.24f, 0.05f, 0.3f, high - 0.08f);
        switch (guest)
        {
            case Guest.Sleeper:
                Seat(-0.26f);
                Seat(0.26f);
                // Body and head are placed at 0.2 and 0.3, not at the seat's 0.26, which makes the
                // sleeper lean.
                Body(0.2f, Color.Parse("3F8F6B"));
                Oval(6, Skin, 0.3f, 0.6f, 0.135f, 0.15f);
                Oval(7, Hair, 0.32f, 0.67f, 0.15f, 0.1f);
                Line(8, 0.2f, 0.6f, 0.26f, 0.585f);
                Line(8, 0.31f, 0.585f, 0.37f, 0.6f);
                Oval(8, Dark, 0.285f, 0.52f, 0.028f, 0.034f);
                break;
            case Guest.Reader:
                Seat(0f);
                Body(0f, Color.Parse("35547F"));
                Oval(6, Hair, 0f, 0.68f, 0.15f, 0.14f);
                // The paper at layer 7 hides the lower half of the head at layer 6. Print and fold
                // lie on 8, and the holes and eyes need 9 to 11 to stay above them.
                Box(7, "F2EBD8", -0.33f, 0.2f, 0.33f, 0.68f);
                Box(8, "6A5A5A", -0.004f, 0.2f, 0.004f, 0.68f);
                Box(8, "3A2E36", -0.29f, 0.6f, -0.05f, 0.64f);
                for (int i = 0; i < 5; i++)
                {
                    Box(8, "A8A090", -0.29f, 0.26f + 0.05f * i, -0.05f, 0.275f + 0.05f * i);
                    Box(8, "A8A090", 0.05f, 0.26f + 0.05f * i, 0.29f, 0.275f + 0.05f * i);
                }

                // He reads with two holes in it.
                foreach (float x in (ReadOnlySpan<float>)[-0.075f, 0.075f])
                {
                    Oval(9, Dark, x, 0.565f, 0.042f, 0.034f);
                    Oval(10, Cream, x, 0.565f, 0.033f, 0.026f);
                    Oval(11, Dark, x + 0.012f, 0.565f, 0.014f, 0.017f);
                }

                Oval(9, Skin, -0.33f, 0.42f, 0.045f, 0.06f);
                Oval(9, Skin, 0.33f, 0.42f, 0.045f, 0.06f);
                break;
            case Guest.Hen:
                Seat(-0.24f);
                Seat(0.26f);
                Body(-0.22f, Color.Parse("8E3B63"));
                Oval(6, Color.Parse("D97BA0"), -0.22f, 0.59f, 0.175f, 0.2f);
                Oval(7, Skin, -0.22f, 0.59f, 0.11f, 0.13f);
                Face(-0.22f, 0.6f);
                Oval(6, Cream, 0.26f, 0.34f, 0.17f, 0.13f);
                Oval(7, Cream, 0.18f, 0.5f, 0.065f, 0.13f);
                // On a lower layer than the head, so only the part of the comb above it is seen.
                Oval(6, Red, 0.18f, 0.645f, 0.05f, 0.035f);
                Oval(8, Dark, 0.165f, 0.56f, 0.014f, 0.016f);
                Shape(8, Cloth, [new(0.125f, 0.56f), new(0.06f, 0.535f), new(0.125f, 0.515f)]);
                break;
            case Guest.Soles:
                // Covers the whole window, so nothing of the pane and its streaks remains behind
                // the soles.
                Box(3, "CFAE78", -wide, 0f, wide, high);
                // The last slat may begin just short of wide - 0.04 and so end up to 0.005 past
                // the edge, where At holds it back.
                for (float x = -wide + 0.05f; x < wide - 0.04f; x += 0.13f)
                {
                    Box(4, "B08E58", x, 0f, x + 0.045f, high);
                }

                foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
                {
                    float x = 0.14f * side;
                    Oval(5, Skin, x, 0.3f, 0.07f, 0.17f);
                    Oval(6, Color.Parse("D9A07A"), x, 0.23f, 0.045f, 0.07f);
                    for (int toe = 0; toe < 5; toe++)
                    {
                        // Side mirrors the row: on the right foot the largest toe is at 0.08 and
                        // the smallest at 0.192, so the large ones of both feet face each other.
                        Oval(6, Skin, x + side * (0.028f * toe - 0.06f), 0.5f - 0.012f * toe, 0.024f - 0.002f * toe, 0.03f - 0.002f * toe);
                    }
                }

                break;
            case Guest.Driver:
                // He has pulled his cap down until somebody wants to leave.
                Seat(-0.55f);
                // Seats this far out need a half width of 0.78 to show whole, and those of the
                // last row need 0.85; in a narrower window At presses them against the edge.
                Seat(0.55f);
                Body(-0.55f, Color.Parse("6F8FA8"));
                Oval(6, Skin, -0.55f, 0.6f, 0.135f, 0.155f);
                Oval(7, Color.Parse("35547F"), -0.55f, 0.7f, 0.155f, 0.09f);
                Box(8, "2B3F60", -0.71f, 0.61f, -0.39f, 0.65f);
                Line(8, -0.6f, 0.52f, -0.5f, 0.52f);
                break;
            case Guest.LastRow:
                foreach (float x in (ReadOnlySpan<float>)[-0.62f, 0f, 0.62f])
                {
                    Seat(x);
                }

                // From behind two are hair only. The third has had enough of looking ahead.
                Oval(6, Hair, -0.62f, 0.56f, 0.14f, 0.16f);
                Oval(5, Color.Parse("D9D4CC"), 0.62f, 0.55f, 0.14f, 0.15f);
                Oval(6, Skin, 0f, 0.5f, 0.16f, 0.165f);
                Oval(7, Hair, 0f, 0.61f, 0.165f, 0.085f);
                Face(0f, 0.5f);
                Oval(9, Dark, 0f, 0.42f, 0.055f, 0.026f);
                Oval(10, Color.Parse("E8707A"), 0f, 0.385f, 0.032f, 0.05f);
                foreach (float x in (ReadOnlySpan<float>)[-0.27f, 0.27f])
                {
                    Oval(6, Skin, x, 0.36f, 0.05f, 0.055f);
                    for (int finger = 0; finger < 4; finger++)
                    {
                        // Subtracting 1.5 centres the four fingers on the hand, at -0.045, -0.015,
                        // 0.015 and 0.045.
                        Oval(6, Skin, x + 0.03f * (finger - 1.5f), 0.44f, 0.013f, 0.04f);
                    }
                }

                break;
            default:
                Seat(-0.26f);
                Seat(0.26f);
                break;
        }

        // The curtains use layers 12 to 14, so a figure has to stay at 11 or below to remain
        // behind them.
        Curtains(wide, high);
    }

    /// <summary>Tied back at both ends, under a fringe that swings in every bend.</summary>
    private void Curtains(float wide, float high)
    {
        foreach (float side in (ReadOnlySpan<float>)[-1f, 1f])
        {
            float end = side * wide;
            // A curtain is 0.2 wide at the top, 0.06 at the tie and 0.13 at the bottom. That waist
            // is a dent, which Shape cannot draw, so the curtain is made of two pieces that meet
            // at 0.45 of the height.
            Shape(12, Curtain, [new(end, high), new(end, high * 0.45f), new(end - side * 0.06f, high * 0.45f), new(end - side * 0.2f, high)]);
            Shape(12, Curtain, [new(end, high * 0.45f), new(end, 0f), new(end - side * 0.13f, 0f), new(end - side * 0.06f, high * 0.45f)]);
            Shape(13, Curtain * 0.72f, [new(end - side * 0.06f, high), new(end - side * 0.02f, high * 0.47f), new(end - side * 0.035f, high * 0.47f), new(end - side * 0.11f, high)]);
            Shape(13, Cloth, [new(end, high * 0.48f), new(end, high * 0.43f), new(end - side * 0.075f, high * 0.43f), new(end - side * 0.075f, high * 0.48f)]);
        }

        Shape(14, Cloth, [new(-wide, high), new(-wide, high - 0.06f), new(wide, high - 0.06f), new(wide, high)]);
        // A half width of 0.5 gives 7 tips, each about 0.14 wide. Below 0.07 there are none, and
        // the loop with its division is not entered.
        int tips = (int)(wide / 0.07f);
        for (int i = 0; i < tips; i++)
        {
            float left = -wide + 2f * wide * i / tips, right = -wide + 2f * wide * (i + 1) / tips;
            Shape(14, Cloth * 0.86f, [new(left, high - 0.06f), new((left + right) / 2f, high - 0.14f), new(right, high - 0.06f)]);
        }
    }

    private void Seat(float x)
    {
        Box(3, "54587A", x - 0.23f, 0f, x + 0.23f, 0.4f);
        Box(4, "EFE4CC", x - 0.15f, 0.27f, x + 0.15f, 0.41f);
    }

    private void Body(float x, Color shirt)
    {
        // Six corners without a dent, on layer 5 to cover the seat's 3 and 4.
        Shape(5, shirt, [new(x - 0.25f, 0f), new(x + 0.25f, 0f), new(x + 0.22f, 0.34f), new(x + 0.09f, 0.43f), new(x - 0.09f, 0.43f), new(x - 0.22f, 0.34f)]);
        Box(5, "A86C42", x - 0.05f, 0.41f, x + 0.05f, 0.48f);
    }

    private void Face(float x, float y)
    {
        Oval(8, Dark, x - 0.05f, y + 0.015f, 0.017f, 0.022f);
        Oval(8, Dark, x + 0.05f, y + 0.015f, 0.017f, 0.022f);
        Line(8, x - 0.03f, y - 0.065f, x + 0.03f, y - 0.065f);
    }

    /// <summary>
    /// The thickness of 0.012 is measured upwards, so a steep line turns out thinner and an upright
    /// one has no area.
    /// </summary>
    private void Line(int layer, float x0, float y0, float x1, float y1) => Shape(layer, Dark, [new(x0, y0 - 0.006f), new(x1, y1 - 0.006f), new(x1, y1 + 0.006f), new(x0, y0 + 0.006f)]);

    private void Box(int layer, string color, float left, float low, float right, float high) => Shape(layer, Color.Parse(color), [new(left, low), new(right, low), new(right, high), new(left, high)]);

    /// <summary>The sky lies aslant in the glass.</summary>
    private void Slant(int layer, string color, float left, float wide, float low, float high) => Shape(layer, Color.Parse(color), [new(left, low), new(left + wide, low), new(left + wide + 0.22f, high), new(left + 0.22f, high)]);

    private void Oval(int layer, Color color, float x, float y, float wide, float high)
    {
        // Wide and high are radii. Only wide decides the number of corners: a head of 0.135 gets
        // 20, a hand of 0.05 gets 12, a toe of 0.024 gets 7.
        int corners = wide > 0.1f ? 20 : wide > 0.03f ? 12 : 7;
        Span<Vector2> outline = stackalloc Vector2[corners];
        for (int i = 0; i < corners; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / corners);
            outline[i] = new Vector2(x + cos * wide, y + sin * high);
        }

        Shape(layer, color, outline);
    }

    /// <summary>Without dents, in either direction. Whatever would reach over the frame ends there.</summary>
    private void Shape(int layer, Color color, ReadOnlySpan<Vector2> outline)
    {
        Vector2 a = outline[0], b = outline[1], c = outline[2];
        // The sign of this cross product tells which way round the outline runs. The mirrored
        // curtains need it: the left one gives a positive value and the right one a negative, and
        // swapping two corners below makes both face the same way. The first three points must
        // exist and not lie on one line.
        bool isTurned = (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X) < 0f;
        // Mixing in 28 percent of Air dulls every colour as if seen through the glass.
        var paint = Paint.Plain(Color.Lerp(color, Air, 0.28f), Light);
        for (int i = 1; i + 1 < outline.Length; i++)
        {
            // A fan from the first corner, which fills the outline correctly only if it has no
            // dents.
            mesh.Triangle(paint, At(a, layer), At(outline[isTurned ? i + 1 : i], layer), At(outline[isTurned ? i : i + 1], layer));
        }
    }

    private Vector3 At(Vector2 at, int layer)
    {
        // With Wide at 1.2, an X of 0.3 becomes u = 0.75. A point outside is moved onto the edge,
        // not cut off, so a form reaching over is flattened there.
        float u = Math.Clamp(at.X / Wide + 0.5f, 0f, 1f), v = Math.Clamp(at.Y / High, 0f, 1f);
        return Vector3.Lerp(Vector3.Lerp(lowLeft, lowRight, u), Vector3.Lerp(highLeft, highRight, u), v) + _away * layer;
    }
}
