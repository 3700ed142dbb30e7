/*
 * Lays out paint and chalk over streets, squares and yards as many small flat quads. Place goes
 * through streets and then open grounds and picks spots, turns and colours from random numbers
 * seeded by their names; Cross, Wheel, Sun and Draw break each figure into quads. These all end in
 * Face, which tests a quad against ground, buildings and slope and drops it or passes a builder to
 * add. Since each quad is judged alone, a figure may lose some pieces and keep the others.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>
/// What the neighbours have painted on the ground for the last Independence Day: patterns across alleys and streets, and
/// wheels of petals where a square or a yard is wide. Joints and cracks show through. Between them children have been at work with chalk.
/// </summary>
public sealed class GroundPaint(TownLayout layout, Action<Vector2, Action<MeshBuilder>> add)
{
    /// <summary>
    /// Lift keeps paint clear of the ground and above the spots of GroundSpots, which lie at 0.008
    /// to 0.013. Even is the largest bump, in height, that a quad may ignore.
    /// </summary>
    private const float Lift = 0.016f, FromEdge = 0.4f, Even = 0.012f;

    /// <summary>
    /// Each set needs three colours, as the patterns index up to the third.
    /// </summary>
    private static readonly string[][] s_colors =
    [
        ["C8584A", "E9DCC2", "D9A441"], ["4F8F9A", "E9DCC2", "E0A04A"], ["7F6AA0", "E8C36A", "D98AA0"], ["5F9A6A", "EFE3C8", "D9704A"],
    ];

    private static readonly string[] s_chalks = ["F2EEE2", "F2D98A", "EFB4C0", "A9D4E4"];

    public void Place()
    {
        foreach (Street street in layout.Plan.Streets.Values.Where(street => street.Kind.Name is "lane" or "side" or "main"))
        {
            // The sum of a name's letters is the same in each run, which a string's hash code is
            // not. The factors 7, 17, 19 and 13 give chalk and paint of one name different
            // sequences.
            var random = new Random(street.Name.Sum(letter => letter) * 7);
            // Drawings follow each other after 8 to 17 m.
            for (float at = 5f; at < street.Line.Length - 3f; at += 8f + 9f * random.NextSingle())
            {
                // Where nobody drives: along the kerb.
                float side = street.Kind.Drive ? (street.HalfLanes - 1.7f) * (random.Next(2) * 2 - 1) : street.HalfLanes * 0.4f * (random.NextSingle() * 2f - 1f);
                // Arguments are evaluated from left to right, so their order is the order of the
                // random numbers; swapping them or adding one changes the drawings that follow on
                // this street.
                Draw(street.Line.At(at) + street.Line.Right(at) * side, random.NextSingle() * 360f, 0.85f + 0.35f * random.NextSingle(), random.Next(Chalk.Drawings.Length), random.Next(s_chalks.Length));
            }
        }

        foreach (Street street in layout.Plan.Streets.Values.Where(street => street.Kind.Name is "lane" or "side" or "main"))
        {
            // On the way to school others have painted, up to where it climbs between gardens.
            const float Climbs = 112f;
            float first = street.Name == "pelajar" ? Climbs : 4f;
            // Between two of them an alley has its stones, and a street half a dozen houses or more.
            float every = street.Kind.Name switch { "lane" => 8f, "side" => 18f, _ => 25f };
            var random = new Random(street.Name.Sum(letter => letter) * 17);
            Paint[] paints = Choose(random, street.Kind.Drive ? Paint.Asphalt : Paint.Paving);
            // The gap grows by up to 0.8 of itself: 8 to 14.4 m in a lane, 18 to 32.4 m in a side
            // street. The longest pattern has rows over 4.9 m, so 7 m are kept free at the end.
            for (float at = first + every * 0.5f * random.NextSingle(); at < street.Line.Length - 7f; at += every * (1f + 0.8f * random.NextSingle()))
            {
                // Drawn before the test for a crossing, so that a skipped place uses up the same
                // numbers as a painted one.
                int pattern = random.Next(4);
                // 2.5 m further on is about the middle of the pattern.
                if (!street.Kind.Drive || !IsCrossing(street, at + 2.5f))
                {
                    Cross(street, at, pattern, paints);
                }
            }
        }

        if (layout.Plan.Streets.GetValueOrDefault("pelajar") is { } way)
        {
            // Where it ends before the school the last class has left a sun for the next one.
            Sun(way.Line.At(way.Line.Length - 0.8f));
        }

        foreach (OpenGround ground in layout.Plan.Grounds.Where(ground => ground.Kind is "square" or "yard" && ground.Marks is null or "stones" or "school" or "parking" or "tracks"))
        {
            // Before a school there are more hands than chalk.
            const float Each = 11f;
            float betweenChalk = ground.Marks == "school" ? 5.5f : 9f;
            var children = new Random(ground.Name.Sum(letter => letter) * 19);
            // The grid covers the box round the outline; places outside the true shape are sorted
            // out below.
            for (float z = ground.Outline.Min(p => p.Y); z < ground.Outline.Max(p => p.Y); z += betweenChalk)
            {
                for (float x = ground.Outline.Min(p => p.X); x < ground.Outline.Max(p => p.X); x += betweenChalk)
                {
                    // All of a child's numbers are drawn before the place is tested, so something
                    // newly built on one spot leaves the other drawings as they are.
                    Vector2 place = new Vector2(x, z) + new Vector2(children.NextSingle(), children.NextSingle()) * betweenChalk;
                    float turn = children.NextSingle() * 360f, size = 0.8f + 0.5f * children.NextSingle();
                    (int drawing, int color) = (children.Next(Chalk.Drawings.Length), children.Next(s_chalks.Length));
                    // Distance is negative inside the outline, so this asks for more than a metre
                    // to its edge.
                    if (ground.Distance(place) < -1f && layout.Occupied.IsFree(place, new Vector2(2f), 0f))
                    {
                        Draw(place, turn, size, drawing, color);
                    }
                }
            }

            // A sequence of its own, so that wheels do not depend on how much chalk was tried
            // before.
            var random = new Random(ground.Name.Sum(letter => letter) * 13);
            for (float z = ground.Outline.Min(p => p.Y); z < ground.Outline.Max(p => p.Y); z += Each)
            {
                for (float x = ground.Outline.Min(p => p.X); x < ground.Outline.Max(p => p.X); x += Each)
                {
                    // The radius lies between 1.4 and 2.5 m. Wheel itself decides whether there is
                    // room, after the numbers have been drawn.
                    Wheel(new Vector2(x, z) + new Vector2(random.NextSingle(), random.NextSingle()) * (Each * 0.7f), ground, 1.4f + 1.1f * random.NextSingle(), Choose(random, ground.Kind == "yard" ? Paint.Asphalt : Paint.Paving));
                }
            }
        }
    }

    /// <summary>
    /// Picks one set and lets the caller choose the surface its colours are painted on.
    /// </summary>
    private static Paint[] Choose(Random random, Func<Color, Paint> on) => [.. s_colors[random.Next(s_colors.Length)].Select(color => on(Color.Parse(color)))];

    /// <summary>Where streets meet, other paint tells who goes first.</summary>
    private bool IsCrossing(Street street, float at)
    {
        const float Room = 9f;
        Vector2 place = street.Line.At(at);
        // Measured from the other street's middle line: with half its lanes at 3 m, a place nearer
        // than 12 m counts as a crossing.
        return layout.Plan.Streets.Values.Any(other => other != street && other.Kind.Drive && other.Line.Nearest(place).Distance < other.HalfLanes + Room);
    }

    /// <summary>Some metres from side to side.</summary>
    private void Cross(Street street, float from, int pattern, Paint[] paints)
    {
        const int Rows = 7;
        // Seven rows make 3.5 m of bars, or 4.9 m of the other patterns.
        float half = street.HalfLanes - FromEdge, step = pattern == 0 ? 0.5f : 0.7f;
        for (int row = 0; row < Rows; row++)
        {
            // Positions are measured along the street's line and out from it, so rows follow a
            // bend.
            float at = from + row * step, next = at + step;
            switch (pattern)
            {
                case 0:
                    Face(paints[row % 3], On(at, -half), On(at, half), On(next, half), On(next, -half));
                    break;
                case 1:
                    for (int column = 0; column < 4; column++)
                    {
                        // Four columns, each half of half wide: with half at 3 they start at -3,
                        // -1.5, 0 and 1.5.
                        float left = half * (column / 2f - 1f);
                        Face(paints[(row + column) % 2], On(at, left), On(at, left + half / 2f), On(next, left + half / 2f), On(next, left));
                    }

                    break;
                case 2:
                    // Arrows that follow each other.
                    Face(paints[row % 3], On(at, -half), On(at + half * 0.6f, 0f), On(next + half * 0.6f, 0f), On(next, -half));
                    Face(paints[row % 3], On(at + half * 0.6f, 0f), On(at, half), On(next, half), On(next + half * 0.6f, 0f));
                    break;
                default:
                    foreach (float side in (ReadOnlySpan<float>)[-half / 2f, half / 2f])
                    {
                        // Two diamonds side by side, the right one a colour ahead of the left. At
                        // 0.46 of half to each side they stay just clear of each other and of the
                        // rim.
                        Face(paints[(row + (side > 0f ? 1 : 0)) % 3], On(at, side), On(at + step / 2f, side + half * 0.46f), On(next, side), On(at + step / 2f, side - half * 0.46f));
                    }

                    break;
            }
        }

        Vector2 On(float passed, float side) => street.Line.At(passed) + street.Line.Right(passed) * side;
    }

    private void Wheel(Vector2 middle, OpenGround ground, float radius, Paint[] paints)
    {
        const int Petals = 12;
        // The whole wheel must fit with half a metre to spare: a radius of 2 m needs 2.5 m to the
        // outline and to the pavement, and a free square 4 m wide.
        if (ground.Distance(middle) > -radius - 0.5f || layout.Land.Pavement.Sample(middle) < radius + 0.5f || !layout.Occupied.IsFree(middle, new Vector2(radius * 2f), 0f))
        {
            return;
        }

        for (int i = 0; i < Petals; i++)
        {
            Vector2 way = Way(i), left = Way(i - 0.5f), right = Way(i + 0.5f);
            // A kite from 0.16 to 0.82 of the radius, widest at 0.55, where it touches its
            // neighbours. The number of petals must stay even, or two of one colour would meet
            // where the circle closes.
            Face(paints[i % 2], middle + way * (radius * 0.16f), middle + right * (radius * 0.55f), middle + way * (radius * 0.82f), middle + left * (radius * 0.55f));
            // The rim is a ring of twelve straight pieces in the third colour.
            Face(paints[2], middle + left * (radius * 0.88f), middle + right * (radius * 0.88f), middle + right * radius, middle + left * radius);
        }

        static Vector2 Way(float petal)
        {
            (float sin, float cos) = MathF.SinCos(petal * MathF.Tau / Petals);
            return new Vector2(sin, cos);
        }
    }

    /// <summary>Rays in two colours round a pale heart, in pieces so small that they lie on a road which bends.</summary>
    private void Sun(Vector2 middle)
    {
        // Slices of 15 degrees and rings of 0.56 m, 3.36 m from the middle to the longest tip.
        const int Rays = 24, Rings = 6;
        const float Ring = 0.56f;
        Paint heart = Paint.Asphalt(Color.Parse("F2DFA8"));
        Paint[] rays = [Paint.Asphalt(Color.Parse("E8B24A")), Paint.Asphalt(Color.Parse("D9704A"))];
        for (int ring = 0; ring < Rings; ring++)
        {
            for (int i = 0; i < Rays; i++)
            {
                // Every other ray ends one ring earlier.
                bool isLong = i / 2 % 2 == 0;
                if (ring == Rings - 1 && !isLong)
                {
                    continue;
                }

                Vector2 from = Way(i), to = Way(i + 1);
                // The 2 cm keep the innermost pieces from shrinking to a point and leave a fine
                // gap between rings.
                float near = ring * Ring + 0.02f, far = (ring + 1) * Ring;
                Face(ring < 2 ? heart : rays[isLong ? 1 : 0], middle + from * near, middle + from * far, middle + to * far, middle + to * near, isSmall: true);
            }
        }

        static Vector2 Way(int ray)
        {
            (float sin, float cos) = MathF.SinCos(ray * MathF.Tau / Rays);
            return new Vector2(sin, cos);
        }
    }

    private void Draw(Vector2 middle, float turn, float size, int drawing, int color)
    {
        const float Half = 0.032f;
        Paint[] paints = [Paint.Plain(s_chalks[color]), Paint.Plain(s_chalks[(color + 1) % s_chalks.Length])];
        // Scale, turn and shift apply in this order; shifted earlier, the drawing would be turned
        // about the origin and thrown far from its place.
        Matrix3x2 place = Matrix3x2.CreateScale(size) * Matrix3x2.CreateRotation(turn * Maths.DegreesToRadians) * Matrix3x2.CreateTranslation(middle);
        int stroke = 0;
        foreach (Vector2[] line in Chalk.Drawings[drawing])
        {
            for (int i = 1; i < line.Length; i++)
            {
                // Half is added after scaling, so strokes stay 6.4 cm wide at any size. Points
                // that follow each other in a drawing must differ, since a stroke of no length has
                // no direction.
                Vector2 from = Vector2.Transform(line[i - 1], place), to = Vector2.Transform(line[i], place), way = Vector2.Normalize(to - from) * Half, across = new(-way.Y, way.X);
                // Both ends reach on by half the width, so that strokes overlap at a corner
                // instead of leaving a notch.
                Face(paints[stroke % 2], from - way - across, to + way - across, to + way + across, from - way + across, isChalk: true);
            }

            stroke++;
        }
    }

    /// <summary>Nobody has painted over a kerb, a bend of the ground or somebody's doorstep.</summary>
    private void Face(Paint paint, Vector2 a, Vector2 b, Vector2 c, Vector2 d, bool isChalk = false, bool isSmall = false)
    {
        Vector2 middle = (a + b + c + d) / 4f;
        // Chalk comes to lie at 0.020 and small pieces at 0.026, over the other paint at 0.016, so
        // that they do not flicker where they cross.
        Vector3 over = new(0f, isChalk ? 0.004f : isSmall ? 0.01f : 0f, 0f), p = On(a) + over, q = On(b) + over, r = On(c) + over, s = On(d) + over;
        string below = layout.Land.Mesher.At(middle).Name;
        // The first height test compares the corners' mean with the ground in the middle, the
        // second the two diagonals. With one corner raised by 0.02 over flat ground the mean is
        // off by 0.005 and passes, but the diagonals differ by 0.02 and the quad is dropped,
        // unless it is small.
        if (below is not ("alley" or "square" or "yard" or "road") || Array.Exists([a, b, c, d], corner => layout.Land.Mesher.At(corner).Name != below) || layout.Occupied[middle] == Occupied.Building
            || MathF.Abs((p.Y + q.Y + r.Y + s.Y) / 4f - (On(middle) + over).Y) > Even || (!isSmall && MathF.Abs(p.Y + r.Y - q.Y - s.Y) > Even))
        {
            return;
        }

        // Seen from above whichever way round the corners were told.
        bool isTurned = (b.X - a.X) * (d.Y - a.Y) - (b.Y - a.Y) * (d.X - a.X) < 0f;
        add(middle, mesh =>
        {
            // Near meshes get everything, those between near and far only paint, far ones nothing.
            if (mesh.Near || (!mesh.Far && !isChalk))
            {
                mesh.Pose = Pose.None;
                mesh.Quad(paint, p, isTurned ? s : q, r, isTurned ? q : s, 9f);
            }
        });
    }

    private Vector3 On(Vector2 p) => layout.Land.On(p) + Vector3.UnitY * Lift;
}
