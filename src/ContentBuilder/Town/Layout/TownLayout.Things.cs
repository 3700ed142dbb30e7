/*
 * Puts lamps, poles, props, trees and scooters where the plan's lines ask for them, then calls the
 * steps that add wires to houses, benches, parked vehicles, mats and more. For each line
 * PlaceThings takes spots from Spread or AlongKerb, and hangs the thing on a wall, stands it on
 * the ground, or skips the spot. Houses must be built before, since hanging, shifting and hiding
 * are judged by them. Occupied holds the ground that is taken and Way what stands in people's
 * path; whatever is placed has to enter itself there, or later things will stand in it.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    private const float LongestWire = 42f, FirstRow = 9f;

    /// <summary>How far a lamp on a wall reaches out beyond the kerb.</summary>
    private const float OverRoad = 0.4f;

    /// <summary>Whatever is so high cuts the view in two when it stands before somebody.</summary>
    private const float Tall = 3f;

    /// <summary>From a garden's fence.</summary>
    private const float TrunkBehind = 0.8f, PostBehind = 0.4f;

    /// <summary>From the middle of a post to the end of the pavement.</summary>
    private const float AtWall = 0.3f;

    /// <summary>As far as posts leave the kerb to whoever looks for a gate.</summary>
    private const float FromGate = 45f;

    /// <summary>From nose to nose, and from the kerb to the middle.</summary>
    private const float ScooterStep = 2.05f, ScooterFromKerb = 0.38f;

    /// <summary>From the kerb to the middle of what stands as close to it as it can.</summary>
    private static float FromKerb(string kind) => Town.Things.Thing.Footprint(kind).Y / 2f + 0.17f;

    public List<PlacedWires> Wires { get; } = [];

    public List<PlacedDrop> Drops { get; } = [];

    private void PlaceThings()
    {
        foreach (PlanLine line in Plan.All("lamps", "poles", "props", "trees", "park"))
        {
            // A props line names its thing first, so its place is found one word later than in the
            // other lines.
            bool named = line.Keyword == "props", wild = line.Words.Contains("wild");
            string kind = named ? line.Word(1, "the thing") : line.Keyword switch { "lamps" => line.Option("kind") ?? "streetlamp", "poles" => "pole", "park" => "scooter", _ => line.Option("kind") ?? "tree" };
            if (wild && kind == "tree")
            {
                // Nobody comes close to what grows behind the houses.
                kind = "forest";
            }

            if (!Town.Things.Thing.Exists(kind))
            {
                throw line.Fault($"nobody can build '{kind}'.");
            }

            Vector2 foot = Town.Things.Thing.Footprint(kind);
            // Each line has its own numbers, so that a change in one does not reshuffle the things
            // of another.
            var random = new Random(line.Number * 7919);
            // The last pole this line has set, from which the next wire starts.
            Pose? pole = null;
            // AlongKerb yields its spots one by one and draws from the same random as the body
            // below, so gathering them into a list first would change the outcome.
            foreach (Spot spot in line.Keyword == "park" && line.Words[1].Contains(':', StringComparison.Ordinal) ? AlongKerb(line, random) : Spread(line, named ? 2 : 1, kind, foot, random))
            {
                Vector2 p = spot.Place;
                PlacedThing? hung = kind == "umbrella" ? BetweenWalls(p, spot.Yaw, random) : OnWall(kind, p);
                // What hangs on a wall needs no ground and skips these tests. Wild growth has its
                // own test in Fits and is not asked to leave a way.
                if (hung == null && (!Fits(p, spot.Yaw, foot, kind, wild) || (!wild && !LeavesWay(kind, p, spot.Yaw))))
                {
                    if (kind == "pole")
                    {
                        // A missing pole breaks the line: no wire leaps over its place to the next
                        // one.
                        pole = null;
                    }

                    continue;
                }

                // These four float at the water's level where the sample is below zero; elsewhere
                // they lie on the ground like other things.
                float height = kind is "boat" or "sailboat" or "liftnet" or "lotus" && Land.Water.Sample(p) < 0f ? Land.WaterLevel : On(p).Y;
                Pose pose = hung?.Pose ?? new Pose(new Vector3(p.X, height, p.Y), spot.Yaw + 180f);
                int seed = random.Next(1 << 20);

                // Woods show their best trees to the road.
                string grown = kind == "forest" && Land.Open.Sample(p) < FirstRow ? "tree" : kind is "tree" && HidesName(p) ? "pine" : kind;
                // Only the look changes with grown. Size, footprint and marks still go by kind, so
                // a tree turned into a pine takes a tree's room.
                Things.Add(hung ?? new PlacedThing(grown, pose, seed, kind is "tree" or "palm" or "forest" or "pine" ? 0.85f + 0.4f * random.NextSingle() : 1f));
                if (hung != null)
                {
                    KeepClear(kind, p, spot.Yaw);
                }
                else if (foot.X > 0f)
                {
                    Occupied.Mark(p, foot, spot.Yaw, Occupied.Thing);
                    Block(kind, p, spot.Yaw);
                }

                if (kind == "pole")
                {
                    // Poles too far apart stay unlinked, but the later one still becomes the start
                    // for the next.
                    if (pole is Pose before && (before.Origin - pose.Origin).Length() < LongestWire)
                    {
                        Wires.Add(new PlacedWires(before, pose, seed));
                    }

                    pole = pose;
                }
            }
        }

        // The drops look for poles in Things, so they come after the loop. Benches, parked
        // vehicles and mats each test what is already in Occupied, so their order decides who gets
        // the ground.
        PlaceDrops();
        PlaceBenches();
        PlaceCorners();
        PlaceParked();
        DressFronts();
        SpreadMats();
        DressGround();
        PlaceEdges();
    }

    /// <summary>Each pole feeds a house beside it and two across the street: that is where all the wires come from.</summary>
    private void PlaceDrops()
    {
        const float Beside = 6.5f, Longest = 19f, BelowRoof = 0.5f;
        foreach (PlacedThing pole in Things.Where(thing => thing.Kind is "pole" or "wallpole").ToList())
        {
            Vector3 from = pole.Pose.Point(new Vector3(0f, Town.Things.Pole.DropHeight, 0f));
            int across = 0, beside = 0;
            // The nearest houses come first, so that the counters below leave the places to them.
            // The distance runs from the pole to the middle of the front.
            foreach ((PlacedHouse house, float away) in Houses.Where(h => h.House.Floors > 1).Select(h => (h, (h.Pose.Point(new Vector3(h.House.Width / 2f, 0f, 0f)) - pole.Pose.Origin).Length())).Where(h => h.Item2 < Longest).OrderBy(h => h.Item2))
            {
                // Only to fronts that look at the pole.
                bool isBefore = Vector3.Dot(house.Pose.Direction(Vector3.UnitZ), house.Pose.Origin - pole.Pose.Origin) > 0.5f;
                // The counters rise after the comparison: beside lets one house through, across
                // lets two. Houses that look away are refused before they count.
                if (!isBefore || (away < Beside ? beside++ > 0 : across++ > 1))
                {
                    continue;
                }

                // The wire ends half a metre under the top of a low house and at 6.2 on a high
                // one.
                float high = MathF.Min(house.House.Height - BelowRoof, 6.2f);
                Drops.Add(new PlacedDrop(from, house.Pose.Point(new Vector3(house.House.Width * (0.3f + 0.4f * house.House.Luck(8).NextSingle()), high, -0.02f))));
            }
        }
    }

    private bool Fits(Vector2 p, float yaw, Vector2 foot, string kind, bool wild)
    {
        if (wild)
        {
            // Wild things keep well off open ground and water, and their footprint is widened by
            // 1.6 so that they do not crowd each other.
            return Land.Open.Sample(p) > 1.4f && Land.Water.Sample(p) > 1.5f && Occupied.IsFree(p, foot + new Vector2(1.6f), yaw);
        }

        if (kind == "umbrella")
        {
            // Only an umbrella for which BetweenWalls found no two walls gets here, and it is left
            // out.
            return false;
        }

        if (kind is "bulbs" or "washing")
        {
            return Land.Road.Sample(p) > 2.5f && HangsBetweenHouses(p, yaw, 1.8f, 3f);
        }

        if (kind == "flags")
        {
            return HangsBetweenHouses(p, yaw, 5.4f, 7.2f);
        }

        if (kind == "boat")
        {
            return LiesWell(p, yaw, foot);
        }

        if (kind is "kite" or "spanduk" or "sailboat" or "liftnet" or "lotus" or "angkot" or "bus" or "car" or "wagon" or "signal")
        {
            // These stand just where the plan puts them: on the road, on water or in the air the
            // tests below would refuse them.
            return true;
        }

        if (DeckAt(p) != null)
        {
            // A deck may lie over water, so this is asked before the shore is.
            return true;
        }

        // Lamps and cargo stand on piers and bridges too, trees don't.
        Field shore = kind is "tree" or "palm" or "pine" ? Land.Water : Land.Surface;
        return Occupied.IsFree(p, foot, yaw) && Land.Road.Sample(p) > 0.1f && shore.Sample(p) > 0.2f;
    }

    /// <summary>A boat swims from end to end, or lies on sand or a lawn: half over a quay's wall it would break.</summary>
    private bool LiesWell(Vector2 p, float yaw, Vector2 foot)
    {
        (float sin, float cos) = MathF.SinCos(yaw * Maths.DegreesToRadians);
        Vector2 ahead = new Vector2(sin, cos) * (foot.Y / 2f), aside = new Vector2(cos, -sin) * (foot.X / 2f);
        ReadOnlySpan<Vector2> corners = [p + ahead + aside, p + ahead - aside, p - ahead + aside, p - ahead - aside];
        int afloat = 0, ashore = 0;
        foreach (Vector2 corner in corners)
        {
            string ground = Land.Mesher.At(corner).Name;
            // A beach counts for both sums, so a boat half on sand and half in water lies well,
            // while one between water and a lawn does not.
            afloat += ground is "beach" || Land.Surface.Sample(corner) < 0f ? 1 : 0;
            ashore += ground is "beach" or "green" or "yard" or "garden" ? 1 : 0;
        }

        return afloat == corners.Length || ashore == corners.Length;
    }

    /// <summary>Whether there is a wall on both sides for what is stretched over an alley or a street.</summary>
    private bool HangsBetweenHouses(Vector2 p, float yaw, float nearest, float farthest)
    {
        const float Step = 0.3f;
        (float sin, float cos) = MathF.SinCos(yaw * Maths.DegreesToRadians);
        // Right and left of the yaw, each has to meet a wall of its own.
        return HasWall(new Vector2(cos, -sin)) && HasWall(new Vector2(-cos, sin));

        bool HasWall(Vector2 way)
        {
            // For washing the search ends at 3, so a wall that begins 3.5 away does not hold the
            // line.
            for (float away = nearest; away <= farthest; away += Step)
            {
                if (Occupied[p + way * away] == Occupied.Building)
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>Umbrellas on a line from one house's wall to the other's; nothing where there is no wall.</summary>
    private PlacedThing? BetweenWalls(Vector2 place, float yaw, Random random)
    {
        const float Longest = 7f, Step = 0.05f;
        (float sin, float cos) = MathF.SinCos(yaw * Maths.DegreesToRadians);
        Vector2 right = new(cos, -sin);
        // ToWall lowers lowest as it finds a house, so lowest has to be set before the two calls,
        // and is read only after both.
        float lowest = float.MaxValue, toRight = ToWall(right), toLeft = ToWall(-right);
        // A side without a wall returns the largest float and so fails here. With walls 2 to the
        // right and 3 to the left, the middle moves half a metre to the left and the line reaches
        // 2.5 each way.
        return toRight > Longest || toLeft > Longest ? null
            : new PlacedThing(lowest > Town.Things.HangingUmbrella.LineHeight ? "umbrella" : "poleumbrella", new Pose(On(place + right * ((toRight - toLeft) / 2f)), yaw + 180f), random.Next(1 << 20), (toRight + toLeft) / 2f);

        float ToWall(Vector2 way)
        {
            for (float away = 0f; away <= Longest; away += Step)
            {
                Vector3 at = Land.On(place + way * away);
                foreach (PlacedHouse placed in Houses)
                {
                    // In the house's own measure its ground is a plain box, whichever way it is
                    // turned. The first step inside a box ends the search.
                    Vector3 local = placed.Pose.Local(at);
                    if (local.X > 0f && local.X < placed.House.Width && local.Z > 0f && local.Z < placed.House.Depth)
                    {
                        lowest = MathF.Min(lowest, placed.House.Height);
                        return away;
                    }
                }
            }

            return float.MaxValue;
        }
    }

    /// <summary>
    /// What has no height can be walked over and hinders nobody. Block follows the same rule, so
    /// both must change together.
    /// </summary>
    private bool LeavesWay(string kind, Vector2 p, float yaw) => Town.Things.Thing.Height(kind) <= 0f || Way.Keeps(p, Town.Things.Thing.Footprint(kind), yaw);

    /// <summary>
    /// Makes known to Way what has been placed; without it the next LeavesWay would count this
    /// ground as still open.
    /// </summary>
    private void Block(string kind, Vector2 p, float yaw)
    {
        if (Town.Things.Thing.Height(kind) > 0f)
        {
            Way.Add(p, Town.Things.Thing.Footprint(kind), yaw);
        }
    }

    /// <summary>Scooters stand nose to tail along the kerb: across the pavement nobody would get past them.</summary>
    private IEnumerable<Spot> AlongKerb(PlanLine line, Random random)
    {
        Spot middle = Plan.Spot(line.Words[1], line);
        (Street street, float passed) = (Plan.FindStreet(line.Words[1].Split(':')[0], line), 0f);
        passed = street.Line.Nearest(middle.Place).Passed;
        int side = street.Side(line.Words[1].Split(':')[1], passed, passed, line), count = line.Count("n", 1);
        for (int i = 0; i < count; i++)
        {
            // The row is centred on the place asked for: three scooters stand at -2.05, 0 and 2.05
            // from it.
            float at = passed + (i - (count - 1) / 2f) * ScooterStep;
            Vector2 right = street.Line.Right(at) * side;
            yield return new Spot(street.Line.At(at) + right * (street.HalfLanes + ScooterFromKerb), Compass.Yaw(street.Line.Along(at) * side) + random.Next(-5, 6));
        }
    }

    /// <summary>How far something that stands along a street has to move so that it hides no shop: between two fronts.</summary>
    private float ToGap(Vector2 place, Vector2 along)
    {
        const float Farthest = 2.4f, Across = 6f;
        // Starting from the farthest shift allowed, a corner more than 2.4 along the street is
        // ignored, and with none in reach the thing stays where it is.
        float best = Farthest, shift = 0f;
        foreach (PlacedHouse house in Houses)
        {
            foreach (float x in (ReadOnlySpan<float>)[0f, house.House.Width])
            {
                Vector3 corner = house.Pose.Point(new Vector3(x, 0f, 0f));
                Vector2 gap = new Vector2(corner.X, corner.Z) - place;
                float ahead = Vector2.Dot(gap, along);
                // The nearer corner wins: with one 1.5 ahead and one 0.8 behind, the shift is
                // -0.8. Corners 6 or more away, as across a wide street, do not count.
                if (MathF.Abs(ahead) < best && gap.LengthSquared() < Across * Across)
                {
                    (best, shift) = (MathF.Abs(ahead), ahead);
                }
            }
        }

        return shift;
    }

    /// <summary>Lamps and cables hang on the house that their post would stand before, between its windows and its neighbour's.</summary>
    private PlacedThing? OnWall(string kind, Vector2 place)
    {
        const float Farthest = 3f, Beside = 0.5f, LampFromEnd = 0.16f, MastFromEnd = 0.04f;
        if (kind is not ("streetlamp" or "pole"))
        {
            return null;
        }

        // A low house, a blank one, or one set back from the street can bear neither lamp nor
        // mast.
        foreach (PlacedHouse placed in Houses.Where(h => h.House is { Floors: > 1, Blank: false } && SetBack(h) <= 0f))
        {
            Vector3 local = placed.Pose.Local(Land.On(place));
            float width = placed.House.Width;
            // The front lies at Z = 0 and the street at negative Z, so this takes posts up to 3
            // before the wall and half a metre past its ends.
            if (local.Z is < 0f and > -Farthest && local.X > -Beside && local.X < width + Beside)
            {
                float At(float fromEnd) => local.X < width / 2f ? fromEnd : width - fromEnd;
                // The lamp's last value is the reach of its arm: from the wall to the post's
                // place, on to the kerb and a little over it. With the place 1.5 from the wall and
                // 0.5 from the road that makes 2.4.
                return kind == "pole"
                    ? new PlacedThing("wallpole", placed.Pose.Then(new Vector3(At(MastFromEnd), 0f, -Town.Things.Pole.BeforeWall)), 0)
                    : new PlacedThing("walllamp", placed.Pose.Then(new Vector3(At(LampFromEnd), 0f, 0f)), 0, Land.Road.Sample(place) - local.Z + OverRoad);
            }
        }

        return null;
    }

    /// <summary>What hangs on a wall or leans over a fence leaves its ground free: nobody parks or puts a bin there instead.</summary>
    private void KeepClear(string kind, Vector2 place, float yaw)
    {
        Occupied.Mark(place, Town.Things.Thing.Footprint(kind), yaw, Occupied.Thing);
        // Nothing has tested the way at this spot yet, so it is entered only where people can
        // still get past.
        if (LeavesWay(kind, place, yaw))
        {
            Block(kind, place, yaw);
        }
    }

    /// <summary>What is tall and thin stands behind the fence where there is a garden, beside its house: the pavement belongs to whoever walks.</summary>
    private Vector2 BehindFence(Vector2 place, float toFence)
    {
        const float Farthest = 9f, Gate = 1.6f;
        foreach (PlacedHouse placed in Houses.Where(h => SetBack(h) > 0f))
        {
            Vector3 local = placed.Pose.Local(Land.On(place));
            float width = placed.House.Width, gap = Plan.Styles[placed.House.Style].Gap, fromGate = local.X - width / 2f;
            if (local.Z is < 0f and > -Farthest && local.X > -gap && local.X < width + gap)
            {
                // The gate is taken to be in the middle of the front. A post 0.4 to the right of
                // it moves 1.2 further right, and one that is 1.6 or more away moves only inward.
                float aside = MathF.Max(0f, Gate - MathF.Abs(fromGate)) * (fromGate < 0f ? -1f : 1f);
                Vector3 way = placed.Pose.Direction(new Vector3(aside, 0f, toFence));
                return place + new Vector2(way.X, way.Z);
            }
        }

        // The unchanged place tells Along that there is no garden here.
        return place;
    }

    /// <summary>A wide crown right before a name, on a front or painted on an end wall, would hide it: something slender grows there.</summary>
    private bool HidesName(Vector2 place)
    {
        const float Crown = 2.6f, Farthest = 3.6f;
        Vector3 at = Land.On(place);
        // A building's pose lies in its middle, so half its depth is added to bring the front to Z
        // = 0, as it is with houses. A sign below zero means there is no name to hide.
        return Houses.Exists(placed => placed.House.Sign >= 0 && placed.Pose.Local(at) is var local && (IsBefore(local, 0f, placed.House.Width) || IsBeside(local, placed.House)))
            || Buildings.Exists(building => building.Sign >= 0 && IsBefore(building.Pose.Local(at) + new Vector3(0f, 0f, building.Size.Y / 2f), -Crown, Crown));

        static bool IsBefore(Vector3 local, float left, float right) => local.Z is < 0f and > -Farthest && local.X > left - Crown / 2f && local.X < right + Crown / 2f;

        // Only a free end wall of a house with more than one floor and no picture is taken to bear
        // a name.
        static bool IsBeside(Vector3 local, House house) => house is { Floors: > 1, Mark: < 0 } && local.Z > 0f && local.Z < house.Depth
            && ((house.LeftFree && local.X is < 0f and > -Farthest) || (house.RightFree && local.X > house.Width && local.X < house.Width + Farthest));
    }

    /// <summary>Whoever comes to a gate sees it from afar: nothing that is lost there or stands at the kerb cuts it in two.</summary>
    public bool IsBeforeGate(Vector2 place, float near) =>
        Buildings.Exists(building => building.Shape == "gate" && Vector2.DistanceSquared(new(building.Pose.Origin.X, building.Pose.Origin.Z), place) < near * near);

    /// <summary>All places that a line asks for: along streets, in a rectangle, or a single one.</summary>
    private IEnumerable<Spot> Spread(PlanLine line, int first, string kind, Vector2 foot, Random random)
    {
        string where = line.Word(first, "the place");
        if (where.Contains(':', StringComparison.Ordinal) || TownPlan.IsPoint(where))
        {
            return Around(line, first, Plan.Spot(where, line), foot, random);
        }

        string[] without = (line.Option("but") ?? "").Split(',');
        // A street's own name goes before a kind of street, and "but" leaves streets out only when
        // a kind is meant.
        List<Street> streets = Plan.Streets.TryGetValue(where, out Street? one) ? [one] : [.. Plan.Streets.Values.Where(s => s.Kind.Name == where && !without.Contains(s.Name))];
        return streets.Count == 0 ? throw line.Fault($"'{where}' is neither a street, nor a kind of street, nor a place.") : streets.SelectMany(street => Along(line, first, street, kind));
    }

    private IEnumerable<Spot> Along(PlanLine line, int first, Street street, string kind)
    {
        string sides = line.Word(first + 1, "the side");
        (float from, float to) = line.Words.Count > first + 2 && line.Words[first + 2].Contains("..", StringComparison.Ordinal) ? Plan.Range(street, line.Words[first + 2], line) : (0f, street.Line.Length);
        float every = line.Value("every", 15f);
        ReadOnlyMemory<int> both = sides switch { "both" or "zigzag" => new[] { 1, -1 }, _ => new[] { street.Side(sides, from, to, line) } };
        var spots = new List<Spot>();
        foreach (int side in both.Span)
        {
            // With 15 between things the first stands at 7.5, then 22.5 and so on. In a zigzag
            // each side takes steps of 30, and the left starts at 15.
            float start = sides == "zigzag" && side < 0 ? every : every / 2f, step = sides == "zigzag" ? every * 2f : every;
            for (float passed = from + start; passed < to - 1f; passed += step)
            {
                Vector2 right = street.Line.Right(passed);
                // The line's own "off" goes before all else. Without a pavement the thing stands
                // just inside the edge of the lanes.
                float away = line.Value("off", side == 0 ? 0f : street.Kind.Walk > 0f ? street.HalfLanes + FromKerb(kind) : street.HalfLanes - 0.35f);
                float yaw = side == 0 ? Compass.Yaw(street.Line.Along(passed)) : Compass.Yaw(-right * side);
                // In the middle of the street side is zero and would cancel "off"; one makes it
                // count to the right.
                int way = side == 0 ? 1 : side;
                Vector2 place = street.Line.At(passed) + right * (way * away), along = street.Line.Along(passed);
                place += side != 0 && street.Kind.Walk > 0f ? along * ToGap(place, along) : Vector2.Zero;
                if (side != 0 && street.Kind.Walk > 0f && Town.Things.Thing.Height(kind) >= Tall)
                {
                    // From the thing to the end of the pavement, and a bit further to stand behind
                    // the fence.
                    Vector2 behind = BehindFence(place, street.HalfWidth - away + (Town.Things.Thing.Grows(kind) ? TrunkBehind : PostBehind));
                    if (behind != place)
                    {
                        // The kerb is kept free too, as the thing leans over it from behind the
                        // fence.
                        KeepClear(kind, place, yaw);
                        place = behind;
                    }
                    else if (IsBeforeGate(place, FromGate) && Land.Open.Sample(place + right * (way * (street.HalfWidth - away + 1f))) > 0f)
                    {
                        // Near a gate the post moves from the kerb to the far end of the pavement,
                        // but only where the ground behind is not open.
                        place += right * (way * (street.HalfWidth - away - AtWall));
                    }
                }

                spots.Add(new Spot(place, line.Option("face") is string face ? Compass.Yaw(face, line) : yaw));
            }
        }

        return spots;
    }

    private static IEnumerable<Spot> Around(PlanLine line, int first, Spot middle, Vector2 foot, Random random)
    {
        Vector2 size = Vector2.Zero;
        if (line.Words.Count > first + 1 && line.Words[first + 1].Split('x') is [string width, string depth] && PlanLine.IsNumber(width) && PlanLine.IsNumber(depth))
        {
            size = new Vector2(line.Parse(width), line.Parse(depth));
        }

        var spots = new List<Spot>();
        if (line.Option("grid") is string grid)
        {
            string[] counts = grid.Split('x');
            int columns = (int)line.Parse(counts[0]), rows = (int)line.Parse(counts[^1]);
            for (int row = 0; row < rows; row++)
            {
                for (int column = 0; column < columns; column++)
                {
                    // Things stand in the middle of their cells: three columns over a width of 6
                    // lie at -2, 0 and 2.
                    spots.Add(middle with { Place = middle.Place + size * new Vector2((column + 0.5f) / columns - 0.5f, (row + 0.5f) / rows - 0.5f) });
                }
            }

            return spots;
        }

        int count = line.Count("n", 1);
        if (size == Vector2.Zero)
        {
            // Side by side, across the direction they look in.
            Vector2 along = Compass.Direction(middle.Yaw + 90f);
            float step = line.Value("step", MathF.Max(0.85f, foot.X + 0.15f));
            for (int i = 0; i < count; i++)
            {
                // The row is centred on the place: four things with a step of 1 stand at -1.5,
                // -0.5, 0.5 and 1.5.
                spots.Add(middle with { Place = middle.Place + along * (step * (i - (count - 1) / 2f)) });
            }

            return spots;
        }

        float apart = line.Value("min", 1.2f);
        // Twelve tries for each thing wanted; where the rectangle is too crowded fewer come back,
        // instead of a search without end.
        for (int tries = 0; tries < count * 12 && spots.Count < count; tries++)
        {
            Vector2 place = middle.Place + size * new Vector2(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f);
            if (spots.TrueForAll(spot => (spot.Place - place).Length() >= apart))
            {
                // Without "face" each thing is turned by some quarter, give or take 12 degrees, so
                // that a heap looks neither combed nor wild.
                spots.Add(new Spot(place, line.Option("face") != null ? middle.Yaw : random.Next(4) * 90f + random.NextSingle() * 24f - 12f));
            }
        }

        return spots;
    }
}
