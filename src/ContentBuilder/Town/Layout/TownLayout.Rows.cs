/*
 * Turns the plan's row and front lines into houses. PlaceRows settles the style and the random
 * seed; Row cuts a street into straight fronts, while a front line names its two ends itself.
 * Stretch then walks each front for free runs, and Fill divides a run into houses, adds them to
 * Houses and marks their ground in Occupied. Those marks stop a later front from building into an
 * earlier one, so the order of the lines decides who gets contested ground.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    private const float WalkStep = 0.25f, WidthChange = 0.14f, LeastPart = 0.7f, BeforeFront = 0.4f, BesideWall = 0.3f;

    private static readonly Dictionary<string, string> GangMarks = new()
    {
        ["heritage"] = "kris", ["crown"] = "crown", ["money_maker"] = "coin", ["borderline"] = "line", ["shadows"] = "mask", ["strays"] = "tooth",
    };

    private static readonly string[] ChildrensPictures = ["cat", "fish", "flower", "umbrella", "book", "frog", "wave"];

    private void PlaceRows()
    {
        foreach (PlanLine line in Plan.All("row", "front"))
        {
            bool row = line.Keyword == "row";
            string styleName = line.Word(4, "the houses' style");
            if (!Plan.Styles.TryGetValue(styleName, out HouseStyle? style))
            {
                throw line.Fault($"'{styleName}' is no style of house.");
            }

            if (line.Option("floors") is string floors)
            {
                // "2..4" gives both ends; a lone "3" serves as lowest and highest at once.
                string[] ends = floors.Split("..");
                style = style with { LowestFloors = (int)line.Parse(ends[0]), HighestFloors = (int)line.Parse(ends[^1]) };
            }

            style = style with { Bay = line.Value("bay", style.Bay), Depth = line.Value("depth", style.Depth) };
            // Without a seed the line's own number serves, so moving the line changes its houses.
            var random = new Random(line.Count("seed", line.Number));
            int before = Houses.Count;
            if (row)
            {
                Row(line, style, random);
            }
            else
            {
                Vector2 a = TownPlan.Point(line.Words[2], line), b = TownPlan.Point(line.Word(3, "the end of the line"), line), inward = -Compass.Direction(line.Words[1], line);

                // From left to right as one sees the houses.
                Vector2 right = new(inward.Y, -inward.X);
                (a, b) = Vector2.Dot(b - a, right) >= 0f ? (a, b) : (b, a);
                Vector2 along = Vector2.Normalize(b - a);
                // Inward is taken anew from the line, so that on a slanting one the houses stand
                // square to it and not to the compass.
                Stretch(a, b, new Vector2(-along.Y, along.X), style, random, null);
            }

            if (Houses.Count == before)
            {
                Complaints.Add($"{line.File}:{line.Number}: no house found room here.");
            }

            if (line.Option("trades")?.Split(',') is { } trades)
            {
                for (int i = before; i < Houses.Count; i++)
                {
                    // The trades go round: two trades over five houses give first, second, first,
                    // second, first.
                    Houses[i].House.Wish = _trades.Find(trades[(i - before) % trades.Length])?.Name ?? throw line.Fault($"'{trades[(i - before) % trades.Length]}' is no trade.");
                }
            }
        }
    }

    private void Row(PlanLine line, HouseStyle style, Random random)
    {
        Street street = Plan.FindStreet(line.Words[1], line);
        (float from, float to) = Plan.Range(street, line.Word(3, "the stretch"), line);
        int side = street.Side(line.Words[2], from, to, line);
        if (side == 0)
        {
            throw line.Fault("houses stand on a side of the street, not in its middle.");
        }

        float away = street.HalfWidth + style.Set;
        Route route = street.Line;
        for (int i = 0; i + 1 < route.Points.Count; i++)
        {
            float start = MathF.Max(from, route.Passed(i)), end = MathF.Min(to, route.Passed(i + 1));
            // The difference is negative where this piece lies wholly outside the stretch, so such
            // pieces drop out here along with scraps under half a bay.
            if (end - start < style.Bay * 0.5f)
            {
                continue;
            }

            Vector2 along = Maths.Normalize(route.Points[i + 1] - route.Points[i]), inward = new Vector2(along.Y, -along.X) * side;
            // Only an end that lies on a bend is moved by Corner; where the stretch itself begins
            // or ends, the front stops exactly there.
            Vector2 a = route.Points[i] + along * (start - route.Passed(i) - (start > from ? Corner(i) : 0f)) + inward * away;
            Vector2 b = route.Points[i] + along * (end - route.Passed(i) + (end < to ? Corner(i + 1) : 0f)) + inward * away;

            // Seen from the street, the right end comes first on its right side.
            if (side > 0)
            {
                (a, b) = (b, a);
            }

            Stretch(a, b, inward, style, random, street);
        }

        // How much longer the fronts run than the street's middle does, where it bends away from them.
        float Corner(int point)
        {
            if ((point == 0 || point == route.Points.Count - 1) && !route.Closed)
            {
                return 0f;
            }

            // On a closed route the last point repeats the first, so the neighbours of the seam
            // are the last but one and the second.
            int count = route.Points.Count - 1;
            Vector2 before = Maths.Normalize(route.Points[point] - route.Points[point > 0 ? point - 1 : count - 1]);
            Vector2 after = Maths.Normalize(route.Points[point < count ? point + 1 : 1] - route.Points[point]);
            float sine = before.X * after.Y - before.Y * after.X, cosine = Vector2.Dot(before, after);
            float half = MathF.Atan2(sine, cosine) / 2f;
            // Houses 10 m from the street's middle, on the outer side of a bend of 30 degrees,
            // gain 10 * tan 15, about 2.7 m, on either piece; on the inner side they lose as much.
            // The clamp keeps the tangent from running away at sharp bends.
            return side * away * MathF.Tan(Math.Clamp(half, -0.75f, 0.75f));
        }
    }

    /// <summary>Fills a straight front, from left to right, wherever the ground behind it is free.</summary>
    private void Stretch(Vector2 a, Vector2 b, Vector2 inward, HouseStyle style, Random random, Street? street)
    {
        Vector2 along = Maths.Normalize(b - a);
        float length = (b - a).Length(), start = -1f;
        // One step goes past the end, where free is false, so that a run still open there is
        // closed and filled.
        for (float at = 0f; at <= length + WalkStep; at += WalkStep)
        {
            bool free = at <= length && IsFree(a + along * at, inward, style);
            if (free && start < 0f)
            {
                start = at;
            }
            else if (!free && start >= 0f)
            {
                // The last free point lies one step back: free from 2 on and blocked at 10 gives a
                // run of 7.75.
                Fill(a + along * start, along, inward, at - WalkStep - start, style, random, street);
                start = -1f;
            }
        }
    }

    /// <summary>
    /// Probes go from just behind the front to the full depth. One that is too near open ground or
    /// water, already marked, or outside every chunk spoils this point of the front.
    /// </summary>
    private bool IsFree(Vector2 front, Vector2 inward, HouseStyle style)
    {
        for (float deep = 0.35f; deep <= style.Depth; deep += 0.45f)
        {
            Vector2 p = front + inward * deep;
            if (Land.Open.Sample(p) < 0.08f || Land.Water.Sample(p) < 0.5f || Occupied[p] != 0 || Plan.ChunkAt(p) == null)
            {
                return false;
            }
        }

        return true;
    }

    private void Fill(Vector2 start, Vector2 along, Vector2 inward, float length, HouseStyle style, Random random, Street? street)
    {
        float slot = style.Bay + style.Gap;
        if (length < style.Bay * LeastPart)
        {
            return;
        }

        // A run of 20 with a bay of 5 and a gap of 1 gives 20 / 6, rounded to 3 houses, which are
        // then scaled to share the whole length.
        int count = Math.Max(1, (int)MathF.Round(length / slot));
        float[] widths = [.. Enumerable.Range(0, count).Select(_ => 1f + (random.NextSingle() * 2f - 1f) * WidthChange)];
        float scale = length / widths.Sum();
        Palette palette = Palette.Of(style.Name);
        float yaw = Compass.Yaw(inward), at = 0f;
        for (int i = 0; i < count; i++)
        {
            // Half the gap goes to either side of the house. One that stands alone ignores a gap
            // below zero, which would widen it beyond its run.
            float width = widths[i] * scale, gap = count > 1 || style.Gap > 0f ? style.Gap : 0f;
            Vector2 left = start + along * (at + gap / 2f);
            at += width;
            width -= gap;
            Vector2 middle = left + along * (width / 2f);
            // The floor follows the ground just before the front. Lowest then takes in the
            // corners, and Foot reaches 0.3 below it, so that the base meets falling ground.
            float floor = Land.At(middle - inward * 0.3f) + (style.Set > 0f ? 0.12f : 0f), lowest = floor;
            foreach (float deep in (ReadOnlySpan<float>)[-0.1f, style.Depth])
            {
                lowest = MathF.Min(lowest, MathF.Min(Land.At(left + inward * deep), Land.At(left + along * width + inward * deep)));
            }

            // The members draw from random in the order written here: moving or adding a draw
            // changes this house and those that follow it.
            var house = new House
            {
                Style = style.Name,
                Width = width,
                Depth = style.Depth,
                Floors = style.LowestFloors + random.Next(style.HighestFloors - style.LowestFloors + 1),
                Seed = random.Next(1 << 20),
                LeftFree = i == 0 || gap > 0f,
                RightFree = i == count - 1 || gap > 0f,
                Foot = floor - lowest + 0.3f,
                AwningDepth = street is { Kind.Walk: <= 0f } ? 0.75f : 1.2f,
                Sign = ShopSign(style.Name, random),
                Wall = Other(palette.Walls),
                Accent = palette.Accents[random.Next(palette.Accents.Length)],
                Trim = palette.Trim,
                Roof = palette.Roofs[random.Next(palette.Roofs.Length)],
            };
            house.LeftRise = Land.At(left - inward * BeforeFront) - floor;
            house.RightRise = Land.At(left + along * width - inward * BeforeFront) - floor;
            house.LeftGround = Land.At(left - along * BesideWall + inward * (style.Depth / 2f)) - floor;
            house.RightGround = Land.At(left + along * (width + BesideWall) + inward * (style.Depth / 2f)) - floor;
            house.Mark = MarkAt(middle, house);
            // Only houses that stand wall to wall are linked, and this must come before the Add
            // below, while the last in Houses is still the left neighbour.
            if (i > 0 && gap <= 0f)
            {
                Houses[^1].House.Next = house;
            }

            // The pose sits at the left front corner, with X along the front and Z into the house;
            // code that asks for local places counts on it.
            Houses.Add(new PlacedHouse(house, new Pose(new Vector3(left.X, floor, left.Y), yaw)));
            Occupied.Mark(middle + inward * (style.Depth / 2f), new Vector2(width, style.Depth), yaw, Occupied.Building);
        }

        // Two neighbours never have the same colour.
        Color Other(Color[] colors)
        {
            Color color;
            // The palette must hold two different wall colours, or this cannot end. The last house
            // built counts even when it belongs to another row.
            do
            {
                color = colors[random.Next(colors.Length)];
            }
            while (Houses.Count > 0 && Houses[^1].House.Wall == color);

            return color;
        }
    }

    /// <summary>Every fourth free end wall bears a picture: the sign of the gang whose ground it is, or what children like.</summary>
    private int MarkAt(Vector2 place, House house)
    {
        Random luck = house.Luck(3);
        // Minus one means no picture. Besides the chance of one in four it takes a free side, and
        // two floors unless the house is a store.
        if ((house.Floors < 2 && house.Style != "store") || !(house.LeftFree || house.RightFree) || luck.Next(4) > 0)
        {
            return -1;
        }

        string gang = Plan.ChunkAt(place)?.Gang ?? "", mark = GangMarks.GetValueOrDefault(gang, "flower");
        return Mural.Find(luck.Next(5) < 2 ? mark : ChildrensPictures[luck.Next(ChildrensPictures.Length)]);
    }

    private int ShopSign(string style, Random random)
    {
        string houses = style is "old" or "warung" or "neon" or "office" ? style : style == "shop" ? "shop" : "";
        int[] fitting = [.. Enumerable.Range(0, _signs.Count).Where(i => _signs[i].Houses == houses)];
        if (style == "office")
        {
            // No street needs two post offices side by side.
            int[] others = [.. fitting.Where(sign => !Houses.TakeLast(3).Any(house => house.House.Sign == sign))];
            // When the last three houses have used up the fitting signs, a repeat is better than
            // no sign.
            fitting = others.Length > 0 ? others : fitting;
        }

        return fitting.Length == 0 ? -1 : fitting[random.Next(fitting.Length)];
    }
}
