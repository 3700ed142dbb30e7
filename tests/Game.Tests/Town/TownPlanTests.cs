/*
 * Checks how a town plan, written as text, is read and laid out into houses, lamps, wires and
 * trees. Each test appends its own lines to the common Start, and Read writes the whole to a file
 * for TownPlan.Read to parse. TownLayout then builds from the plan, either with the Land shared
 * through s_land or with none passed in.
 */
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.Game.Tests.Town;

public sealed class TownPlanTests : IDisposable
{
    private const string Start = """
        kind main lanes=7 walk=2.7 drive=yes
        kind lane lanes=3.6
        style shop bay=4.7 depth=9 floors=2..3
        chunk City x=-100..100 z=-100..100
        street long main "Long Street" -60,0,1 60,0,1
        street short lane "Short Alley" 10,-40,1 10,40,1

        """;

    /// <summary>All mistakes are made in the same streets.</summary>
    private static readonly Lazy<Land> s_land = new(() =>
    {
        // The land is built from Start alone and before the file is deleted. Tests that pass it
        // must leave the streets as they are in Start.
        string file = Path.GetTempFileName();
        File.WriteAllText(file, Start);
        var land = new Land(TownPlan.Read(file));
        File.Delete(file);
        return land;
    });

    /// <summary>
    /// Complaints begin with the file's name, so it has to be plan.txt; a directory of its own
    /// keeps test cases apart.
    /// </summary>
    private readonly string _file = Path.Combine(Directory.CreateTempSubdirectory("corvane-plan-").FullName, "plan.txt");

    public void Dispose() => Directory.Delete(Path.GetDirectoryName(_file)!, true);

    private TownPlan Read(string more)
    {
        File.WriteAllText(_file, Start + more);
        return TownPlan.Read(_file);
    }

    [Theory]
    [InlineData("building x y", "'building' means nothing")]
    [InlineData("street third wide \"Third\" 0,0 1,1", "'wide' is no kind of street")]
    [InlineData("street long main \"Again\" 0,0 1,1", "'long' exists already")]
    [InlineData("street third main \"Third 0,0 1,1", "no closing quote")]
    [InlineData("street third main \"Third\" 0,0 1,one", "'one' is no number")]
    [InlineData("row nowhere N 0..10 shop", "no street 'nowhere'")]
    [InlineData("row long N 0..10 castle", "'castle' is no style")]
    [InlineData("row long mid 0..10 shop", "not in its middle")]
    [InlineData("front QQ 0,30 20,30 shop", "'QQ' is no direction")]
    [InlineData("props dragon 0,20", "nobody can build 'dragon'")]
    [InlineData("mural short end dragon", "nobody knows how to paint 'dragon'")]
    public void Mistakes_name_the_line(string line, string complaint)
    {
        InvalidDataException fault = Assert.Throws<InvalidDataException>(() => new TownLayout(Read("# a remark\n" + line), [], Trades.None, land: s_land.Value));

        Assert.StartsWith("plan.txt:8:", fault.Message);
        Assert.Contains(complaint, fault.Message);
    }

    [Theory]
    [InlineData("12..84", 12f, 84f)]
    [InlineData("start..short", 0f, 68.2f)]
    [InlineData("short+3..end-10", 74.8f, 110f)]
    public void Stretches_may_name_crossing_streets(string text, float from, float to)
    {
        TownPlan plan = Read("lane main");

        (float actualFrom, float actualTo) = plan.Range(plan.Streets["long"], text, plan.Lines[^1]);

        Assert.Equal(from, actualFrom, 0.3f);
        Assert.Equal(to, actualTo, 0.3f);
    }

    [Fact]
    public void Houses_fill_a_row_without_touching_the_streets()
    {
        var layout = new TownLayout(Read("row long N start..end shop seed=3\nrow long S start..end shop seed=4"), [], Trades.None);

        // Two sides of 120 less the alley's 3.6 leave about 233, and at 4.7 a bay that makes some
        // 49 houses.
        Assert.InRange(layout.Houses.Count, 40, 52);
        Assert.Empty(layout.Complaints);
        foreach (PlacedHouse placed in layout.Houses)
        {
            Assert.InRange(placed.House.Width, 3.4f, 6.2f);
            for (float x = 0.3f; x < placed.House.Width; x += 0.5f)
            {
                // One point 0.4 behind the front line and one 0.4 before it. Open is positive on
                // ground free of streets and negative on them, so the front must follow the
                // street's edge along its whole width.
                System.Numerics.Vector3 front = placed.Pose.Point(new(x, 0f, 0.4f)), street = placed.Pose.Point(new(x, 0f, -0.4f));
                Assert.True(layout.Land.Open.Sample(front.X, front.Z) > 0f, "A house stands on open ground.");
                Assert.True(layout.Land.Open.Sample(street.X, street.Z) < 0f, "A house doesn't reach its street.");
            }
        }
    }

    /// <summary>A post before one's nose cuts every view of a street in two.</summary>
    [Fact]
    public void Houses_carry_lamps_and_cables_and_trees_grow_behind_the_fence()
    {
        var layout = new TownLayout(Read("style home bay=8.4 depth=8 floors=1..2 gap=1.6 set=3.4\nrow long N start..end home seed=3\nrow long S start..end shop seed=4\nlamps long both every=17\npoles long S every=22\ntrees long N every=12"), [], Trades.None, land: s_land.Value);

        PlacedThing[] lamps = [.. layout.Things.Where(thing => thing.Kind is "walllamp" or "streetlamp")], trees = [.. layout.Things.Where(thing => thing.Kind == "tree")];
        // Comparing the two conditions checks both sides at once: below zero Z every lamp hangs on
        // a wall, and elsewhere none does.
        Assert.All(lamps, lamp => Assert.Equal(lamp.Pose.Origin.Z < 0f, lamp.Kind == "walllamp"));
        // One lamp every 17 along 120 gives about seven on a side; the range leaves room for a few
        // lost spots.
        Assert.InRange(lamps.Count(lamp => lamp.Kind == "walllamp"), 5, 7);
        Assert.Equal(4, layout.Wires.Count);
        // The plan asks for poles, yet only their wires may appear.
        Assert.DoesNotContain(layout.Things, thing => thing.Kind == "pole");
        Assert.InRange(trees.Length, 6, 10);
        Assert.All(trees, tree => Assert.True(layout.Land.Open.Sample(tree.Pose.Origin.X, tree.Pose.Origin.Z) > 0f, "A tree stands on the pavement."));
    }
}
