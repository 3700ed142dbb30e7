/*
 * Turns the words of one effect shape into functions that tell how far a point lies inside the
 * picture. The constructor reads the words from left to right; it shares the cursor _at with
 * Numbers, which takes the numbers behind a word. Each drawing word becomes a part in the list of
 * the body or of the core. At then combines the parts at one point and works out separately when
 * that point vanishes. It only reads what the constructor has built.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;

namespace Corvane.ContentBuilder.Effects;

/// <summary>One picture of the effects as distances: inside is positive. A cell runs from −1 to 1.</summary>
internal sealed class ShapeDrawing
{
    /// <summary>
    /// Farther outside than any spot of a cell can be from a part within it, so the first part that
    /// is added always wins over it.
    /// </summary>
    private const float Nowhere = -9f;

    /// <summary>
    /// The order of the parts counts: a hole cuts only what stands before it in its own list.
    /// </summary>
    private readonly List<(bool IsHole, Func<Vector2, float> Distance)> _body = [], _core = [];
    private readonly EffectShape _shape;
    private readonly string _order;
    private readonly float _grain, _from, _to = 1f;
    /// <summary>
    /// The next word to read. Whoever takes a word or a number must move it on, or the constructor
    /// reads the same word again.
    /// </summary>
    private int _at;

    public ShapeDrawing(EffectShape shape)
    {
        _shape = shape;
        _order = "middle";
        // Parts go to the body until the word "core"; all parts behind that word belong to the
        // core.
        List<(bool, Func<Vector2, float>)> into = _body;
        while (_at < shape.Words.Length)
        {
            string word = shape.Words[_at++];
            switch (word)
            {
                case "core":
                    into = _core;
                    break;
                case "hollow":
                    // The numbers are dropped here, but the cursor has to pass them, or the first
                    // would be taken for a drawing word.
                    Numbers();
                    break;
                case "gone":
                    _order = shape.Words[_at++];
                    float[] gone = Numbers();
                    // The first number is the strength of the grain. A range counts only if two
                    // more follow; otherwise it stays 0 to 1.
                    _grain = gone[0];
                    (_from, _to) = gone.Length > 2 ? (gone[1], gone[2]) : (0f, 1f);
                    break;
                case "hole":
                    into.Add((true, Polygon(Points(Numbers()))));
                    break;
                case "holedisc":
                    into.Add((true, Disc(Numbers())));
                    break;
                default:
                    into.Add((false, Read(word)));
                    break;
            }
        }
    }

    public (float Body, float Order, float Core) At(float x, float y)
    {
        var p = new Vector2(x, y);
        // An unknown order is noticed only here, when the first point is asked for, and not in the
        // constructor.
        return (Distance(_body, p), Maths.Clamp01(Order(p)), _core.Count == 0 ? Nowhere : Distance(_core, p));
    }

    private static float Distance(List<(bool IsHole, Func<Vector2, float> Distance)> parts, Vector2 p)
    {
        float distance = Nowhere;
        foreach ((bool isHole, Func<Vector2, float> part) in parts)
        {
            // The larger distance joins two parts, the smaller one with its sign turned cuts a
            // hole. In the middle of a disc of radius 0.5 with a hole of 0.2, 0.5 becomes min(0.5,
            // −0.2) = −0.2, which is outside.
            distance = isHole ? MathF.Min(distance, -part(p)) : MathF.Max(distance, part(p));
        }

        return distance;
    }

    /// <summary>When a spot vanishes, 0 first, 1 last.</summary>
    private float Order(Vector2 p)
    {
        float r = p.Length(), up = (p.Y + 1f) / 2f;
        // For "tail" the grain changes fast across and slowly upwards, which gives upright
        // streaks. Otherwise a coarse and a fine wave are mixed, and their shares add up to 1 so
        // that the grain stays within 0 to 1.
        float grain = _order == "tail" ? Wave(p.X * 16f, p.Y * 1.5f) : 0.6f * Wave(p.X * 4f, p.Y * 4f) + 0.4f * Wave(p.X * 11f, p.Y * 11f);
        float order = _order switch
        {
            "middle" => r,
            "edge" => 1f - r,
            "thin" => (r - _from) / (_to - _from),
            "bite" => 0.72f * Vector2.Distance(p, new Vector2(0.34f, -0.42f)),
            "up" or "tail" => up,
            "tip" => 1f - up,
            "around" => MathF.Atan2(p.X, p.Y) / MathF.Tau + 0.5f,
            "spots" => 0f,
            _ => throw Fault($"nothing vanishes by '{_order}'"),
        };
        // The grain only ever delays: with a strength of 0.1 it adds 0 to 0.2. The sum may pass 1,
        // and At clamps it.
        return order + 2f * _grain * grain;
    }

    private Func<Vector2, float> Read(string word)
    {
        float[] n = Numbers();
        switch (word)
        {
            case "disc":
                return Disc(n);
            case "poly":
                return Polygon(Points(n));
            case "curve":
                return Polygon(Smooth(Points(n), true));
            case "line":
                // Three half widths come first, then the points; the same three stand behind the
                // radius of "round" and the first three numbers of "spiral".
                return Line(Smooth(Points(n[3..]), false), n[0], n[1], n[2]);
            case "zig":
                return Line(Fine(Points(n[3..])), n[0], n[1], n[2]);
            case "round":
                return Line(Arc(n[0], n[4], n[5]), n[1], n[2], n[3]);
            case "spiral":
                // An optional seventh number flattens the spiral: 0.3 leaves 0.7 of its height.
                return Line(Spiral(n[0], n[1], n[2], n.Length > 6 ? 1f - n[6] : 1f), n[3], n[4], n[5]);
            case "stones":
                return Stones(n[0], n[1], (int)n[2], n[3]);
            case "spikes":
                return Polygon(Spikes((int)n[0], n[1], n[2], n.Length > 3 ? n[3] : 0f, n.Length > 4 ? (int)n[4] : 1, n.Length > 5 ? n[5] : 0f));
            default:
                throw Fault($"nobody can draw '{word}'");
        }
    }

    private float[] Numbers()
    {
        int first = _at;
        // Stops at the first word that isn't a number, which is the next drawing word. No number
        // at all is a fault.
        while (_at < _shape.Words.Length && float.TryParse(_shape.Words[_at], NumberStyles.Float, CultureInfo.InvariantCulture, out _))
        {
            _at++;
        }

        return _at > first ? Array.ConvertAll(_shape.Words[first.._at], word => float.Parse(word, CultureInfo.InvariantCulture)) : throw Fault("numbers are missing");
    }

    private ContentException Fault(string text) => new(EffectFile.Path, _shape.Line, text);

    private static Vector2[] Points(float[] n)
    {
        // Two numbers make a point; a single one left over at the end is ignored.
        var points = new Vector2[n.Length / 2];
        for (int i = 0; i < points.Length; i++)
        {
            points[i] = new Vector2(n[i * 2], n[i * 2 + 1]);
        }

        return points;
    }

    private static Func<Vector2, float> Disc(float[] n)
    {
        var middle = new Vector2(n[0], n[1]);
        var radii = new Vector2(n[2], n.Length > 3 ? n[3] : n[2]);
        return p =>
        {
            Vector2 q = (p - middle) / radii;
            float k = q.Length(), slope = (q / radii).Length();
            // Exact for a circle: with radius 0.5 and a point 0.25 from the middle, k is 0.5 and
            // slope 1, which gives 0.25. For an ellipse it is an estimate that is 0 on the border.
            // Near the middle slope goes to 0, so the smaller radius stands in for the division.
            return k < 1e-4f ? MathF.Min(radii.X, radii.Y) : k * (1f - k) / slope;
        };
    }

    private static Func<Vector2, float> Polygon(Vector2[] corners) => p =>
    {
        float nearest = float.MaxValue;
        bool isInside = false;
        for (int i = 0, j = corners.Length - 1; i < corners.Length; j = i++)
        {
            Vector2 a = corners[j], b = corners[i], side = b - a, way = p - a;
            // The distance to the nearest spot of the side, still squared, so that one root at the
            // end is enough. The tiny minimum keeps a side without length from dividing by zero.
            nearest = MathF.Min(nearest, (way - side * Maths.Clamp01(Vector2.Dot(way, side) / MathF.Max(1e-9f, side.LengthSquared()))).LengthSquared());
            // Counts the sides to the right of the point; an odd number means inside. A level side
            // never has just one end above the point, so the division can't meet a zero.
            if (a.Y > p.Y != b.Y > p.Y && p.X < (b.X - a.X) * (p.Y - a.Y) / (b.Y - a.Y) + a.X)
            {
                isInside = !isInside;
            }
        }

        return isInside ? MathF.Sqrt(nearest) : -MathF.Sqrt(nearest);
    };

    /// <summary>A line whose half width runs from start over middle to end.</summary>
    private static Func<Vector2, float> Line(Vector2[] points, float start, float middle, float end) => p =>
    {
        float best = Nowhere;
        for (int i = 1; i < points.Length; i++)
        {
            Vector2 side = points[i] - points[i - 1], way = p - points[i - 1];
            float t = Maths.Clamp01(Vector2.Dot(way, side) / MathF.Max(1e-9f, side.LengthSquared()));
            // Each piece counts the same however long it is, so the spacing of the points decides
            // where the middle width lies.
            float along = (i - 1 + t) / (points.Length - 1);
            // The term in the middle is chosen so that the curve really passes through middle at
            // half way. Widths 0.1, 0.2 and 0 give 0.35 for it, and 0.025 + 0.175 + 0 = 0.2.
            float a = 1f - along, half = a * a * start + 2f * a * along * (2f * middle - 0.5f * (start + end)) + along * along * end;
            best = MathF.Max(best, half - (way - side * t).Length());
        }

        return best;
    };

    private static Func<Vector2, float> Stones(float radius, float half, int count, float share) => p =>
    {
        // Finds the middle of the nearest stone. Stones sit a quarter of a step past each full
        // step: eight of them stand at 11.25°, 56.25° and so on, clockwise from the top.
        float step = MathF.Tau / count, angle = MathF.Atan2(p.X, p.Y), own = (MathF.Round(angle / step - 0.25f) + 0.25f) * step;
        float across = MathF.Abs(MathF.Sin(angle - own)) * p.Length(), outward = MathF.Abs(p.Length() - radius);
        // The nearer of two borders decides, along the ring or across it. With a share of 1 a
        // stone fills half of its step.
        return MathF.Min(half - outward, step * radius * 0.25f * share - across);
    };

    private static Vector2[] Spikes(int count, float inner, float outer, float uneven, int seed, float lean)
    {
        // A fixed seed gives the same spikes again. Each tip draws first its turn, then its
        // length; another order of the draws would change the pictures.
        var random = new Random(seed);
        var corners = new Vector2[count * 2];
        for (int i = 0; i < corners.Length; i++)
        {
            bool isTip = i % 2 == 0;
            float turn = (i + (isTip ? uneven * (random.NextSingle() - 0.5f) * 0.7f : 0f)) * MathF.PI / count;
            float radius = isTip ? inner + (outer - inner) * (1f - uneven * random.NextSingle() * 0.55f) : inner;
            // Shortens what points down and leaves the top as it is. With a lean of 0.4, a tip
            // right at the bottom keeps 0.6 of its radius, a valley there 0.8.
            radius *= 1f - lean * (1f - MathF.Cos(turn)) * (isTip ? 0.5f : 0.25f);
            corners[i] = radius * new Vector2(MathF.Sin(turn), MathF.Cos(turn));
        }

        return corners;
    }

    private static Vector2[] Arc(float radius, float from, float to)
    {
        // 49 points make 48 pieces, so that both ends are met exactly. Angles are degrees from the
        // top, clockwise.
        var points = new Vector2[49];
        for (int i = 0; i < points.Length; i++)
        {
            (float sin, float cos) = MathF.SinCos((from + (to - from) * i / (points.Length - 1)) * Maths.DegreesToRadians);
            points[i] = new Vector2(sin, cos) * radius;
        }

        return points;
    }

    private static Vector2[] Spiral(float turns, float from, float to, float high)
    {
        var points = new Vector2[97];
        for (int i = 0; i < points.Length; i++)
        {
            float t = i / (points.Length - 1f);
            (float sin, float cos) = MathF.SinCos(t * turns * MathF.Tau);
            points[i] = new Vector2(sin, cos * high) * (from + (to - from) * t);
        }

        return points;
    }

    /// <summary>
    /// Cuts straight pieces into shorter ones without rounding the corners. Line takes the width
    /// only at the nearest spot of each piece, so it follows a changing width better on short ones.
    /// </summary>
    private static Vector2[] Fine(Vector2[] points)
    {
        const int Steps = 6;
        var fine = new Vector2[(points.Length - 1) * Steps + 1];
        for (int i = 0; i < fine.Length; i++)
        {
            // The last point belongs to the last piece with a share of 1, not to a piece behind
            // it: three points give 13, and number 12 is piece 1 at 6/6.
            int at = Math.Min(i / Steps, points.Length - 2);
            fine[i] = Vector2.Lerp(points[at], points[at + 1], (i - at * Steps) / (float)Steps);
        }

        return fine;
    }

    /// <summary>A smooth line through all points.</summary>
    private static Vector2[] Smooth(Vector2[] points, bool isClosed)
    {
        const int Steps = 10;
        int count = points.Length, spans = isClosed ? count : count - 1;
        // A closed line leaves out the repeated first point because Polygon joins the ends itself;
        // an open one needs its last point. Four points give 40 or 31.
        var smooth = new Vector2[spans * Steps + (isClosed ? 0 : 1)];
        for (int i = 0; i < smooth.Length; i++)
        {
            int span = Math.Min(i / Steps, spans - 1);
            float t = (i - span * Steps) / (float)Steps;
            Vector2 a = Get(span - 1), b = Get(span), c = Get(span + 1), d = Get(span + 2);
            smooth[i] = 0.5f * (2f * b + (c - a) * t + (2f * a - 5f * b + 4f * c - d) * (t * t) + (3f * b - a - 3f * c + d) * (t * t * t));
        }

        return smooth;

        // Beyond the ends a closed line goes round, while an open one repeats its end point.
        Vector2 Get(int i) => isClosed ? points[(i + count) % count] : points[Math.Clamp(i, 0, count - 1)];
    }

    /// <summary>0 to 1, changing softly.</summary>
    private static float Wave(float x, float y)
    {
        // Rounds down and not towards zero, as a cast alone would; otherwise the squares on both
        // sides of 0 would fall together.
        int left = (int)MathF.Floor(x), low = (int)MathF.Floor(y);
        float u = x - left, v = y - low;
        u = u * u * (3f - 2f * u);
        v = v * v * (3f - 2f * v);
        return float.Lerp(float.Lerp(Luck(left, low), Luck(left + 1, low), u), float.Lerp(Luck(left, low + 1), Luck(left + 1, low + 1), u), v);
    }

    /// <summary>
    /// A number from 0 to 1 that depends only on the place, so each build gets the same grain. It
    /// needs products that wrap around, and would break in checked arithmetic.
    /// </summary>
    private static float Luck(int x, int y)
    {
        uint bits = (uint)x * 0x9E37_79B1u ^ (uint)y * 0x85EB_CA77u;
        bits = (bits ^ (bits >> 15)) * 0x2C1B_3C6Du;
        return ((bits ^ (bits >> 13)) & 0xFFFF) / 65535f;
    }
}
