using System.Numerics;
using Corvane.ContentBuilder.Town;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>One room of the plan: its shell's measures and colours, and everything that is said about it.</summary>
public sealed class Room
{
    public const string Walls = "NESW";

    public Room(PlanLine line, Vector3 corner)
    {
        Source = line;
        Name = line.Word(1, "the room's scene");
        Title = line.Word(2, "its title");
        string[] size = line.Word(3, "its size").Split('x');
        if (size.Length != 3)
        {
            throw line.Fault($"'{line.Words[3]}' is no size; write width x depth x height, like 7.8x5.6x3.0.");
        }

        Size = new Vector3(line.Parse(size[0]), line.Parse(size[2]), line.Parse(size[1]));
        Corner = corner;
    }

    public PlanLine Source { get; }

    public string Name { get; }

    public string Title { get; }

    /// <summary>Lets each room choose otherwise, and the same every time.</summary>
    public int Choice => Name.Sum(static letter => letter);

    /// <summary>West to east, floor to ceiling, south to north.</summary>
    public Vector3 Size { get; }

    /// <summary>The south-western corner of the floor in the world.</summary>
    public Vector3 Corner { get; }

    public List<PlanLine> Lines { get; } = [];

    public Color Color(string key, string otherwise) => Engine.Color.Parse(Source.Option(key) ?? otherwise);

    /// <summary>Whether it is as dim at noon as at midnight.</summary>
    public bool IsDark => Source.Words.Contains("dark");

    public float FootHeight => Source.Value("footh", 0.95f);

    /// <summary>All rooms of a file, side by side and farther from the town than one can see.</summary>
    public static List<Room> Read(string file)
    {
        var rooms = new List<Room>();
        foreach (PlanLine line in PlanLine.Read(file))
        {
            if (line.Keyword == "room")
            {
                rooms.Add(new Room(line, new Vector3(1600f, 0f, 60f * rooms.Count)));
            }
            else
            {
                (rooms.Count > 0 ? rooms[^1] : throw line.Fault("this line belongs below a room.")).Lines.Add(line);
            }
        }

        return rooms;
    }

    public static bool IsWall(string place) => place.Length > 2 && place[1] == ':' && Walls.Contains(place[0]);

    /// <summary>A pose whose −Z looks into the room and whose x runs to the right along the wall, and the wall's length.</summary>
    public (Pose Pose, float Length) Wall(char letter) => letter switch
    {
        'N' => (new Pose(Corner + new Vector3(0f, 0f, Size.Z), 0f), Size.X),
        'S' => (new Pose(Corner + new Vector3(Size.X, 0f, 0f), 180f), Size.X),
        'W' => (new Pose(Corner, -90f), Size.Z),
        _ => (new Pose(Corner + new Vector3(Size.X, 0f, Size.Z), 90f), Size.Z),
    };

    /// <summary>From the plan's distance, counted from the west or south, to the wall's own x.</summary>
    public float Along(PlanLine line)
    {
        char letter = line.Words[1][0];
        float distance = line.Parse(line.Words[1].AsSpan(2)), length = Wall(letter).Length;
        return distance < 0f || distance > length ? throw line.Fault($"the wall {letter} is {length:0.##} m long, not {distance:0.##}.")
            : letter is 'N' or 'W' ? distance : length - distance;
    }

    /// <summary>Where a thing of a certain depth stands: its back's middle, front towards −Z.</summary>
    public Pose Place(PlanLine line, float depth)
    {
        string place = line.Word(1, "the place");
        float lift = line.Value("up", 0f), off = line.Value("off", 0f);
        if (IsWall(place))
        {
            Pose wall = Wall(place[0]).Pose;
            return wall.Then(new Vector3(Along(line), lift, -off));
        }

        float yaw = Compass.Yaw(line.Option("face") ?? "S", line) + 180f;
        Vector3 at = Point(place, line);
        return new Pose(at + new Vector3(0f, lift, 0f), yaw).Then(new Vector3(0f, 0f, depth / 2f));
    }

    /// <summary>A point of the plan (x,z or x,z,height) in the world.</summary>
    public Vector3 Point(string text, PlanLine line)
    {
        string[] parts = text.Split(',');
        return parts.Length >= 2 ? Corner + new Vector3(line.Parse(parts[0]), parts.Length > 2 ? line.Parse(parts[2]) : 0f, line.Parse(parts[1])) : throw line.Fault($"'{text}' is no place; write x,z or WALL:distance.");
    }
}
