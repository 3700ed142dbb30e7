/*
 * Scatters small things over the finished town: goods, plants and scooters before the houses,
 * grass and leaves on the ground. DressFronts chooses and Put decides, dropping whatever doesn't
 * fit and marking the rest in Occupied. DressGround only reads Occupied, since grass and leaves
 * block nobody. Houses, doors and trees must be placed before, because the checks and the leaves
 * below trees go by them.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    /// <summary>
    /// A name that is listed twice is drawn twice as often: "pots" make up two of the five for
    /// "kos". A style without an entry gets nothing at all, not even by the kerb.
    /// </summary>
    private static readonly Dictionary<string, string[]> FrontThings = new()
    {
        ["shop"] = ["pots", "crates", "gas", "water", "sign", "pots", "cat", "bin", "fridge", "jars"],
        ["old"] = ["jars", "pots", "crates", "gas", "rack", "cat"],
        ["neon"] = ["sign", "bin", "pots", "water", "crates"],
        ["warung"] = ["gas", "water", "crates", "pots", "cat", "fridge"],
        ["kos"] = ["pots", "pots", "bin", "cat", "bench"],
        ["store"] = ["pallets", "crates", "drum", "tyres"],
        ["office"] = ["pots", "pots", "bin", "sign"],
    };

    private const float WidestPavement = 8f;

    private static readonly string[] KerbThings = ["scooter", "scooter", "scooter", "bin", "bench", "pots", "sign"];

    /// <summary>Shops put out what they sell, neighbours their plants; between them and the kerb people can still pass.</summary>
    private void DressFronts()
    {
        foreach (PlacedHouse placed in Houses)
        {
            House house = placed.House;
            if (!FrontThings.TryGetValue(house.Style, out string[]? choice))
            {
                continue;
            }

            Random random = house.Luck(7);
            bool alley = house.AwningDepth < 1f;
            // One place near each end of the front, at 0.75 and 4.25 m for a width of 5 m. Where
            // the house has a door, the one beyond 1 m is left empty. In an alley a place is
            // filled in 40 of 100 cases, elsewhere in 70.
            foreach (float x in (ReadOnlySpan<float>)[0.75f, house.Width - 0.75f])
            {
                // An open shop has put out its goods already.
                if (house.Trade == null && random.Next(100) < (alley ? 40 : 70) && !(house.HasDoor && x > 1f))
                {
                    Put(choice[random.Next(choice.Length)], placed, x, 0.42f, 0f, random);
                }
            }

            if (alley || random.Next(100) >= 50)
            {
                continue;
            }

            // By the kerb, between two fronts, so that the shops stay in sight.
            string kind = KerbThings[random.Next(KerbThings.Length)];
            Vector3 front = placed.Pose.Point(new Vector3(house.Width, 0f, -0.05f));
            // The distance to the road, taken just before the house's corner, is used below as the
            // distance from front to kerb, so the thing is set back from the road and not out from
            // the wall.
            float kerb = Land.Road.Sample(new Vector2(front.X, front.Z));
            if (kerb > WidestPavement)
            {
                // It looks on a square: what stood by the road would stand lost in the middle.
                continue;
            }

            if (kind == "scooter")
            {
                int count = 1 + random.Next(2);
                for (int i = 0; i < count; i++)
                {
                    // Scooters are centred on the line between two fronts: one stands right on it,
                    // two stand half a step to either side. Each is turned up to 5 degrees off
                    // square.
                    Put(kind, placed, house.Width + (i - (count - 1) / 2f) * ScooterStep, kerb - ScooterFromKerb, 90f + random.Next(-5, 6), random);
                }
            }
            else
            {
                Put(kind, placed, house.Width, kerb - FromKerb(kind), 180f, random);
            }
        }
    }

    /// <summary>Grass in yards and along walls, leaves below the trees.</summary>
    private void DressGround()
    {
        // The fixed seed gives the same ground for the same plan. All loops below share it, so one
        // more draw anywhere shifts everything after it.
        var random = new Random(41);
        foreach (OpenGround ground in Plan.Grounds.Where(g => g.Kind is "yard" or "green"))
        {
            Vector2 min = new(ground.Outline.Min(p => p.X), ground.Outline.Min(p => p.Y)), max = new(ground.Outline.Max(p => p.X), ground.Outline.Max(p => p.Y));
            // One try for every 14 square metres of the box around the outline: 28 by 10 m gives
            // 20. Tries that fall outside the outline are lost, so a slanted ground gets fewer.
            for (int i = (int)((max.X - min.X) * (max.Y - min.Y) / 14f); i > 0; i--)
            {
                Vector2 p = min + (max - min) * new Vector2(random.NextSingle(), random.NextSingle());
                // Negative inside the outline. The chance falls with the distance from the edge:
                // in a yard about 0.88 at 1 m and 0.19 at 10 m, on a green certain at 1 m and 0.36
                // at 10 m.
                float edge = ground.Distance(p);

                // Feet and wheels keep the middle bare, of lawns less so.
                if (edge < -0.2f && random.NextSingle() < MathF.Exp(edge * 0.22f) + (ground.Kind == "green" ? 0.25f : 0.08f) && Occupied[p] == 0 && Land.Pavement.Sample(p) > 0.5f && Land.Water.Sample(p) > 0.4f)
                {
                    Things.Add(new PlacedThing("tuft", new Pose(Land.On(p), random.Next(360)), random.Next(1 << 20), 0.8f + 0.7f * random.NextSingle()));
                }
            }
        }

        // The wind sweeps them into the gutters.
        foreach (Street street in Plan.Streets.Values.Where(s => s.Kind.Drive && s.Kind.Walk > 0f))
        {
            for (float at = 3f; at < street.Line.Length; at += 4f + 6f * random.NextSingle())
            {
                float far = random.NextSingle();
                // Squaring draws the leaves to the lane's edge: a draw of 0.5 lies only 0.75 m
                // from it, and the farthest 3 m.
                Vector2 gutter = street.Line.At(at) + street.Line.Right(at) * ((random.Next(2) == 0 ? -1f : 1f) * (street.HalfLanes - 3f * far * far));
                Things.Add(new PlacedThing("leaves", new Pose(Land.On(gutter), 0f), random.Next(1 << 20)));
            }
        }

        // Under open sky they come from somewhere, too, a handful at a time.
        foreach (OpenGround ground in Plan.Grounds.Where(g => g.Kind is "square" or "yard" or "green"))
        {
            const float Each = 85f;
            Vector2 min = new(ground.Outline.Min(p => p.X), ground.Outline.Min(p => p.Y)), max = new(ground.Outline.Max(p => p.X), ground.Outline.Max(p => p.Y));
            for (int i = (int)((max.X - min.X) * (max.Y - min.Y) / Each); i > 0; i--)
            {
                Vector2 p = min + (max - min) * new Vector2(random.NextSingle(), random.NextSingle());
                // Stricter than for grass: a metre inside the edge, well away from water and on
                // level ground.
                if (ground.Distance(p) < -1f && Occupied[p] == 0 && Land.Pavement.Sample(p) > 0.5f && Land.Water.Sample(p) > 3.6f && IsLevel(p, new Vector2(5f), 0.02f))
                {
                    Things.Add(new PlacedThing("leaves", new Pose(Land.On(p), 0f), random.Next(1 << 20)));
                }
            }
        }

        // The copy is needed because the loop adds to the list it reads from.
        foreach (PlacedThing tree in Things.Where(t => t.Kind == "tree").ToList())
        {
            var place = new Vector2(tree.Pose.Origin.X, tree.Pose.Origin.Z);
            if (Land.Open.Sample(place) < 0f)
            {
                Things.Add(new PlacedThing("leaves", tree.Pose, tree.Seed));
            }
        }
    }

    /// <summary>
    /// Places a thing x metres along the front and "before" metres out from it, turned relative to
    /// the house. If any check fails nothing is placed and nobody is told. The seed is drawn only
    /// on success, so a refused thing also changes the later draws of the same house.
    /// </summary>
    private void Put(string kind, PlacedHouse house, float x, float before, float turn, Random random)
    {
        Pose pose = house.Pose.Then(new Vector3(x, 0f, -before), turn);
        var place = new Vector2(pose.Origin.X, pose.Origin.Z);
        Vector2 foot = Town.Things.Thing.Footprint(kind);
        bool atDoor = Doors.Exists(door => (new Vector2(door.Place.X, door.Place.Z) - place).Length() < 2.6f);
        if (!atDoor && Land.Road.Sample(place) > 0.3f && Land.Open.Sample(place) < -0.05f && Land.Water.Sample(place) > 0.5f && Occupied.IsFree(place, foot, pose.Yaw) && LeavesWay(kind, place, pose.Yaw))
        {
            // Marked at once, so that the next thing, also one of a neighbour's, finds the place
            // taken.
            Occupied.Mark(place, foot, pose.Yaw, Occupied.Thing);
            Block(kind, place, pose.Yaw);
            Things.Add(new PlacedThing(kind, pose with { Origin = Land.On(place) }, random.Next(1 << 20)));
        }
    }
}
