/*
 * Builds cars and their like: wheels with a dished rim, the cabin, and what is painted on glass
 * and walls. Add calls these methods for the lines of a shape in their order, and solids as well
 * as paintings end up in the shared _solids. Cabin stores its lowest two outlines in _cabin, from
 * which OnCabin works out where a pane lies, so a cabin has to come before the glass on it. At the
 * far level the interiors, the words and the finer parts of wheels are left out.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>What only vehicles with a roof have: they fill a picture when somebody stands before one.</summary>
public sealed partial class VehicleBuilder
{
    /// <summary>Edges that are broken at least so far are so also a few steps away.</summary>
    private const float Bevelled = 0.03f;

    private const string Glass = "86B7C6", Sky = "B7DCE4", Shine = "E6F5F7";

    /// <summary>The lowest two outlines of the cabin: the glass stands between them.</summary>
    private (Outline Low, Outline High) _cabin;

    /// <summary>Whether one sits behind glass in it.</summary>
    private readonly bool _isCar = shape.Solids.Exists(static solid => solid.Line.Word == "pane");

    /// <summary>A tyre, a painted rim with holes, a bright hub. Nobody sees the inner side.</summary>
    private void CarWheel(VehicleLine line)
    {
        Vector2 axle = line.Has("front") ? shape.Front : shape.Rear;
        // The height of the axle is also the radius, so the wheel touches the ground at height
        // zero.
        float track = line.Value("x", 0f), radius = axle.X, half = line.Value("w", 0.09f), tyre = line.Value("tyre", 0.1f), inner = radius - tyre;
        int sides = Near ? 28 : Far ? 10 : 24, first = _solids.Facets.Count;
        var middle = new Vector3(track, axle.X, axle.Y);
        Use("K", line);
        // The profile starts at the outer side and ends at the tread, leaving the inner side open.
        _solids.Disc(middle, Vector3.UnitX, Far ? [new(inner, half), new(radius, half), new(radius, -half)] : [new(inner, half * 0.86f), new(inner + tyre * 0.6f, half), new(radius, half * 0.6f), new(radius, -half)], sides);
        Use(line.Text("rim", "S"), line);
        _solids.Disc(middle, Vector3.UnitX, Far ? [new(inner, half), new(0.001f, half * 0.7f)] : [new(inner, half * 0.86f), new(inner * 0.84f, half * 0.5f), new(inner * 0.42f, half * 0.72f), new(0f, half * 0.72f)], sides);
        if (!Far)
        {
            const int Holes = 8;
            // The plane of the holes has to lie before the rim. Their inner ends, at 0.62 - 0.12 =
            // 0.5 of the inner radius, meet the dish at about 0.678 of the half width, so 0.68
            // just clears it.
            var face = new PaintedSide(_solids, middle + new Vector3(half * 0.68f, -inner, -inner), middle + new Vector3(half * 0.68f, -inner, inner), middle + new Vector3(half * 0.68f, inner, inner), middle + new Vector3(half * 0.68f, inner, -inner)) { IsCoarse = !Near };
            for (int i = 0; i < Holes; i++)
            {
                (float sine, float cosine) = MathF.SinCos((i + 0.5f) * MathF.Tau / Holes);
                // On a painted side, places across count from the middle and heights from the
                // lower edge, so the axle lies at height inner. The half step puts the first hole
                // at 22.5 degrees.
                face.Oval(1, "3A3A42", cosine * inner * 0.62f, inner + sine * inner * 0.62f, inner * 0.12f, inner * 0.12f);
            }

            if (line.Value("arch", 0f) is > 0f and var body)
            {
                // The dark under the mudguard, as high as the wheel may spring.
                float wide = radius * 1.22f;
                var arch = new PaintedSide(_solids, new Vector3(body, radius, axle.Y - wide), new Vector3(body, radius, axle.Y + wide), new Vector3(body, radius + wide, axle.Y + wide), new Vector3(body, radius + wide, axle.Y - wide));
                VehicleGroup turning = _solids.Group;
                // The arch must not turn with the wheel, so it goes to the body. The old group
                // comes back afterwards for the hub, which does turn.
                _solids.Group = VehicleGroup.Body;
                // Of the oval only the first half turn is drawn, from the height of the axle
                // upward.
                arch.Oval(1, "232328", 0f, 0f, wide, wide, 0f, 0.5f);
                _solids.Group = turning;
            }

            Use("C", line);
            _solids.Disc(middle, Vector3.UnitX, [new(inner * 0.3f, half * 0.7f), new(inner * 0.26f, half * 1.02f), new(0f, half * 1.1f)], Near ? 14 : 8);
        }

        // Copies tyre, rim, holes, arch and hub to the other side, each with its group. A line for
        // a car wheel thus always stands for a pair.
        _solids.Mirror(first);
    }

    /// <summary>What one sits in: outlines from the bottom up, each from its rear end to its front end, at a height, half as wide.</summary>
    private void Cabin(VehicleLine line)
    {
        int steps = Far ? 1 : 3;
        float round = line.Value("r", 0.12f);
        // Four numbers for each outline: rear, front, height, half width. At least two outlines
        // are needed.
        Outline[] outlines = [.. line.Points.Select(static p => new Outline(p[0], p[1], p[2], p[3]))];
        _cabin = (outlines[0], outlines[1]);
        List<Vector3[]> rings = [.. outlines.Select(Ring)];
        _solids.Skin(rings, Middle(outlines[0]), Middle(outlines[^1]));
        _solids.Close();

        static Vector3 Middle(Outline outline) => new(0f, outline.High, (outline.Rear + outline.Front) / 2f);

        Vector3[] Ring(Outline outline)
        {
            // The same number of points in each ring, as Skin demands: 8 at the far level, 16
            // otherwise.
            var ring = new Vector3[4 * (steps + 1)];
            for (int i = 0; i < ring.Length; i++)
            {
                // Each corner takes a quarter turn, both its ends included. With three steps,
                // point 5 belongs to corner 1 and stands at (1 + 1/3) * 90 = 120 degrees, on the
                // front corner with negative X. Straight sides come about between the last point
                // of one corner and the first of the next.
                int corner = i / (steps + 1);
                (float sine, float cosine) = MathF.SinCos((corner + i % (steps + 1) / (float)steps) * MathF.PI / 2f);
                ring[i] = new Vector3((corner is 0 or 3 ? 1f : -1f) * (outline.Half - round) + cosine * round, outline.High, (corner < 2 ? outline.Front - round : outline.Rear + round) + sine * round);
            }

            return ring;
        }
    }

    /// <summary>Corners of glass that lies on the cabin, given flat: for a side as places ahead and heights, for front and rear as half widths and heights.</summary>
    private Vector3[] OnCabin(VehicleLine line)
    {
        // The distance by which glass stands off the cabin, so that the two surfaces do not
        // coincide.
        const float Before = 0.012f;
        (Outline low, Outline high) = _cabin;
        string on = line.Text("on");
        if (on == "side")
        {
            // Only for the side with positive X. A line with "both" gets the other one when Build
            // mirrors it.
            return [.. line.Points.Select(p => new Vector3(float.Lerp(low.Half, high.Half, Share(p[1])) + Before, p[1], p[0]))];
        }

        float side = on == "front" ? 1f : -1f;
        (Vector3 bottom, Vector3 top) = (Corner(line.Points[0]), Corner(line.Points[1]));
        // Two points are enough, for the lower and the upper edge, as front and rear are
        // symmetrical. The sign in Corner lets both begin at the lower left as seen from outside.
        return [bottom, bottom with { X = -bottom.X }, top with { X = -top.X }, top];

        // Between outlines at 0.9 and 1.4 a height of 1.15 gives 0.5, and the glass lies half way
        // between their widths or ends. A height above the second outline continues the same
        // slope.
        float Share(float height) => (height - low.High) / (high.High - low.High);

        Vector3 Corner(float[] p) => new(side * p[0], p[1], side > 0f ? float.Lerp(low.Front, high.Front, Share(p[1])) + Before * 1.5f : float.Lerp(low.Rear, high.Rear, Share(p[1])) - Before * 1.5f);
    }

    /// <summary>
    /// Glass in a rubber frame, and painted on it what one sees through it. Corners: lower left and right, upper right and left, as they are seen from outside.
    /// </summary>
    private void Pane(VehicleLine line)
    {
        const float Rubber = 0.03f;
        float glow = line.Value("lit", 0f), round = line.Value("r", 0.07f);
        Vector3[] corners = line.Text("on").Length > 0 ? OnCabin(line) : [line.Point(0), line.Point(1), line.Point(2), line.Point(3)];
        (Vector3 a, Vector3 b, Vector3 c, Vector3 d) = (corners[0], corners[1], corners[2], corners[3]);
        var frame = new PaintedSide(_solids, a, b, c, d) { IsCoarse = !Near };
        frame.Rounded(0, shape.ColorOf(line.Names[0], line), -frame.Wide / 2f, 0f, frame.Wide / 2f, frame.High, round);
        (float u, float v) = (Rubber / frame.Wide, Rubber / frame.High);
        // The glass is a smaller side within the frame, set in by the rubber on each edge. It
        // starts with number 1, as the frame has used 0.
        var glass = new PaintedSide(_solids, At(u, v), At(1f - u, v), At(1f - u, 1f - v), At(u, 1f - v)) { IsCoarse = !Near, Glow = glow, Air = Color.Parse(Glass), AirShare = 0.22f };
        float wide = glass.Wide / 2f, high = glass.High;
        // The radius shrinks by the width of the rubber, so that frame and glass keep the same
        // centre in their corners.
        glass.Rounded(1, Glass, -wide, 0f, wide, high, MathF.Max(0.01f, round - Rubber));
        glass.Shape(2, Color.Parse(Sky), false, new(-wide * 0.96f, high * 0.5f), new(wide * 0.96f, high * 0.36f), new(wide * 0.96f, high * 0.97f), new(-wide * 0.96f, high * 0.97f));
        if (Far)
        {
            return;
        }

        // Any other word leaves the inside empty; the sky and the streaks of light are painted all
        // the same.
        switch (line.Text("see", "seats"))
        {
            case "seats":
                int seats = line.Count("seats", 1);
                for (int i = 0; i < seats; i++)
                {
                    // The middle of each equal share of the width: two seats stand at minus and
                    // plus half of the half width.
                    Seat((i + 0.5f) / seats * 2f * wide - wide);
                }

                break;
            case "screen":
                Seat(-wide * 0.5f);
                Seat(wide * 0.5f);
                Dashboard(glass, -wide * 0.5f);
                break;
            case "bench":
                glass.Rounded(3, "C4573F", -wide * 0.94f, -0.05f, wide * 0.94f, high * 0.36f, 0.06f);
                for (int i = -1; i <= 1; i++)
                {
                    glass.Rounded(4, "F2E6CC", i * wide * 0.6f - 0.13f, high * 0.22f, i * wide * 0.6f + 0.13f, high * 0.46f, 0.04f);
                }

                break;
        }

        foreach ((float left, float thick) in (ReadOnlySpan<(float, float)>)[(-wide * 0.75f, 0.1f), (-wide * 0.75f + 0.16f, 0.035f)])
        {
            // The streaks start at 0.3 of the height and lean by 0.45 of the rest, so they shift
            // by 0.315 of the height up to the top.
            float from = high * 0.3f, lean = (high - from) * 0.45f;
            glass.Shape(8, Color.Parse(Shine), false, new(left, from), new(left + thick, from), new(left + thick + lean, high), new(left + lean, high));
        }

        if (line.Text("text") is { Length: > 0 } text)
        {
            // Over the sun strip at the upper edge.
            float strip = line.Value("size", 0.1f);
            glass.Box(9, shape.ColorOf(line.Text("strip", "A"), line), -wide, high - strip * 1.5f, wide, high);
            // The strip is one and a half letters high and the text starts a quarter above its
            // lower edge, which leaves a quarter above it too. Underscores in the shape file stand
            // for spaces.
            SignWriter.Write(glass, 10, text.Replace('_', ' '), high - strip * 1.25f, strip, shape.ColorOf(line.Text("ink", "W"), line));
        }

        // First along the lower and the upper edge, then between both, so that it also fits panes
        // that are narrower at the top.
        Vector3 At(float across, float up) => Vector3.Lerp(Vector3.Lerp(a, b, across), Vector3.Lerp(d, c, across), up);

        void Seat(float x)
        {
            glass.Rounded(3, "5F6FA8", x - 0.2f, -0.05f, x + 0.2f, high * 0.52f, 0.06f);
            glass.Rounded(4, "F2E6CC", x - 0.12f, high * 0.34f, x + 0.12f, high * 0.6f, 0.04f);
        }
    }

    /// <summary>A steering wheel, a mirror with something lucky on a string, and what lies before the glass since the last journey.</summary>
    private static void Dashboard(PaintedSide glass, float wheel)
    {
        const string Dark = "33323C";
        float wide = glass.Wide / 2f, high = glass.High;
        glass.Box(5, "8C6E58", -wide, 0f, wide, 0.09f);
        glass.Box(6, "B08C6C", -wide, 0.075f, wide, 0.1f);
        for (int i = 0; i < 8; i++)
        {
            // Only the upper half of the wheel, in eight strokes, as the rest would lie behind the
            // dashboard.
            glass.Stroke(6, Dark, On(i / 8f), On((i + 1) / 8f), 0.032f);
        }

        glass.Rounded(5, "F4F0E6", wide * 0.25f, 0.09f, wide * 0.25f + 0.2f, 0.17f, 0.015f);
        glass.Shape(6, Color.White, false, new(wide * 0.25f + 0.06f, 0.17f), new(wide * 0.25f + 0.14f, 0.17f), new(wide * 0.25f + 0.16f, 0.23f), new(wide * 0.25f + 0.05f, 0.21f));
        glass.Oval(6, "E0A32E", wide * 0.72f, 0.15f, 0.055f, 0.07f);
        float mirror = high * 0.74f;
        glass.Rounded(5, Dark, -0.13f, mirror, 0.13f, mirror + 0.07f, 0.02f);
        glass.Stroke(5, Dark, new(0.03f, mirror), new(0.03f, mirror - 0.13f), 0.008f);
        glass.Oval(6, "E0452F", 0.03f, mirror - 0.16f, 0.035f, 0.042f);

        Vector2 On(float share)
        {
            (float sine, float cosine) = MathF.SinCos(share * MathF.PI);
            // At half the way this is 0.24 high, straight above the middle of the wheel: 0.09 for
            // the edge of the dashboard and 0.15 for the rim.
            return new Vector2(wheel + cosine * 0.18f, 0.09f + sine * 0.15f);
        }
    }

    /// <summary>What the owner wants to tell the world. The first point is the middle of the lower edge, the second one the way in which it is read.</summary>
    private void Words(VehicleLine line)
    {
        if (Far)
        {
            return;
        }

        const float Half = 3f;
        float size = line.Value("size", 0.15f);
        // The side is only a carrier, six long, so that the text finds room. It begins one letter
        // below the given point, which brings the baseline, one letter up, back to the height of
        // that point. The length of the second point does not matter.
        Vector3 middle = line.Point(0), along = Maths.Normalize(line.Point(1)) * Half, low = -Vector3.UnitY * size, high = Vector3.UnitY * (size * 2f);
        var side = new PaintedSide(_solids, middle - along + low, middle + along + low, middle + along + high, middle - along + high);
        SignWriter.Write(side, 0, line.Text("text").Replace('_', ' '), size, size, shape.ColorOf(line.Names[0], line), line.Text("shadow") is { Length: > 0 } shadow ? shape.ColorOf(shadow, line) : "");
    }

    /// <summary>The sea at home, as somebody painted it who drives far away from it. Corners as for glass.</summary>
    private void Painting(VehicleLine line)
    {
        var side = new PaintedSide(_solids, line.Point(0), line.Point(1), line.Point(2), line.Point(3)) { IsCoarse = !Near };
        float wide = side.Wide / 2f, high = side.High, sea = high * 0.36f;
        // At the far level this one colour stands for the whole picture.
        side.Box(0, "F7B54A", -wide, 0f, wide, high);
        if (Far)
        {
            return;
        }

        side.Box(1, "EE7B3C", -wide, high * 0.72f, wide, high);
        // Half an oval whose centre lies on the horizon, a sun that has half set. The sea follows
        // with a higher number.
        side.Oval(2, "FFE9A0", 0.1f * wide, sea, high * 0.34f, high * 0.34f, 0f, 0.5f);
        side.Shape(2, Color.Parse("8A5A8C"), false, new(-wide, sea), new(-wide * 0.1f, sea), new(-wide * 0.42f, high * 0.74f), new(-wide * 0.56f, high * 0.78f));
        side.Shape(2, Color.Parse("6E4A80"), false, new(-wide, sea), new(-wide * 0.4f, sea), new(-wide * 0.82f, high * 0.6f), new(-wide, high * 0.56f));
        side.Box(3, "2E8FA6", -wide, 0f, wide, sea);
        for (int i = 0; i < 3; i++)
        {
            // The glints grow wider and move down towards the viewer: the first spans 0.18 of the
            // half width, the third 0.48.
            side.Box(4, "FFE9A0", wide * (0.02f - 0.08f * i), sea * (0.72f - 0.26f * i), wide * (0.2f + 0.07f * i), sea * (0.8f - 0.26f * i));
        }

        side.Shape(5, Color.Parse("7A3B2E"), false, new(-wide * 0.5f, sea * 0.5f), new(-wide * 0.12f, sea * 0.5f), new(-wide * 0.04f, sea * 0.86f), new(-wide * 0.58f, sea * 0.86f));
        side.Shape(5, Color.Parse("F6F0E2"), false, new(-wide * 0.3f, sea * 0.9f), new(-wide * 0.06f, sea * 0.9f), new(-wide * 0.3f, high * 0.74f));
        side.Stroke(5, "3E2A38", new(wide * 0.8f, 0f), new(wide * 0.66f, high * 0.72f), 0.022f);
        foreach ((float x, float y) in (ReadOnlySpan<(float, float)>)[(-0.2f, 0.02f), (-0.13f, -0.17f), (0.2f, 0.06f), (0.15f, -0.13f), (-0.05f, 0.16f), (0.1f, 0.17f)])
        {
            var top = new Vector2(wide * 0.66f, high * 0.72f);
            // Each leaf is a narrow shape from the crown to its tip. Its middle is lifted above
            // the straight line, which makes the leaf droop.
            Vector2 tip = top + new Vector2(x, y) * (high * 1.5f), bend = (top + tip) / 2f + new Vector2(0f, high * 0.07f);
            side.Shape(6, Color.Parse("2F6B46"), false, top, bend - new Vector2(0f, high * 0.045f), tip, bend + new Vector2(0f, high * 0.03f));
        }
    }

    private readonly record struct Outline(float Rear, float Front, float High, float Half);
}
