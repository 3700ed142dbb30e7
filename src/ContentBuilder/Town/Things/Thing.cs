/*
 * Turns the names used in a plan into measures and meshes. One table holds the footprint, the
 * height and the builder for each name. Footprint, Height and Build look the name up there and
 * throw when it is unknown, so ask Exists first. Grows goes by its own list of names, which has to
 * be kept in step with the table by hand.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>Everything smaller than a house that the plan can name.</summary>
public static class Thing
{
    /// <summary>
    /// Each entry gives width and depth, then height, then the builder. The height isn't that of
    /// the mesh: "pole" has 5, though Pole.Build goes up to 8.6. Where the foot is Vector2.Zero the
    /// height is 0 too, but "cat", "goal" and both mats have a foot and no height. "lamp" and
    /// "streetlamp" are two names for the same builder and measures. "angkot", "becak", "car" and
    /// "scooter" have no builder. A name entered twice would not fail: the later entry would
    /// replace the earlier.
    /// </summary>
    private static readonly Dictionary<string, Kind> Kinds = new()
    {
        ["angkot"] = new(new(1.95f, 5.2f), 2.4f),
        ["banner"] = new(new(0.2f, 0.2f), 3f, Banner.Build),
        ["becak"] = new(new(1f, 2.3f), 1.5f),
        ["bench"] = new(new(1.7f, 0.55f), 0.5f, Bench.Build),
        ["bin"] = new(new(0.5f, 0.5f), 0.9f, Bin.Build),
        ["boat"] = new(new(1.7f, 5f), 0.8f, Boat.Build),
        ["bulbs"] = new(Vector2.Zero, 0f, BulbString.Build),
        ["bus"] = new(new(2.35f, 7.5f), 2.7f, Bus.Build),
        ["cat"] = new(new(0.3f, 0.4f), 0f, Cat.Build),
        ["car"] = new(new(1.75f, 4.1f), 1.4f),
        ["cart"] = new(new(1.9f, 1.3f), 1.2f, Cart.Build),
        ["container"] = new(new(2.4f, 6f), 2.5f, Container.Build),
        ["crates"] = new(new(1.2f, 1f), 1f, Crates.Build),
        ["corner-buoy"] = new(new(0.95f, 0.95f), 1.7f, CornerMark.Buoy),
        ["corner-cage"] = new(new(0.44f, 0.44f), 2f, CornerMark.Cage),
        ["corner-coins"] = new(new(0.72f, 0.72f), 2.4f, CornerMark.Coins),
        ["corner-lanterns"] = new(new(0.6f, 0.6f), 2f, CornerMark.Lanterns),
        ["corner-pencil"] = new(new(0.68f, 0.68f), 1.2f, CornerMark.Pencil),
        ["corner-pillar"] = new(new(1f, 1f), 2.8f, CornerMark.Pillar),
        ["corner-reel"] = new(new(0.64f, 0.64f), 2.6f, CornerMark.Reel),
        ["corner-wheels"] = new(new(1.24f, 0.9f), 1.3f, CornerMark.Wheels),
        ["courtnet"] = new(new(6.2f, 0.3f), 1.5f, CourtNet.Build),
        ["dryingmat"] = new(new(2.5f, 1.7f), 0f, SpreadMat.Dry),
        ["drum"] = new(new(0.65f, 0.65f), 0.9f, Drum.Build),
        ["flags"] = new(Vector2.Zero, 0f, Bunting.Build),
        ["flowers"] = new(new(2.4f, 1.2f), 0.5f, FlowerBed.Build),
        ["forest"] = new(new(0.6f, 0.6f), 3f, Tree.BuildForest),
        ["fridge"] = new(new(0.75f, 0.65f), 1.8f, Fridge.Build),
        ["gas"] = new(new(1.1f, 0.4f), 0.4f, GasBottles.Build),
        ["goal"] = new(new(5f, 0.3f), 0f, Goal.Build),
        ["hoop"] = new(new(0.4f, 0.4f), 3f, Hoop.Build),
        ["jars"] = new(new(1f, 0.7f), 0.6f, Jars.Build),
        ["kiosk"] = new(new(2f, 1.6f), 2.4f, Kiosk.Build),
        ["kite"] = new(Vector2.Zero, 0f, Kite.Build),
        ["lamp"] = new(new(0.25f, 0.25f), 5f, StreetLamp.Build),
        ["lantern"] = new(new(0.25f, 0.25f), 3f, Lantern.Build),
        ["leaves"] = new(Vector2.Zero, 0f, FallenLeaves.Build),
        ["liftnet"] = new(Vector2.Zero, 0f, LiftNet.Build),
        ["lotus"] = new(Vector2.Zero, 0f, Lotus.Build),
        ["nets"] = new(new(1.6f, 1.2f), 0.5f, Nets.Build),
        ["pallets"] = new(new(1.2f, 1.1f), 0.6f, Pallets.Build),
        ["palm"] = new(new(0.4f, 0.4f), 3f, Palm.Build),
        ["pine"] = new(new(0.3f, 0.3f), 3f, Pine.Build),
        ["pole"] = new(new(0.35f, 0.35f), 5f, Pole.Build),
        ["pots"] = new(new(1.4f, 0.5f), 0.6f, Pots.Build),
        ["restmat"] = new(new(2.5f, 2.1f), 0f, SpreadMat.Rest),
        ["rack"] = new(new(1.8f, 0.5f), 1.6f, ClothRack.Build),
        ["sailboat"] = new(Vector2.Zero, 0f, SailBoat.Build),
        ["scooter"] = new(new(0.7f, 1.9f), 1f),
        ["shade"] = new(new(0.5f, 0.5f), 3f, Tree.BuildShade),
        ["sign"] = new(new(0.7f, 0.6f), 0.9f, PavementSign.Build),
        ["signal"] = new(new(0.3f, 0.3f), 4f, RailSignal.Build),
        ["spanduk"] = new(Vector2.Zero, 0f, Spanduk.Build),
        ["stall"] = new(new(2.6f, 1.8f), 1.1f, MarketStall.Build),
        ["streetlamp"] = new(new(0.25f, 0.25f), 5f, StreetLamp.Build),
        ["table"] = new(new(1.7f, 1.7f), 0.75f, CafeTable.Build),
        ["trafficsign"] = new(new(0.2f, 0.2f), 2.5f, TrafficSign.Build),
        ["tree"] = new(new(0.5f, 0.5f), 3f, Tree.Build),
        ["tuft"] = new(Vector2.Zero, 0f, GrassTuft.Build),
        ["tyres"] = new(new(0.8f, 0.8f), 0.8f, Tyres.Build),
        ["poleumbrella"] = new(Vector2.Zero, 0f, HangingUmbrella.BuildOnPoles),
        ["umbrella"] = new(Vector2.Zero, 0f, HangingUmbrella.Build),
        ["walllamp"] = new(Vector2.Zero, 0f, StreetLamp.BuildOnWall),
        ["wallpole"] = new(Vector2.Zero, 0f, Pole.BuildOnWall),
        ["washing"] = new(Vector2.Zero, 0f, WashingLine.Build),
        ["water"] = new(new(1.1f, 0.4f), 0.9f, WaterBottles.Build),
        ["wagon"] = new(new(2.7f, 9f), 3.4f, Wagon.Build),
    };

    /// <summary>
    /// A live view of the keys, not a copy. Dictionary promises no order, so sort the names where
    /// order matters.
    /// </summary>
    public static IEnumerable<string> All => Kinds.Keys;

    /// <summary>
    /// Upper and lower case count: "tree" is known, "Tree" is not. The four names without a builder
    /// are found too, so a yes doesn't mean that Build can be called.
    /// </summary>
    public static bool Exists(string kind) => Kinds.ContainsKey(kind);

    /// <summary>Width of the front and depth on the ground; nothing for what hangs above it.</summary>
    public static Vector2 Footprint(string kind) => Kinds[kind].Foot;

    /// <summary>How high it stops people.</summary>
    public static float Height(string kind) => Kinds[kind].Height;

    /// <summary>Whether it has a crown, which may reach into a house.</summary>
    public static bool Grows(string kind) => kind is "tree" or "shade" or "forest" or "pine" or "palm";

    /// <summary>
    /// A fresh Random from the seed repeats the same luck at each call, so the near and far meshes
    /// of one thing agree as far as its builder draws in the same order. The size goes on as the
    /// last argument, which StreetLamp.BuildOnWall takes as its reach. The kind must have a
    /// builder: the ! only quiets the compiler, and "car" would end in a NullReferenceException.
    /// </summary>
    public static void Build(MeshBuilder mesh, string kind, int seed, float size) => Kinds[kind].Build!(mesh, new Random(seed), size);

    /// <param name="Build">Nothing for what people ride: see <see cref="ParkedVehicles"/>.</param>
    private sealed record Kind(Vector2 Foot, float Height, Action<MeshBuilder, Random, float>? Build = null);
}
