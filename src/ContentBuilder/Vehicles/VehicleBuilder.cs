/*
 * Turns the lines of a shape into facets at one level of detail. Build goes through the solids in
 * their order, skips those not meant for the level, sets the group and calls Add, which chooses a
 * method by the word of the line. Use sets the paint, and sometimes the group, for what _solids
 * receives next, so it comes before each piece in a new colour. Symmetrical things are built on
 * the side with positive X and then mirrored from a count of facets noted beforehand. The near
 * level is the richest; the others take fewer sides and steps.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>Builds one vehicle in one level of detail, solid by solid.</summary>
public sealed partial class VehicleBuilder(VehicleShape shape, Detail detail)
{
    /// <summary>
    /// A near count from which the middle level allows up to 14 sides instead of 10.
    /// </summary>
    private const int Large = 20;

    private readonly SolidBuilder _solids = new();

    private bool Near => detail == Detail.Near;

    private bool Far => detail == Detail.Far;

    public static IReadOnlyList<SolidBuilder.Facet> Build(VehicleShape shape, Detail detail)
    {
        var builder = new VehicleBuilder(shape, detail);
        foreach ((VehicleGroup group, VehicleLine line) in shape.Solids)
        {
            // "far" limits a line to the far level, "near" to the near one, and "mid" keeps it out
            // of the far one; without any of them it is built at all levels. If several are
            // present, the first in this order decides.
            if (line.Has("far") ? detail == Detail.Far : line.Has("near") ? detail == Detail.Near : !line.Has("mid") || detail != Detail.Far)
            {
                int first = builder._solids.Facets.Count;
                // Set anew for each line, as Use may have changed it during the one before.
                builder._solids.Group = group;
                builder.Add(line);
                if (line.Has("both"))
                {
                    // Methods that mirror by themselves, such as those for blinkers, pegs, forks
                    // and bars, need no "both": it would copy both halves once more.
                    builder._solids.Mirror(first);
                }
            }
        }

        return builder._solids.Facets;
    }

    private void Add(VehicleLine line)
    {
        switch (line.Word)
        {
            case "loft":
                Use(line);
                Loft(line);
                break;
            case "tube":
                Use(line);
                // Without "to" the tube keeps its radius over the whole length. Only the near
                // level smooths the line.
                _solids.Tube([.. Outlines.Refine(line.Points, line.Has("smooth") && Near ? 3 : 0).Select(p => new Vector3(p[0], p[1], p[2]))], line.Value("r", 0.02f), line.Value("to", line.Value("r", 0.02f)), Sides(line.Count("n", 6)));
                break;
            case "band":
                Use(line);
                Band(line);
                break;
            case "plate":
                Use(line);
                // Bevel and bulge are left out below the near level, where the plate has flat
                // faces and sharp edges.
                _solids.Plate([.. Outlines.Refine(line.Points, line.Has("smooth") && Near ? 1 : 0, true).Select(p => new Vector2(p[0], p[1]))], line.Value("x", 0f), line.Value("w", 0.01f), Near ? line.Value("bev", 0.005f) : 0f, Near ? line.Value("bulge", 0f) : 0f);
                break;
            case "box":
                Use(line);
                // The second point is the whole size of a box, while a ball takes half sizes. A
                // car keeps a bevel at the middle level too if the line asks for at least 0.03;
                // the usual 0.008 appears only near.
                _solids.Box(line.Point(0), line.Point(1), Near || (_isCar && !Far && line.Value("b", 0f) >= Bevelled) ? line.Value("b", 0.008f) : 0f, Maths.Turn(line.Value("yaw", 0f), line.Value("pitch", 0f)));
                break;
            case "ball":
                Use(line);
                _solids.Ball(line.Point(0), line.Point(1), Sides(line.Count("n", 8)));
                break;
            case "disc":
                Use(line);
                // The first point is the middle. The others are pairs of radius and offset along
                // the axis, which is X unless the line says otherwise.
                _solids.Disc(line.Point(0), line.Text("axis", "x") switch { "y" => Vector3.UnitY, "z" => Vector3.UnitZ, _ => Vector3.UnitX }, [.. line.Points.Skip(1).Select(p => new Vector2(p[0], p[1]))], Sides(line.Count("n", 12)));
                break;
            case "fender":
                Use(line);
                Fender(line);
                break;
            // Has to stand before the plain wheel, which would take cars as well.
            case "wheel" when _isCar:
                CarWheel(line);
                break;
            case "wheel":
                Wheel(line);
                break;
            case "cabin":
                Use(line);
                Cabin(line);
                break;
            case "pane":
                Pane(line);
                break;
            case "words":
                Words(line);
                break;
            case "painting":
                Painting(line);
                break;
            case "fork":
                Fork(line);
                break;
            case "bar":
                Bar(line);
                break;
            case "lamp":
                Lamp(line);
                break;
            case "blink":
                int first = _solids.Facets.Count;
                Vector3 at = line.Point(0);
                Use("O", line);
                _solids.Ball(at, new Vector3(0.026f, 0.016f, 0.018f), 6);
                Use("K", line);
                // The stem runs inward from the lamp to 0.45 of its distance from the middle
                // plane.
                _solids.Tube([at, at with { X = at.X * 0.45f }], 0.007f, 0.007f, 4);
                _solids.Mirror(first);
                break;
            case "tag":
                // Here "tag" leads to the number plate, while the word "plate" above is a flat
                // piece cut along an outline.
                Plate(line);
                break;
            case "spring":
                Spring(line);
                break;
            case "engine":
                Engine(line);
                break;
            case "peg":
                int start = _solids.Facets.Count;
                Use("K", line);
                _solids.Tube([shape.Foot + new Vector3(-0.075f, -0.022f, 0f), shape.Foot + new Vector3(0.04f, -0.022f, 0f)], 0.013f, 0.013f, 6);
                _solids.Mirror(start);
                break;
            default:
                // A misspelt word stops the build instead of leaving a hole in the vehicle.
                throw line.Fault($"nobody can build '{line.Word}'.");
        }
    }

    /// <summary>What is round and large shows its corners first.</summary>
    private int Sides(int near) => Near || (_isCar && !Far) ? near : Far ? Math.Clamp(near / 2, 4, 6) : Math.Clamp(near * 3 / 4, 4, near >= Large ? 14 : 10);

    private void Use(VehicleLine line) => Use(line.Names.Count > 0 ? line.Names[0] : "K", line);

    private void Use(string color, VehicleLine line)
    {
        // Red on the body moves to the brake lamp, which is stored as a mesh of its own, and the
        // next colour in the same line moves back to the body. Red on a group that steers or turns
        // stays there.
        _solids.Group = color == "R" && _solids.Group == VehicleGroup.Body ? VehicleGroup.BrakeLamp : _solids.Group == VehicleGroup.BrakeLamp ? VehicleGroup.Body : _solids.Group;
        // Shine and glow depend on the letter given, not on the colour it stands for in the shape.
        // G and R therefore glow whatever they are mapped to.
        _solids.Paint = new VehiclePaint(Color.Parse(shape.ColorOf(color, line)), color is not ("K" or "T" or "D" or "P"), color switch { "G" => 1f, "R" => 0.55f, _ => 0f });
    }

    private void Loft(VehicleLine line)
    {
        const float UsualRound = 0.35f;
        int sides = Near ? line.Count("n", 12) : Sides(line.Count("n", 12));
        // The exponent of a rounded rectangle: p = 2 gives an ellipse, and larger values fill the
        // corners. With the usual 2.5 the power is 0.8, and a point at 45 degrees reaches 0.76 of
        // the half size instead of 0.71.
        float power = 2f / line.Value("p", 2.5f), x = line.Value("x", 0f);
        bool isUpright = line.Has("up");
        // Each station holds the place ahead, the height, half the width and half the height of a
        // cross section. Upright lofts are never refined, so their stations stay as given.
        List<float[]> stations = Outlines.Refine(line.Points, isUpright || Far ? 0 : Near ? line.Count("sub", 2) : shape.IsTraffic || line.Has("A") ? 1 : 0);
        var rings = new List<Vector3[]>();
        Vector2 first = Along(0), last = Along(stations.Count - 1);
        float from = Round(stations[0]), to = Round(stations[^1]);
        if (!Far)
        {
            // An extra ring at 0.72 of both the distance and the size lies close to a quarter
            // circle and makes the end round. At the far level the end is a plain cone up to the
            // tip.
            rings.Add(Ring(stations[0], first, -from * 0.72f, 0.72f));
        }

        for (int i = 0; i < stations.Count; i++)
        {
            rings.Add(Ring(stations[i], Along(i), 0f, 1f));
        }

        if (!Far)
        {
            rings.Add(Ring(stations[^1], last, to * 0.72f, 0.72f));
        }

        _solids.Skin(rings, Middle(stations[0], first, -from), Middle(stations[^1], last, to));
        _solids.Close();

        // Direction of the path in the side view, from the neighbours of a station. It takes two
        // stations to have one.
        Vector2 Along(int i) => Maths.Normalize(new Vector2(stations[Math.Min(i + 1, stations.Count - 1)][0] - stations[Math.Max(i - 1, 0)][0], stations[Math.Min(i + 1, stations.Count - 1)][1] - stations[Math.Max(i - 1, 0)][1]));

        // How far an end stands out: by default 0.35 of the smaller half size, so that thin ends
        // stay short.
        float Round(float[] station) => isUpright ? 0.02f : line.Value("round", MathF.Min(station[2], station[3]) * UsualRound);

        Vector3 Middle(float[] station, Vector2 along, float ahead) => new(x, station[1] + (isUpright ? 0f : along.Y * ahead), station[0] + (isUpright ? MathF.Sign(along.X) * ahead : along.X * ahead));

        Vector3[] Ring(float[] station, Vector2 along, float ahead, float share)
        {
            // A ring usually stands square to the path and leans with it. An upright one remains
            // vertical, and its ends are pushed out only ahead or back.
            Vector3 middle = Middle(station, along, ahead), up = isUpright ? Vector3.UnitY : new Vector3(0f, along.X, -along.Y);
            var ring = new Vector3[sides];
            for (int side = 0; side < sides; side++)
            {
                (float sine, float cosine) = MathF.SinCos((side + 0.5f) * MathF.Tau / sides);
                // The power works on the bare amount and the sign returns afterwards, as a
                // negative number has no such power. The half step gives four sides a flat top
                // instead of an edge.
                ring[side] = middle + Vector3.UnitX * (MathF.Sign(cosine) * MathF.Pow(MathF.Abs(cosine), power) * station[2] * share) + up * (MathF.Sign(sine) * MathF.Pow(MathF.Abs(sine), power) * station[3] * share);
            }

            return ring;
        }
    }

    /// <summary>Straps and brims: flat, and facing away from what they lie round.</summary>
    private void Band(VehicleLine line)
    {
        float thick = line.Value("h", 0.002f);
        // The first point is not on the band: it is the place that the band lies round. It must
        // not be in line with a stretch of the band, or no direction across could be found.
        Vector3 inside = line.Point(0);
        List<float[]> stations = Outlines.Refine(line.Points[1..], Near ? line.Count("sub", 2) : 0);
        var rings = new List<Vector3[]>();
        for (int i = 0; i < stations.Count; i++)
        {
            Vector3 at = At(i), along = At(Math.Min(i + 1, stations.Count - 1)) - At(Math.Max(i - 1, 0));
            // The second cross product leaves the part of the way from the inner point that is
            // square to the band, so outward really leads away from it.
            Vector3 across = Maths.Normalize(Vector3.Cross(along, at - inside)), outward = Maths.Normalize(Vector3.Cross(across, along)) * thick;
            across *= stations[i][3];
            // Six points make a flat section, full width at the edges and thick over the inner
            // 0.8. Its whole thickness is twice the value of the line.
            rings.Add([at - across, at - across * 0.8f + outward, at + across * 0.8f + outward, at + across, at + across * 0.8f - outward, at - across * 0.8f - outward]);
        }

        _solids.Skin(rings, At(0), At(stations.Count - 1));
        _solids.Close();

        Vector3 At(int i) => new(stations[i][0], stations[i][1], stations[i][2]);
    }

    private void Fender(VehicleLine line)
    {
        const float Thick = 0.006f;
        Vector2 axle = line.Text("at") == "rear" ? shape.Rear : shape.Front;
        // The tyre has the height of the axle as its radius, so by default the fender keeps 0.03
        // away from it. The angles count from straight up, positive ahead.
        float radius = line.Value("r", axle.X + 0.03f), half = line.Value("w", 0.05f), arch = line.Value("h", 0.01f), from = line.Value("from", -60f), to = line.Value("to", 60f);
        int steps = Near ? 9 : Far ? 4 : 6;
        var rings = new List<Vector3[]>();
        for (int i = 0; i <= steps; i++)
        {
            (float ahead, float up) = MathF.SinCos(float.Lerp(from, to, i / (float)steps) * Maths.DegreesToRadians);
            // The first four points are the outer side, whose edges hang down by the arch; the
            // last two are the underside.
            rings.Add([At(-half, radius - arch), At(-half * 0.5f, radius), At(half * 0.5f, radius), At(half, radius - arch), At(half * 0.5f, radius - Thick), At(-half * 0.5f, radius - Thick)]);

            Vector3 At(float x, float r) => new(x, axle.X + up * r, axle.Y + ahead * r);
        }

        // The ends are closed towards the middle between both edges.
        _solids.Skin(rings, (rings[0][0] + rings[0][3]) * 0.5f, (rings[^1][0] + rings[^1][3]) * 0.5f);
        _solids.Close();
    }

    private void Wheel(VehicleLine line)
    {
        Vector2 axle = line.Has("front") ? shape.Front : shape.Rear;
        float track = line.Value("x", 0f), radius = axle.X, half = line.Value("w", 0.05f), tyre = line.Value("tyre", 0.06f), inner = radius - tyre;
        float hub = line.Value("hub", 0.035f), hubHalf = line.Value("hubw", 0.05f);
        string kind = line.Text("kind", "cast"), rim = line.Text("rim", "S");
        int sides = Near ? line.Count("n", 20) : Far ? 8 : 18, first = _solids.Facets.Count;
        var middle = new Vector3(track, axle.X, axle.Y);
        Use("K", line);
        // Seen across the tread from one side to the other. The tyre stays open at the rim, which
        // covers the gap; nearer levels add points for a rounder section.
        Vector2[] profile = Far ? [new(inner, half), new(radius, half), new(radius, -half), new(inner, -half)]
            : !Near ? [new(inner, half * 0.75f), new(inner + tyre * 0.5f, half), new(radius, half * 0.3f), new(radius, -half * 0.3f), new(inner + tyre * 0.5f, -half), new(inner, -half * 0.75f)]
            : [new(inner, half * 0.75f), new(inner + tyre * 0.45f, half), new(radius - tyre * 0.12f, half * 0.72f), new(radius, 0f), new(radius - tyre * 0.12f, -half * 0.72f), new(inner + tyre * 0.45f, -half), new(inner, -half * 0.75f)];
        _solids.Disc(middle, Vector3.UnitX, profile, sides);
        if (Near && line.Value("knob", 0f) > 0f)
        {
            for (int i = 0; i < sides * 2; i++)
            {
                // Two blocks for each side of the tyre: with 20 sides there are 40, every 9
                // degrees from 4.5 on. They alternate between left and right of the middle.
                float angle = (i + 0.5f) * 180f / sides;
                Vector3 outward = Vector3.Transform(Vector3.UnitY, Maths.Turn(0f, angle));
                _solids.Box(middle + outward * (radius - 0.004f) + Vector3.UnitX * (i % 2 == 0 ? half * 0.42f : -half * 0.42f), new Vector3(half * 0.6f, 0.02f, 0.034f), 0f, Maths.Turn(0f, angle));
            }
        }

        if (Far)
        {
            Use(kind == "wire" ? "D" : rim, line);
            // From afar two shallow discs, one for each direction, replace rim, hub, spokes and
            // brake.
            _solids.Disc(middle, Vector3.UnitX, [new(inner, half * 0.7f), new(hub * 1.6f, half * 0.35f), new(0.001f, half * 0.5f)], sides);
            _solids.Disc(middle, -Vector3.UnitX, [new(inner, half * 0.7f), new(hub * 1.6f, half * 0.35f), new(0.001f, half * 0.5f)], sides);
        }
        else
        {
            Spokes(line, middle, inner, half, hub, hubHalf, kind, rim, sides);
        }

        // A wheel on the middle plane would be doubled in place, so only one that stands beside it
        // gets a twin.
        if (track > 0f)
        {
            _solids.Mirror(first);
        }
    }

    private void Spokes(VehicleLine line, Vector3 middle, float inner, float half, float hub, float hubHalf, string kind, string rim, int sides)
    {
        const float RimHigh = 0.022f;
        Use(rim, line);
        // Hollow, as one sees this ring from the axle. It begins 0.003 within the tyre so that no
        // gap shows between them.
        _solids.Disc(middle, Vector3.UnitX, [new(inner + 0.003f, half * 0.72f), new(inner - RimHigh, half * 0.6f), new(inner - RimHigh, -half * 0.6f), new(inner + 0.003f, -half * 0.72f)], sides, true);
        _solids.Disc(middle, Vector3.UnitX, [new(0.001f, hubHalf), new(hub, hubHalf * 0.9f), new(hub, -hubHalf * 0.9f), new(0.001f, -hubHalf)], Sides(10));
        if (kind == "wire")
        {
            Use("C", line);
            int spokes = Near ? 18 : 6;
            for (int i = 0; i < spokes; i++)
            {
                int side = i % 2 == 0 ? 1 : -1;
                // Spokes leave the hub on alternate sides, and each pair leans 26 degrees the
                // other way than the pair before, so that they cross.
                Vector3 from = Vector3.Transform(Vector3.UnitY, Maths.Turn(0f, i * 360f / spokes)), to = Vector3.Transform(Vector3.UnitY, Maths.Turn(0f, i * 360f / spokes + (i / 2 % 2 == 0 ? 26f : -26f)));
                _solids.Tube([middle + from * hub + Vector3.UnitX * (side * hubHalf * 0.7f), middle + to * (inner - RimHigh * 0.5f)], 0.0035f, 0.0035f, 3);
            }
        }
        else
        {
            int spokes = line.Count("spokes", 5);
            for (int i = 0; i < spokes; i++)
            {
                Quaternion turn = Maths.Turn(0f, i * 360f / spokes);
                float length = inner - hub;
                // Moved 0.01 towards the hub, the spoke reaches that far into it and ends 0.01
                // short of the tyre, still within the rim, which is 0.022 high.
                _solids.Box(middle + Vector3.Transform(Vector3.UnitY * (hub + length * 0.5f - 0.01f), turn), new Vector3(half * 0.7f, length, 0.03f), Near ? 0.006f : 0f, turn);
            }
        }

        if (line.Value("brake", 0f) is > 0f and var brake)
        {
            Use("S", line);
            float x = line.Value("bx", 0.05f);
            _solids.Disc(middle with { X = middle.X + x }, Vector3.UnitX, [new(brake * 0.62f, 0.003f), new(brake, 0.003f), new(brake, -0.003f), new(brake * 0.62f, -0.003f)], Near ? 16 : 8);
        }
    }

    private void Fork(VehicleLine line)
    {
        float x = line.Value("x", 0.09f), radius = line.Value("r", 0.02f), low = line.Value("low", 0.55f);
        int first = _solids.Facets.Count;
        var axle = new Vector3(x, shape.Front.X, shape.Front.Y);
        var top = new Vector3(x, line.Points[0][1], line.Points[0][0]);
        // Where the thick lower leg ends and the bright upper tube begins, by default 0.55 of the
        // way up from the axle.
        Vector3 joint = Vector3.Lerp(axle, top, low);
        Use(line);
        _solids.Tube([axle - Maths.Normalize(top - axle) * 0.03f, joint], radius * 1.3f, radius * 1.25f, Sides(8));
        Use("C", line);
        _solids.Tube([joint, top], radius * 0.9f, radius * 0.9f, Sides(7));
        _solids.Mirror(first);
        if (!Far)
        {
            Use("D", line);
            Vector3 clamp = Vector3.Lerp(axle, top, 0.97f);
            // Added after the mirroring, because it spans both legs and crosses the middle plane.
            _solids.Box(clamp with { X = 0f }, new Vector3(x * 2f + 0.05f, 0.035f, 0.06f), Near ? 0.008f : 0f, Quaternion.Identity);
        }
    }

    private void Bar(VehicleLine line)
    {
        const float Grip = 0.125f;
        float half = line.Value("w", 0.35f), y = line.Value("y", 1f), z = line.Value("z", 0.3f), rise = line.Value("rise", 0f), back = line.Value("back", 0.08f);
        var end = new Vector3(half, y, z - back);
        var inner = new Vector3(half - Grip, y + 0.002f, z - back * 0.62f);
        int first = _solids.Facets.Count;
        Use(line);
        // Starts at X = 0, so that both halves meet there after the mirroring. The middle lies
        // lower than the grips by the rise.
        _solids.Tube(Near ? [new(0f, y - rise, z), new(half * 0.28f, y - rise * 0.9f, z), new(half * 0.48f, y - rise * 0.25f, z - back * 0.2f), inner] : [new(0f, y - rise, z), inner], 0.012f, 0.012f, Sides(6));
        Use(line.Text("grip", "K"), line);
        _solids.Tube([inner, end], 0.018f, 0.019f, Sides(8));
        if (Near)
        {
            Use("S", line);
            _solids.Tube([inner + new Vector3(-0.02f, -0.006f, 0.035f), end + new Vector3(-0.01f, -0.012f, 0.062f)], 0.006f, 0.005f, 4);
        }

        if (line.Text("mirror", "none") is var mirror && mirror != "none" && !Far)
        {
            RearMirror(line, Vector3.Lerp(inner, end, 0.05f), mirror == "round");
        }

        _solids.Mirror(first);
    }

    /// <summary>A dark bowl on a bent stem, and in it the sky over the road behind.</summary>
    private void RearMirror(VehicleLine line, Vector3 foot, bool isRound)
    {
        // This Sky hides the one used for the panes of cars within this method.
        const string Housing = "3E414C", Sky = "A9CBDD", Road = "66788A";
        Vector2 half = isRound ? new(0.043f, 0.043f) : new(0.048f, 0.030f);
        // The exponent as in a loft: 1 gives an ellipse, 0.5 a rectangle with round corners, where
        // a point at 45 degrees reaches 0.84 of the half size.
        float corners = isRound ? 1f : 0.5f;
        int sides = Near ? 24 : 12;
        Vector3 head = foot + new Vector3(0.045f, line.Value("mh", 0.15f), 0.03f);
        Use("S", line);
        _solids.Tube([foot, foot + new Vector3(0.012f, 0.05f, 0.022f), head - Vector3.UnitY * (half.Y * 0.8f) + Vector3.UnitZ * 0.008f], 0.0065f, 0.0055f, Sides(6));
        Use(Housing, line);
        _solids.Skin([Ring(0.45f, 0.024f), Ring(0.8f, 0.018f), Ring(1f, 0.004f), Ring(1f, -0.006f), Ring(0.9f, -0.008f)], head + Vector3.UnitZ * 0.026f, head - Vector3.UnitZ * 0.008f);
        _solids.Close();
        // Half a thousandth behind the last ring of the housing, so that the glass is not buried
        // in it.
        Vector3[] glass = Ring(0.86f, -0.0085f);
        float horizon = head.Y - half.Y * 0.25f;
        foreach ((string color, float side) in (ReadOnlySpan<(string, float)>)[(Sky, 1f), (Road, -1f)])
        {
            Use(color, line);
            for (int i = 0; i < sides; i++)
            {
                // Fans out from a point on the horizon. Corners beyond the horizon are moved onto
                // it, and triangles that lie wholly there lose their surface and are dropped, so
                // each colour fills its own half.
                _solids.Triangle(head with { Y = horizon, Z = glass[0].Z }, Clipped(glass[i]), Clipped(glass[(i + 1) % sides]));
            }

            // The glass is flat, so its own average could not tell front from back. The head lies
            // ahead of it, which makes it look to the rear.
            _solids.Close(head);

            Vector3 Clipped(Vector3 at) => at with { Y = side * MathF.Max(side * at.Y, side * horizon) };
        }

        Vector3[] Ring(float share, float ahead) => [.. Enumerable.Range(0, sides).Select(i =>
        {
            (float sine, float cosine) = MathF.SinCos((i + 0.5f) * MathF.Tau / sides);
            return head + new Vector3(MathF.CopySign(MathF.Pow(MathF.Abs(cosine), corners), cosine) * half.X * share, MathF.CopySign(MathF.Pow(MathF.Abs(sine), corners), sine) * half.Y * share, ahead);
        })];
    }

    private void Lamp(VehicleLine line)
    {
        float radius = line.Value("r", 0.07f), deep = line.Value("d", 0.07f);
        Quaternion turn = Maths.Turn(0f, line.Value("pitch", 0f));
        Vector3 at = line.Point(0), ahead = Vector3.Transform(Vector3.UnitZ * line.Value("dir", 1f), turn);
        Use(line);
        // On a car the back of the bowl stays open; otherwise it is closed almost to a point.
        _solids.Disc(at, ahead, _isCar ? [new(radius, -deep), new(radius, 0f), new(radius * 0.86f, 0.004f)] : [new(0.001f, -deep), new(radius * 0.7f, -deep * 0.8f), new(radius, -deep * 0.25f), new(radius, 0f), new(radius * 0.88f, 0.004f)], Sides(14));
        Use(line.Text("glass", "G"), line);
        // Begins at the inner edge of the rim or slightly outside it, so that no gap opens, and
        // bulges to 0.02. Its usual colour G makes it glow.
        _solids.Disc(at, ahead, _isCar && !Near ? [new(radius * 0.86f, 0.004f), new(0f, 0.02f)] : [new(radius * 0.88f, 0.004f), new(radius * 0.5f, 0.016f), new(0.001f, 0.02f)], Sides(14));
    }

    private void Plate(VehicleLine line)
    {
        float wide = line.Value("w", 0.2f), ahead = line.Value("dir", -1f);
        Quaternion turn = Maths.Turn(0f, line.Value("pitch", 0f));
        Vector3 at = line.Point(0);
        Use("P", line);
        _solids.Box(at, new Vector3(wide, 0.1f, 0.006f), 0f, turn);
        // Short ones for two wheels, so that the letters stay as large.
        bool isLong = wide > 0.3f;
        float size = isLong ? 0.052f : 0.046f;
        // The box reaches 0.003 to the front and the writing lies at 0.006, clear of it. The sign
        // of across follows the direction, so that the text also reads from left to right on a
        // plate that looks ahead.
        Vector3 across = Vector3.UnitX * (-ahead * wide / 2f), up = Vector3.Transform(Vector3.UnitY * 0.05f, turn), before = at + Vector3.Transform(Vector3.UnitZ * (0.006f * ahead), turn);
        // The plate is 0.1 high: a baseline at 0.027 and letters of 0.046 leave 0.027 above them,
        // and the long plate with 0.052 leaves 0.021.
        SignWriter.Write(new PaintedSide(_solids, before - across - up, before + across - up, before + across + up, before - across + up), 0, line.Text("text", isLong ? "MH 1207 PS" : "MH 417").Replace('_', ' '), 0.027f, size, shape.ColorOf("W", line));
    }

    private void Spring(VehicleLine line)
    {
        const int Coils = 5;
        float radius = line.Value("r", 0.026f);
        (Vector3 from, Vector3 to) = (line.Point(0), line.Point(1));
        Use("C", line);
        _solids.Tube([from, to], radius * 0.45f, radius * 0.45f, 5);
        Use(line);
        for (int i = 0; i < Coils; i++)
        {
            // Thick rings at 0.22, 0.37, 0.52, 0.67 and 0.82 of the length, each 0.07 long, stand
            // for the coils. The thin rod shows in the gaps of 0.08.
            float share = 0.22f + i * 0.6f / (Coils - 1);
            _solids.Tube([Vector3.Lerp(from, to, share - 0.035f), Vector3.Lerp(from, to, share + 0.035f)], radius, radius, 7);
        }
    }

    private void Engine(VehicleLine line)
    {
        float size = line.Value("size", 1f);
        Quaternion turn = Maths.Turn(0f, line.Value("tilt", 0f));
        var at = new Vector3(0f, line.Points[0][1], line.Points[0][0]);
        Use("S", line);
        int first = _solids.Facets.Count;
        // One half of the case, from the middle plane outward, so that it closes up with its
        // mirrored twin.
        _solids.Disc(at, Vector3.UnitX, [new(0.125f * size, 0f), new(0.125f * size, 0.085f * size), new(0.10f * size, 0.105f * size), new(0.001f, 0.11f * size)], Sides(14));
        _solids.Mirror(first);
        _solids.Box(at + new Vector3(0f, 0.02f, -0.12f) * size, new Vector3(0.17f, 0.17f, 0.18f) * size, Near ? 0.02f : 0f, Quaternion.Identity);
        int fins = Near ? 6 : 2;
        for (int i = 0; i < fins; i++)
        {
            // Six fins sit at 0.13, 0.16 and so on up to 0.28. The other levels have only the
            // lowest and the highest, but thicker, to fill about the same height.
            float up = (0.13f + 0.15f * i / Math.Max(1, fins - 1)) * size;
            _solids.Box(at + Vector3.Transform(new Vector3(0f, up, 0f), turn), new Vector3(0.17f, Near ? 0.014f : 0.06f, 0.16f) * size, 0f, turn);
        }

        Use("D", line);
        // Narrower than the fins by 0.02 on each side, so that they stand out. It ends at 0.29,
        // just where the head above begins; both turn with the tilt about the same point.
        _solids.Box(at + Vector3.Transform(new Vector3(0f, 0.19f, 0f) * size, turn), new Vector3(0.13f, 0.2f, 0.12f) * size, 0f, turn);
        Use("S", line);
        _solids.Box(at + Vector3.Transform(new Vector3(0f, 0.315f, 0f) * size, turn), new Vector3(0.15f, 0.05f, 0.14f) * size, Near ? 0.012f : 0f, turn);
        if (Near)
        {
            Use("D", line);
            // Noted again, so that only the cover is mirrored and not the whole engine.
            first = _solids.Facets.Count;
            _solids.Disc(at + Vector3.UnitX * (0.108f * size), Vector3.UnitX, [new(0.07f * size, 0f), new(0.06f * size, 0.012f), new(0.001f, 0.014f)], 10);
            _solids.Mirror(first);
        }
    }
}
