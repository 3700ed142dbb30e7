/*
 * Turns the text of a town plan into typed data and resolves the places that its lines name. Read
 * takes the lines in file order, refuses an unknown keyword, keeps the line and hands it to Take,
 * which fills the collections. Names are looked up at once while reading, so a kind must stand
 * above the streets that use it, and a canal above a street laid beside it. Lines that Take has no
 * case for are only kept, to be fetched with All. Spot and Range measure along streets, so they
 * need the streets read first.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>The plan of the town, as it is written in its text file.</summary>
public sealed class TownPlan
{
    private static readonly HashSet<string> Keywords =
    [
        "kind", "style", "chunk", "apart", "level", "water", "street", "square", "yard", "green", "beach", "fence", "landmark", "build", "row", "front", "door", "stop",
        "spawn", "link", "gang", "arena", "walk", "sit", "chat", "shopfront", "pose", "mural", "zone", "quest", "lane", "park", "kerbside", "lap", "chase", "lamps", "poles", "props", "trees", "rail",
    ];

    private readonly List<PlanLine> _lines = [];
    /// <summary>
    /// Needed only while streets are read: AddStreet looks a kind up here. A second kind of the
    /// same name replaces the first for the streets below it.
    /// </summary>
    private readonly Dictionary<string, StreetKind> _kinds = [];

    private TownPlan()
    {
    }

    public IReadOnlyList<PlanLine> Lines => _lines;

    public Dictionary<string, HouseStyle> Styles { get; } = [];

    public List<ChunkArea> Chunks { get; } = [];

    public List<Water> Waters { get; } = [];

    public Dictionary<string, Street> Streets { get; } = [];

    public List<OpenGround> Grounds { get; } = [];

    public static TownPlan Read(string file)
    {
        var plan = new TownPlan();
        foreach (PlanLine line in PlanLine.Read(file))
        {
            if (!Keywords.Contains(line.Keyword))
            {
                throw line.Fault($"'{line.Keyword}' means nothing in a plan.");
            }

            plan._lines.Add(line);
            plan.Take(line);
        }

        return plan;
    }

    public IEnumerable<PlanLine> All(params string[] keywords) => _lines.Where(line => keywords.Contains(line.Keyword));

    /// <summary>
    /// Where chunks overlap, the one written first in the plan wins.
    /// </summary>
    public ChunkArea? ChunkAt(Vector2 p) => Chunks.Find(chunk => chunk.Contains(p));

    public Street FindStreet(string name, PlanLine line) =>
        Streets.TryGetValue(name, out Street? street) ? street : throw line.Fault($"there is no street '{name}'.");

    /// <summary>A point, or a place on a street such as merdeka:N:96, with the direction that looks at the street.</summary>
    public Spot Spot(string text, PlanLine line)
    {
        string[] parts = text.Split(':');
        if (parts.Length == 1)
        {
            // Without a colon the text is a plain point, which has no street to look at, so it
            // faces 180 degrees unless the line has a face option.
            return new Spot(Point(text, line), line.Option("face") is string face ? Compass.Yaw(face, line) : 180f);
        }

        if (parts.Length < 3)
        {
            throw line.Fault($"'{text}' is no place; write street:side:distance or x,z.");
        }

        Street street = FindStreet(parts[0], line);
        float passed = parts[2] == "mid" ? street.Line.Length / 2f : line.Parse(parts[2]);
        int side = street.Side(parts[1], passed, passed, line);
        // Off the middle one stands half way across the pavement, or 0.6 inside the edge of the
        // lanes where there is none. With half lanes of 3 and a walk of 2 that is 4 from the
        // middle, without a walk 2.4.
        float away = side == 0 ? 0f : street.Kind.Walk > 0f ? street.HalfLanes + street.Kind.Walk / 2f : street.HalfLanes - 0.6f;
        Vector2 right = street.Line.Right(passed);
        if (parts.Length > 3)
        {
            // A fourth part counts outward from there on either side; a negative one brings the
            // place nearer the middle.
            away += line.Parse(parts[3]);
        }

        float yaw = side == 0 ? Compass.Yaw(street.Line.Along(passed)) : Compass.Yaw(-right * side);
        return new Spot(street.Line.At(passed) + right * (side * away), line.Option("face") is string wanted ? Compass.Yaw(wanted, line) : yaw);
    }

    public static Vector2 Point(string text, PlanLine line)
    {
        // A third number is let through and ignored here: 10,20,1.5 gives (10, 20). AddStreet
        // reads it as a height.
        string[] parts = text.Split(',');
        return parts.Length >= 2 ? new Vector2(line.Parse(parts[0]), line.Parse(parts[1])) : throw line.Fault($"'{text}' is no point; write x,z.");
    }

    private static Vector3 Light(string text, PlanLine line)
    {
        string[] parts = text.Split(',');
        return parts.Length == 3 ? new Vector3(line.Parse(parts[0]), line.Parse(parts[1]), line.Parse(parts[2])) : throw line.Fault($"'{text}' is no light; write red,green,blue with 1 as the plain lamp.");
    }

    /// <summary>
    /// Only the part before the first comma is tested, so Point can still fault on the second.
    /// </summary>
    public static bool IsPoint(string text) => text.Contains(',', StringComparison.Ordinal) && PlanLine.IsNumber(text.Split(',')[0]);

    /// <summary>A stretch of a street, such as 12..84, pasar..pelajar+4 or start..end.</summary>
    public (float From, float To) Range(Street street, string text, PlanLine line)
    {
        string[] ends = text.Split("..");
        if (ends.Length != 2)
        {
            throw line.Fault($"'{text}' is no stretch; write from..to.");
        }

        // The 1 and -1 draw both ends inward where they name streets. Between two streets 8 wide
        // that cross squarely at 20 and 80 the stretch is 24 to 76.
        float from = End(street, ends[0], 1f, line), to = End(street, ends[1], -1f, line);
        return from <= to ? (from, to) : (to, from);
    }

    private float End(Street street, string text, float inward, PlanLine line)
    {
        if (PlanLine.IsNumber(text))
        {
            return line.Parse(text);
        }

        float extra = 0f;
        // pasar-4 splits into the name and an extra of -4. A street name with + or - in it can't
        // be used here, because it would be cut at the sign.
        int sign = text.IndexOfAny(['+', '-']);
        if (sign > 0)
        {
            extra = line.Parse(text.AsSpan(sign));
            text = text[..sign];
        }

        if (text == "start")
        {
            return extra;
        }

        if (text == "end")
        {
            return street.Line.Length + extra;
        }

        Street other = FindStreet(text, line);
        float best = float.MaxValue, at = 0f;
        // Looks every 0.25 m for the place nearest the other street. A later place must be nearer
        // by more than 0.01, so of equal ones the first stays.
        for (float passed = 0f; passed <= street.Line.Length; passed += 0.25f)
        {
            float distance = other.Line.Nearest(street.Line.At(passed)).Distance;
            if (distance < best - 0.01f)
            {
                (best, at) = (distance, passed);
            }
        }

        if (best > 12f)
        {
            throw line.Fault($"'{other.Name}' doesn't meet '{street.Name}'; they stay {best:0} m apart.");
        }

        Vector2 along = street.Line.Along(at), across = other.Line.Along(other.Line.Nearest(street.Line.At(at)).Passed);
        // A slanting street covers a longer stretch: half width 4 takes 4 at a right angle and 8
        // at 30 degrees, where the sine is 0.5. The floor of 0.4 ends this at 10 for nearly
        // parallel streets.
        float sine = MathF.Max(0.4f, MathF.Abs(along.X * across.Y - along.Y * across.X));
        return at + inward * other.HalfWidth / sine + extra;
    }

    private void Take(PlanLine line)
    {
        switch (line.Keyword)
        {
            case "kind":
                _kinds[line.Word(1, "the kind's name")] = new StreetKind(line.Words[1], line.Value("lanes", 4f), line.Value("walk", 0f), line.Option("surface") ?? "paving", line.Option("drive") == "yes");
                break;
            case "style":
            {
                // 2..4 gives 2 and 4 floors; a single 3 is first and last part at once and gives 3
                // for both.
                string[] floors = (line.Option("floors") ?? "1..1").Split("..");
                Styles[line.Word(1, "the style's name")] = new HouseStyle(line.Words[1], line.Value("bay", 5f), line.Value("depth", 8f), (int)line.Parse(floors[0]), (int)line.Parse(floors[^1]), line.Value("gap", 0f), line.Value("set", 0f));
                break;
            }

            case "chunk" or "apart":
            {
                (float left, float right) = Span("x");
                (float bottom, float top) = Span("z");
                Chunks.Add(new ChunkArea(line.Word(1, "the chunk's name"), left, right, bottom, top, line.Option("area") ?? "", line.Option("gang") ?? "none", line.Option("edge") ?? "wall", line.Words.Count > 2 ? line.Words[2] : "", line.Keyword == "apart", Light(line.Option("lamps") ?? "1,1,1", line), line.Option("corner") is { } corner ? "corner-" + corner : ""));
                break;
            }

            case "water":
            {
                Vector2[] points = [.. line.Words.Skip(3).Select(text => Point(text, line))];
                float width = line.Value("width", 0f);
                // With a width the points are the line of a canal, without one the outline of a
                // pond or sea; Water.Distance chooses by whether Line is null.
                Waters.Add(new Water(line.Word(1, "the water's name"), line.Word(2, "its title"), width > 0f ? new Route(points, false) : null, width, points));
                break;
            }

            case "street":
                AddStreet(line);
                break;
            case "square" or "yard" or "green" or "beach":
            {
                Vector2[] points = [.. line.Words.Skip(3).Select(text => Point(text, line))];
                if (points.Length < 2)
                {
                    throw line.Fault("open ground needs two corners or an outline.");
                }

                // Two points are corners of a rectangle, more are the outline itself. A missing y
                // stays null, so it can be told from a height of 0.
                Grounds.Add(new OpenGround(line.Word(1, "its name"), line.Word(2, "its title"), line.Keyword, points.Length == 2 ? Shape.Rectangle(points[0], points[1]) : points,
                    line.Option("y") != null ? line.Value("y", 0f) : null, line.Option("edge"), line.Option("marks")));
                break;
            }
        }

        (float, float) Span(string key)
        {
            string[] ends = (line.Option(key) ?? throw line.Fault($"'{key}=from..to' is missing.")).Split("..");
            return (line.Parse(ends[0]), line.Parse(ends[^1]));
        }
    }

    private void AddStreet(PlanLine line)
    {
        string name = line.Word(1, "the street's name");
        if (!_kinds.TryGetValue(line.Word(2, "the kind of street"), out StreetKind? kind))
        {
            throw line.Fault($"'{line.Words[2]}' is no kind of street.");
        }

        if (Streets.ContainsKey(name))
        {
            throw line.Fault($"a street '{name}' exists already.");
        }

        string title = line.Word(3, "the street's title");
        if (line.Option("beside") is string beside)
        {
            string[] parts = beside.Split(':');
            Water water = Waters.Find(w => w.Name == parts[0] && w.Line != null) ?? throw line.Fault($"there is no canal '{parts[0]}'.");
            Vector2 wanted = Compass.Direction(parts[1], line);
            // The sign tells which side of the canal faces the wanted direction, judged at the
            // canal's start only.
            float side = Vector2.Dot(water.Line!.Right(0f), wanted) > 0f ? 1f : -1f;
            Route moved = water.Line.Moved(side * line.Parse(parts[2]));
            float from = line.Value("from", 0f), to = line.Value("to", moved.Length);
            var points = new List<Vector2> { moved.At(from) };
            for (int i = 1; i < moved.Points.Count - 1; i++)
            {
                // A bend within 0.5 of either end is left out, as the ends get points of their own
                // and a tiny piece would arise.
                if (moved.Passed(i) > from + 0.5f && moved.Passed(i) < to - 0.5f)
                {
                    points.Add(moved.Points[i]);
                }
            }

            points.Add(moved.At(to));
            Streets[name] = new Street(name, title, kind, new Route(points, false), [.. points.Select(_ => (float?)line.Value("y", 1f))], line);
            return;
        }

        bool closed = line.Words.Contains("closed");
        string[] places = [.. line.Words.Skip(4).Where(word => word != "closed")];
        if (places.Length < 2)
        {
            throw line.Fault("a street needs at least two points.");
        }

        List<float?> heights = [.. places.Select(text => text.Split(',') is [_, _, string height] ? (float?)line.Parse(height) : null)];
        if (closed)
        {
            // The way back to the first point needs that point's height again.
            heights.Add(heights[0]);
        }

        Streets[name] = new Street(name, title, kind, new Route(places.Select(text => Point(text, line)), closed), [.. heights], line);
    }
}
