using System.Numerics;
using Corvane.ContentBuilder.Town.Buildings;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Everything the plan asks for, at its final place. Whatever stands first keeps its ground.</summary>
public sealed partial class TownLayout
{
    private readonly IReadOnlyList<Sign> _signs;

    /// <summary>So many signs decide who sells what where. The others only take turns with them.</summary>
    private readonly int _planned;
    private readonly Trades _trades;
    private readonly IReadOnlySet<string>? _open;

    /// <param name="open">The scenes that exist; doors to others are shut. Nothing: all are open.</param>
    /// <param name="land">The land of a plan with the same streets, which takes long to shape.</param>
    public TownLayout(TownPlan plan, IReadOnlyList<Sign> signs, Trades trades, IReadOnlySet<string>? open = null, Land? land = null)
    {
        _trades = trades;
        _open = open;
        Plan = plan;
        _signs = signs;
        _planned = signs.Count(sign => sign.Like < 0);
        Land = land ?? new Land(plan);
        Way = new FreeWay(plan, Land);
        PlaceBuildings();
        PlaceRows();
        PlaceDoors();
        PlaceTrades();
        Houses.ForEach(placed =>
        {
            House house = placed.House;
            house.BackFree = IsSeenFromBehind(placed);
            house.View = Palette.GardenAt(Plan.ChunkAt(new Vector2(placed.Middle.X, placed.Middle.Z))?.Gang ?? "", placed.Middle);
            house.LeftShut = IsBuiltUp(placed, new(0f, 0.5f), new(0f, house.Depth - 0.5f), -Vector2.UnitX);
            house.RightShut = IsBuiltUp(placed, new(house.Width, 0.5f), new(house.Width, house.Depth - 0.5f), Vector2.UnitX);
            house.BackShut = IsBuiltUp(placed, new(0.5f, house.Depth), new(house.Width - 0.5f, house.Depth), Vector2.UnitY);
        });
        PlaceMurals();
        PlaceThings();
        Houses.ForEach(placed =>
        {
            Land.Dig(placed.Pose, placed.House.Width, placed.House.Depth);
            Land.LayFloor(placed.Pose, placed.House.Width, placed.House.Depth);
        });
        foreach (PlacedBuilding building in Buildings)
        {
            if (Building.FloorOf(building) is { } floor)
            {
                Land.LayFloor(building.Pose.Then(new Vector3(floor.Left, 0f, floor.Front)), floor.Right - floor.Left, floor.Back - floor.Front);
            }
        }
    }

    public TownPlan Plan { get; }

    public Land Land { get; }

    public Occupied Occupied { get; } = new();

    public FreeWay Way { get; }

    public List<PlacedHouse> Houses { get; } = [];

    public List<PlacedBuilding> Buildings { get; } = [];

    public List<PlacedThing> Things { get; } = [];

    /// <summary>What the check has to say; nothing of it stops the build.</summary>
    public List<string> Complaints { get; } = [];

    private void PlaceBuildings()
    {
        foreach (PlanLine line in Plan.All("landmark", "build"))
        {
            string name = line.Word(1, "the building's name"), shape = line.Word(2, "its shape"), title = line.Word(3, "its title");
            Vector2 place = TownPlan.Point(line.Word(4, "its place"), line);
            string[] size = line.Word(5, "its size").Split('x');
            if (size.Length != 2)
            {
                throw line.Fault($"'{line.Words[5]}' is no size; write width x depth, like 12x8.");
            }

            var ground = new Vector2(line.Parse(size[0]), line.Parse(size[1]));
            float face = Compass.Yaw(line.Option("face") ?? "S", line);
            bool open = line.Words.Contains("open"), afloat = line.Words.Contains("afloat");
            float height = line.Option("y") != null ? line.Value("y", 0f) + Kerb.Height : afloat ? Land.WaterLevel : Land.At(place);

            // A front that looks south stands unturned: −Z is its street side.
            var building = new PlacedBuilding(shape, name, title, new Pose(new Vector3(place.X, height, place.Y), face + 180f), ground, line.Value("h", 6f), open, line.Value("deck", 0f), name.Sum(letter => letter))
            {
                Sign = SignOf(title),
            };
            Buildings.Add(building);
            if (!open)
            {
                Occupied.Mark(place, ground, face, Occupied.Building);
            }
            else
            {
                // Nobody builds a house into a hall, but people walk through it.
                Occupied.Mark(place, ground, face, Occupied.Thing);
            }
        }
    }

    /// <summary>Whether something else is built right before one of its walls, which are given in its own space.</summary>
    private bool IsBuiltUp(PlacedHouse placed, Vector2 from, Vector2 to, Vector2 away)
    {
        const float Close = 5f, Step = 0.5f;
        for (float along = 0f; along <= 1f; along += 0.125f)
        {
            for (float far = Step; far <= Close; far += Step)
            {
                Vector2 local = Vector2.Lerp(from, to, along) + away * far;
                Vector3 at = placed.Pose.Point(new Vector3(local.X, 0f, local.Y));
                if (Occupied[new Vector2(at.X, at.Z)] == Occupied.Building)
                {
                    return true;
                }
            }
        }

        return false;
    }

    private bool IsSeenFromBehind(PlacedHouse placed)
    {
        const float Farthest = 28f, Step = 2f;
        for (float behind = Step; behind <= Farthest; behind += Step)
        {
            Vector3 at = placed.Pose.Point(new Vector3(placed.House.Width / 2f, 0f, placed.House.Depth + behind));
            var place = new Vector2(at.X, at.Z);
            if (Occupied[place] == Occupied.Building)
            {
                return false;
            }

            if (Land.Open.Sample(place) < -0.5f)
            {
                return true;
            }
        }

        return false;
    }

    public string SignName(int sign) => sign >= 0 ? _signs[sign].Name : "";

    /// <summary>The sign that bears a place's name, or −1.</summary>
    private int SignOf(string title)
    {
        for (int i = 0; i < _signs.Count; i++)
        {
            if (string.Equals(_signs[i].Name, title, StringComparison.OrdinalIgnoreCase))
            {
                return i;
            }
        }

        return -1;
    }
}
