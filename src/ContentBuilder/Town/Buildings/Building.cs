/*
 * Finds the builder for a building's shape and holds the tools those builders share. Build looks
 * the shape up in a table and hands over the mesh. Body makes a walled block with windows, by way
 * of Around, which runs a callback once per side with the pose set to that wall. Skin, Around and
 * Name also serve builders that make their own walls. The pose belongs to the mesh and is shared
 * state, so Around restores it at the end.
 */
using System.Numerics;
using Corvane.ContentBuilder.Town.Layout;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Buildings;

/// <summary>All single buildings and landmarks that the plan can name by their shape.</summary>
public static class Building
{
    /// <summary>
    /// Keys are matched exactly, capitals included. A new kind of building needs its entry here,
    /// and one in FloorOf too if people walk on a raised floor round it.
    /// </summary>
    private static readonly Dictionary<string, Action<MeshBuilder, PlacedBuilding>> Shapes = new()
    {
        ["arcade"] = Arcade.Build,
        ["arch"] = StartArch.Build,
        ["banyan"] = (mesh, building) => Things.Tree.BuildBanyan(mesh, new Random(building.Seed), building.Height),
        ["belltower"] = BellTower.Build,
        ["carpark"] = CarPark.Build,
        ["chimney"] = Chimney.Build,
        ["cinema"] = Cinema.Build,
        ["civic"] = TownHall.Build,
        ["crane"] = HarbourCrane.Build,
        ["deckblock"] = DeckStalls.Build,
        ["factory"] = Factory.Build,
        ["flagpole"] = FlagPole.Build,
        ["gate"] = SplitGate.Build,
        ["gym"] = BoxingGym.Build,
        ["grandstand"] = Grandstand.Build,
        ["hall"] = MarketHall.Build,
        ["halte"] = BusStop.Build,
        ["hospital"] = Hospital.Build,
        ["kite"] = KitePole.Build,
        ["lighthouse"] = Lighthouse.Build,
        ["mast"] = RadioMast.Build,
        ["minaret"] = Minaret.Build,
        ["mosque"] = Mosque.Build,
        ["officetower"] = OfficeTower.Build,
        ["openhall"] = FishMarket.Build,
        ["pavilion"] = Pavilion.Build,
        ["pen"] = GoatPen.Build,
        ["pump"] = PumpHouse.Build,
        ["sail"] = SailMonument.Build,
        ["school"] = School.Build,
        ["shed"] = EngineShed.Build,
        ["ship"] = Ship.Build,
        ["silo"] = Silo.Build,
        ["stage"] = Stage.Build,
        ["station"] = Station.Build,
        ["tower"] = ClockTower.Build,
        ["warung"] = Warung.Build,
        ["watertank"] = WaterTower.Build,
        ["wreck"] = OldShip.Build,
    };

    /// <summary>
    /// Worth asking before Build, which throws a KeyNotFoundException for a shape that has no
    /// entry.
    /// </summary>
    public static bool Exists(string shape) => Shapes.ContainsKey(shape);

    public static void Build(MeshBuilder mesh, PlacedBuilding building) => Shapes[building.Shape](mesh, building);

    /// <summary>The floor on which people walk outside its walls, in its own space; nothing where they walk on the ground.</summary>
    public static (float Left, float Right, float Front, float Back)? FloorOf(PlacedBuilding building) => building.Shape switch
    {
        "school" => (-building.Size.X / 2f, building.Size.X / 2f, -building.Size.Y / 2f - School.Veranda, building.Size.Y / 2f),
        "mosque" or "pavilion" => (-building.Size.X / 2f, building.Size.X / 2f, -building.Size.Y / 2f, building.Size.Y / 2f),
        _ => null,
    };

    /// <summary>A material near by, a plain far away.</summary>
    public static Paint Skin(MeshBuilder mesh, Paint near) => mesh.Far ? new Paint(Paint.Distant, near.Color, 0f, near.Glow) : near;

    /// <summary>Four walls with rows of windows; the body stands in the middle of its pose.</summary>
    /// <param name="doors">So far to both sides of the middle its front has doors instead.</param>
    public static void Body(MeshBuilder mesh, PlacedBuilding building, Paint wall, Color trim, float width, float depth, float low, float high, int floors, float every = 2.4f, float firstSill = 1.1f, float doors = 0f)
    {
        float x = width / 2f, z = depth / 2f;
        mesh.Box(Skin(mesh, wall), new(-x, low, -z), new(x, high, z), Sides.Around);
        // Storeys are counted from the ground, not from the buried foot: low -0.8, high 7 and two
        // floors give 3.5 each. With low above 0 they start there.
        float storey = (high - MathF.Max(0f, low)) / floors;
        if (mesh.Far)
        {
            // From afar there are no doors, courses or painted spots to mind; bands of glass on
            // four sides are enough.
            Around(mesh, width, depth, length => DistantWindows(mesh, length, MathF.Max(0f, low) + firstSill, storey, floors));
            return;
        }

        const float Window = 1.1f, Rim = 0.15f;
        // The seed makes the windows come out alike at each build. One Random runs through all the
        // sides, so windows left out shift what later ones are given.
        var random = new Random(building.Seed);
        var house = new House { Trim = trim };
        // Remembered before Around turns the pose. The front is turned by 0, so an equal yaw later
        // on tells it from the other sides.
        float front = mesh.Pose.Yaw;
        Around(mesh, width, depth, length =>
        {
            Courses(mesh, wall, trim, length, low, high, storey, floors);
            // At least one window, however short the wall. A length of 12 with every = 2.4 gives
            // 4, with their middles at 1.5, 4.5, 7.5 and 10.5.
            int count = Math.Max(1, (int)((length - 1f) / every));
            for (int floor = 0; floor < floors; floor++)
            {
                for (int i = 0; i < count; i++)
                {
                    float middle = length * (i + 0.5f) / count;
                    // Doors take windows from the ground floor of the front and nowhere else. With
                    // doors = 1.1 the limit is 1.8, so on that wall of 12 the windows at 4.5 and
                    // 7.5 both go, each being 1.5 from the middle.
                    bool isDoor = floor == 0 && doors > 0f && mesh.Pose.Yaw == front && MathF.Abs(middle - length / 2f) < doors + Window / 2f + Rim;
                    // The spot is asked for at ground level whatever the floor, so a painted place
                    // loses its windows all the way up.
                    if (isDoor || building.IsPainted(mesh.Pose.Point(new Vector3(middle, 0f, 0f)), 0.6f))
                    {
                        continue;
                    }

                    // Height gives way to low storeys: 2.7 with a sill at 1.1 leaves 1.25 instead
                    // of 1.5. A storey has to exceed firstSill + 0.35 for any window to remain.
                    EndWall.FlatWindow(mesh, house, middle - Window / 2f, MathF.Max(0f, low) + floor * storey + firstSill, random, Window, MathF.Min(1.5f, storey - firstSill - 0.35f));
                }
            }
        });
    }

    /// <summary>A darker foot, pillars at the corners and a ledge for each floor: masons don't leave a large wall without any.</summary>
    private static void Courses(MeshBuilder mesh, Paint wall, Color trim, float length, float low, float high, float storey, int floors)
    {
        const float Foot = 0.6f, Pillar = 0.42f, Out = 0.04f, Ledge = 0.14f;
        float ground = MathF.Max(0f, low);
        // Reaches down to low, so the foot also covers the part of the wall below the ground.
        mesh.Box(Paint.Plaster(Color.Lerp(wall.Color, trim, 0.25f) * 0.74f), new(0f, low, -Out), new(length, ground + Foot, 0f), Sides.Front | Sides.Top);
        foreach (float x in (ReadOnlySpan<float>)[0f, length - Pillar])
        {
            mesh.Box(Paint.Plain(trim), new(x, ground + Foot, -Out), new(x + Pillar, high, 0f), Sides.Front | Sides.Left | Sides.Right);
        }

        for (int floor = 1; floor <= floors; floor++)
        {
            // Ledges between floors are centred on the floor line, so a storey of 3.5 puts the
            // first at 3.43 to 3.57. The last one closes the wall, 0.3 under its top.
            float at = floor == floors ? high - 0.3f : ground + floor * storey - Ledge / 2f;
            // Twice as far out as the pillars, so that the ledge runs across them unbroken.
            mesh.Box(Paint.Plain(trim), new(0f, at, -2f * Out), new(length, at + Ledge, 0f), Sides.Front | Sides.Top | Sides.Bottom);
        }
    }

    /// <summary>From afar neighbouring windows are one dark band.</summary>
    private static void DistantWindows(MeshBuilder mesh, float length, float sill, float storey, int floors)
    {
        const float Band = 5.5f, Wall = 1.1f, High = 1.4f, Out = -0.1f;
        var glass = new Paint(Paint.Distant, Color.Parse("7E97A6"));
        // A wall of 20 gets 3 bands, each 6.67 long less 1.1 of wall between them.
        int count = Math.Max(1, (int)(length / Band));
        for (int i = 0; i < count * floors; i++)
        {
            // One loop walks the whole grid: with 3 bands, i = 4 is the second band on the second
            // floor. i / count has to stay an integer division, or the bands would climb along the
            // wall.
            float left = length * (i % count) / count + Wall / 2f, right = length * (i % count + 1f) / count - Wall / 2f, low = sill + i / count * storey;
            mesh.Quad(glass, new(left, low, Out), new(right, low, Out), new(right, low + High, Out), new(left, low + High, Out));
        }
    }

    /// <summary>Builds once for every side, with x running along the wall and −Z looking out.</summary>
    public static void Around(MeshBuilder mesh, float width, float depth, Action<float> side)
    {
        Pose before = mesh.Pose;
        float x = width / 2f, z = depth / 2f;
        // The order is front, left, right, back, and callers that count sides depend on the front
        // being first. Each start is the corner from which x runs along the wall, with its outside
        // at -Z.
        foreach ((Vector3 at, float turn, float length) in (ReadOnlySpan<(Vector3, float, float)>)[(new(-x, 0f, -z), 0f, width), (new(-x, 0f, z), 90f, depth), (new(x, 0f, -z), -90f, depth), (new(x, 0f, z), 180f, width)])
        {
            // Set from the saved pose every time, so a callback that moves the pose can't shift
            // the next side.
            mesh.Pose = before.Then(at, turn);
            side(length);
        }

        mesh.Pose = before;
    }

    /// <summary>The building's own sign over its front.</summary>
    public static void Name(MeshBuilder mesh, PlacedBuilding building, Color rim, float width, float low, float front, float thick = 0.15f)
    {
        // A negative number means that the building has no sign.
        if (building.Sign >= 0)
        {
            // A quarter as high as it is wide: a width of 4.4 from 2.7 up ends at 3.8.
            SignBoard.Build(mesh, building.Sign, rim, -width / 2f, width / 2f, low, low + width / 4f, front, thick);
        }
    }
}
