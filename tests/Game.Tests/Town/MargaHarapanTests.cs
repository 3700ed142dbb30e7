using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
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
        Assert.InRange(check.Walkable, 85_000, 105_000);
    }

    [Fact]
    public void Every_arrival_point_exists_once_and_lies_in_a_chunk()
    {
        string[] names = [.. town.Places.spawns.Select(spawn => spawn.name)];

        Assert.Equal(names.Distinct(), names);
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
            PlacedHouse? rival = shops.Where(other => other != shop && other.House.Trade == shop.House.Trade).MinBy(other => Vector3.Distance(other.Middle, shop.Middle));
            if (rival != null && Vector3.Distance(rival.Middle, shop.Middle) < 2.5f * shop.House.Width)
            {
                faults.Add($"{shop.House.Trade!.Name} at {shop.Middle.X:0}, {shop.Middle.Z:0} and {rival.Middle.X:0}, {rival.Middle.Z:0}");
            }
        }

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
                Vector3 place = shop.Pose.Local(ShopRoom.Stand(shop.Pose, shop.House, person).Origin);
                foreach ((Vector2 middle, Vector2 size) in ShopRoom.Blocks(shop.House))
                {
                    Vector2 gap = Vector2.Abs(new Vector2(place.X, -place.Z) - middle) - size / 2f;
                    Assert.True(MathF.Max(gap.X, gap.Y) >= Body, $"{shop.House.Trade.Name}: somebody who should {person.Clip} stands in a block.");
                }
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
        Vector2 aside = at - street.Line.At(passed);

        Assert.Equal(1.75f, distance, 0.05f);
        Assert.True(Vector2.Dot(aside, new Vector2(way.Y, -way.X)) < 0f);
    }
}
