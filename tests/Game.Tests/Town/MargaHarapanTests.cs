/*
 * Checks the town as it is really laid out for faults a player would run into: places out of
 * reach, goods or grass where people stand, hidden names, traffic on the wrong side. Laid reads
 * the plan, signs and trades from the repository and builds the layout and its places. The tests
 * share that one result, so they must only read it. Most go over every house, spawn or thing, so a
 * change to the plan's text files can make them fail without any change in code.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Buildings;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.ContentBuilder.Town.Things;
using Corvane.ContentBuilder.Vehicles;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Town;

namespace Corvane.Game.Tests.Town;

/// <summary>The real plan, laid out once.</summary>
public sealed class MargaHarapanTests(MargaHarapanTests.Laid town) : IClassFixture<MargaHarapanTests.Laid>
{
    public sealed class Laid
    {
        public Laid()
        {
            string folder = Path.Combine(Repository, "content", "town");
            Layout = new TownLayout(TownPlan.Read(Path.Combine(folder, "plan.txt")), Sign.Read(Path.Combine(folder, "signs.txt")), Trades.Read(folder));
            Places = new PlacesWriter(Layout).Write([]);
        }

        /// <summary>
        /// Climbs from the folder of the running tests to the one that holds the solution file, so
        /// the tests have to run from somewhere below it.
        /// </summary>
        public static string Repository
        {
            get
            {
                DirectoryInfo? at = new(AppContext.BaseDirectory);
                while (!File.Exists(Path.Combine(at!.FullName, "CorvaneArmy.slnx")))
                {
                    at = at.Parent;
                }

                return at.FullName;
            }
        }

        public TownLayout Layout { get; }

        public TownPlaces Places { get; }
    }

    [Fact]
    public void Everything_can_be_reached_from_the_players_door()
    {
        var check = new TownCheck(town.Layout, town.Places);

        Assert.Empty(check.Complaints);
        // A second guard beside the complaints: a walkable area far from its usual size means that
        // much was cut off or wrongly opened.
        Assert.InRange(check.Walkable, 85_000, 105_000);
    }

    [Fact]
    public void Every_arrival_point_exists_once_and_lies_in_a_chunk()
    {
        string[] names = [.. town.Places.spawns.Select(spawn => spawn.name)];

        // Distinct keeps the order, so the two lists are equal only if no name comes twice.
        Assert.Equal(names.Distinct(), names);
        // Names beginning with CORNER_ are exempt; all others must be members of SpawnPosition, or
        // game code could not ask for them.
        Assert.All(names.Where(static name => !name.StartsWith("CORNER_", StringComparison.Ordinal)), name => Assert.True(Enum.TryParse(name, out SpawnPosition _), $"No arrival point is called {name}."));
        Assert.All(town.Places.spawns, spawn => Assert.Contains(town.Places.chunks, chunk => chunk.name == spawn.chunk));
    }

    /// <summary>Four houses to the left and to the right, and those across a narrow street.</summary>
    [Fact]
    public void No_two_shops_next_to_each_other_sell_the_same()
    {
        List<PlacedHouse> shops = [.. town.Layout.Houses.Where(placed => placed.House.IsOpenShop)];
        var faults = new List<string>();
        foreach (PlacedHouse shop in shops)
        {
            // Only the nearest shop of the same trade counts, and it must be at least 2.5 of this
            // shop's widths away from middle to middle: 10 m for a house 4 m wide. A trade with a
            // single shop has no rival, and MinBy gives null.
            PlacedHouse? rival = shops.Where(other => other != shop && other.House.Trade == shop.House.Trade).MinBy(other => Vector3.Distance(other.Middle, shop.Middle));
            if (rival != null && Vector3.Distance(rival.Middle, shop.Middle) < 2.5f * shop.House.Width)
            {
                faults.Add($"{shop.House.Trade!.Name} at {shop.Middle.X:0}, {shop.Middle.Z:0} and {rival.Middle.X:0}, {rival.Middle.Z:0}");
            }
        }

        // Keeps the test from passing merely because there are few shops to compare.
        Assert.True(shops.Select(shop => shop.House.Trade).Distinct().Count() >= 16, "Some trades have no shop.");
        Assert.Empty(faults);
    }

    /// <summary>In the narrowest house, too.</summary>
    [Fact]
    public void Nobody_stands_in_a_shops_goods()
    {
        const float Body = 0.15f;
        foreach (PlacedHouse shop in town.Layout.Houses.Where(placed => placed.House.IsOpenShop))
        {
            foreach (Trade.Worker person in shop.House.Trade!.People.Where(person => person.Clip != "sit_loop"))
            {
                // Stand answers in the town's coordinates; Local brings the spot back into the
                // house's own, in which the blocks are given.
                Vector3 place = shop.Pose.Local(ShopRoom.Stand(shop.Pose, shop.House, person).Origin);
                foreach ((Vector2 middle, Vector2 size) in ShopRoom.Blocks(shop.House))
                {
                    // Blocks count their depth against Z, hence the minus. The gap is negative on
                    // an axis where the person is within the block, and one axis with 0.15 m to
                    // spare is enough: 0.7 m from the middle of a block 1 m wide leaves 0.2,
                    // whatever the other axis says.
                    Vector2 gap = Vector2.Abs(new Vector2(place.X, -place.Z) - middle) - size / 2f;
                    Assert.True(MathF.Max(gap.X, gap.Y) >= Body, $"{shop.House.Trade.Name}: somebody who should {person.Clip} stands in a block.");
                }
            }
        }
    }

    [Fact]
    public void No_lawn_grows_through_the_floor_of_a_shop_or_of_the_schools_veranda()
    {
        const float Wall = 0.45f, SchoolFloor = 0.3f;
        PlacedBuilding school = town.Layout.Buildings.Single(static building => building.Shape == "school");
        (float left, float right, float front, float back) = Building.FloorOf(school)!.Value;
        // Shop floors lie at the height of their pose. The school's is moved to its front left
        // corner, so that it too runs from 0 to width and depth, and its grass may rise to 0.3 m.
        IEnumerable<(string Name, Pose Corner, float Width, float Depth, float High)> floors = town.Layout.Houses.Where(static placed => placed.House.IsOpenShop)
            .Select(static shop => (shop.House.Trade!.Name, shop.Pose, shop.House.Width, shop.House.Depth, 0f))
            .Append((school.Name, school.Pose.Then(new Vector3(left, 0f, front)), right - left, back - front, SchoolFloor));
        foreach ((string name, Pose corner, float width, float depth, float high) in floors)
        {
            Vector3 middle = corner.Point(new Vector3(width / 2f, 0f, depth / 2f));
            // Half of width plus depth is never less than half the diagonal, so the square covers
            // the floor however the house is turned. For 6 by 10 m it reaches 9 m, where the
            // farthest corner is 5.8 m away.
            int reach = (int)(width + depth) / 2 + 1;
            var ground = new CollisionData();
            town.Layout.Land.Mesher.Build(ground, (int)middle.X - reach, (int)middle.Z - reach, (int)middle.X + reach, (int)middle.Z + reach, 1);
            foreach (CollisionTriangle piece in ground.Triangles.Where(static piece => piece.Ground == GroundKind.Grass))
            {
                // Each piece of grass is judged by its centre, in the floor's own coordinates. It
                // fails only if it lies more than 0.45 m inside every edge and above the floor;
                // grass below the floor is allowed.
                Vector3 at = corner.Local((piece.A + piece.B + piece.C) / 3f);
                Assert.False(at.X > Wall && at.Z > Wall && at.X < width - Wall && at.Z < depth - Wall && at.Y > high, $"{name} at {middle:0}: a lawn {at.Y - high:0.00} m above its floor at {at:0.00}");
            }
        }
    }

    [Fact]
    public void Traffic_keeps_to_the_left_of_its_street()
    {
        TownPlaces.Lane lane = town.Places.lanes.Find(l => l.name == "merdeka")!;
        Street street = town.Layout.Plan.Streets["merdeka"];
        Vector2 at = new(lane.points[1].X, lane.points[1].Z), way = Vector2.Normalize(at - new Vector2(lane.points[0].X, lane.points[0].Z));
        (float passed, float distance) = street.Line.Nearest(at);
        // Points from the middle of the street to the lane, 1.75 m away.
        Vector2 aside = at - street.Line.At(passed);

        Assert.Equal(1.75f, distance, 0.05f);
        // For traffic along +Z, way is (0,1) and the vector here is (1,0), its right-hand side. A
        // negative product therefore puts the lane on the left.
        Assert.True(Vector2.Dot(aside, new Vector2(way.Y, -way.X)) < 0f);
    }

    /// <summary>Banners, lamps, awnings, crowns and neighbours: whatever is added later, the names stay readable.</summary>
    [Fact]
    public void Nothing_hangs_or_grows_before_a_name()
    {
        var scene = new TownScene(town.Layout, new ParkedVehicles(VehicleShape.ReadAll(Path.Combine(Laid.Repository, "content", "vehicles", "shapes.txt"))));
        // The scene has to be built before the search, for what may cover a sign is only in it
        // then.
        scene.Build();

        Assert.Empty(CoveredSigns.Find(town.Layout, scene));
    }

    /// <summary>Days begin and end there, and quests send everybody through it.</summary>
    [Fact]
    public void The_schools_gate_stands_free_from_all_over_the_yard()
    {
        const float Slim = 0.5f, Tall = 2.9f;
        Vector2 gate = new(-62f, 200f);
        // Only things taller than 2.9 m count as posts. Exists is asked first, so that Height is
        // never asked about an unknown kind.
        Vector2[] posts = [.. town.Layout.Things.Where(static thing => Thing.Exists(thing.Kind) && Thing.Height(thing.Kind) > Tall).Select(static thing => new Vector2(thing.Pose.Origin.X, thing.Pose.Origin.Z))];
        int free = 0, all = 0;
        for (float x = -92f; x <= -32f; x += 4f)
        {
            for (float z = 212f; z <= 232f; z += 4f)
            {
                Vector2 from = new(x, z), way = gate - from;
                // The product gives how far along the line of sight the post stands, 0 at the
                // viewer and 1 at the gate. From (-62,212) a post at (-61.7,206) lies at 0.5 and
                // 0.3 m aside, less than Slim, so the view is cut. Posts behind the viewer or
                // beyond the gate don't matter.
                bool isCut = Array.Exists(posts, post => Vector2.Dot(post - from, way) / way.LengthSquared() is > 0f and < 1f and var passed && Vector2.Distance(from + way * passed, post) < Slim);
                (free, all) = (free + (isCut ? 0 : 1), all + 1);
            }
        }

        // The grid has 16 by 6 points, 96 in all; whole-number division makes the least 81 free
        // ones.
        Assert.InRange(free, all * 17 / 20, all);
    }
}
