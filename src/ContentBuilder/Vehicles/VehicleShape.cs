/*
 * Reads vehicle descriptions from a text file into shapes. ReadAll goes from top to bottom: a
 * vehicle line opens a shape, and the lines after it belong to the last one opened. A shape may
 * start as a copy of another, after which its own lines add solids and overwrite colours and rig
 * values. Solids keep their parsed lines; ColorOf turns a colour name into a colour on request,
 * first from the shape's paints, then as six hex digits, and otherwise throws the line's fault.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>A vehicle as the shapes describe it: its own colours, the points that everything follows from, and its solids by group.</summary>
public sealed class VehicleShape
{
    private static readonly Dictionary<string, string> s_fixed = new()
    {
        ["K"] = "232328", ["D"] = "42444C", ["S"] = "A9AFB8", ["C"] = "D9DEE4", ["T"] = "3A2F33", ["W"] = "EDE8DE",
        ["X"] = "2B3A47", ["G"] = "FFF1C9", ["R"] = "E0352B", ["O"] = "F59A2B", ["P"] = "17171B",
    };

    /// <summary>
    /// Each shape starts with its own copy of the fixed colours, so a paint line changes them for
    /// that shape alone. 'A' is not among them: MainColor needs it from a paint line or a copied
    /// shape, and throws without it.
    /// </summary>
    private readonly Dictionary<string, string> _paints = new(s_fixed);

    public string Name { get; private init; } = "";

    public bool IsTraffic { get; private init; }

    /// <summary>Axles as height and place ahead: they stand on the ground, so the height is the wheel's radius.</summary>
    public Vector2 Front { get; private set; }

    public Vector2 Rear { get; private set; }

    /// <summary>Where the fork turns, and how far its axis is tilted back.</summary>
    public Vector2 Steer { get; private set; }

    public float Rake { get; private set; }

    public Vector3 Foot { get; private set; }

    public List<(VehicleGroup Group, VehicleLine Line)> Solids { get; } = [];

    public static List<VehicleShape> ReadAll(string path)
    {
        List<VehicleShape> all = [];
        VehicleGroup group = VehicleGroup.Body;
        string[] lines = File.ReadAllLines(path);
        for (int i = 0; i < lines.Length; i++)
        {
            if (lines[i].Trim() is not { Length: > 0 } text || text[0] == '#')
            {
                continue;
            }

            // Skipped lines still count in i, so the number in a fault is the line's true place in
            // the file.
            var line = new VehicleLine(Path.GetFileName(path), i + 1, text);
            if (line.Word == "vehicle")
            {
                all.Add(new VehicleShape { Name = line.Names[0], IsTraffic = line.Has("traffic") });
                if (line.Text("like") is { Length: > 0 } like)
                {
                    // Copied before the shape's own lines are read, so that those win. Name and
                    // IsTraffic are not taken over.
                    all[^1].Copy(all.Find(shape => shape.Name == like) ?? throw line.Fault($"there is no '{like}' before it."));
                }

                // An 'on' holds only until the next vehicle.
                group = VehicleGroup.Body;
                continue;
            }

            VehicleShape shape = all.LastOrDefault() ?? throw line.Fault("a vehicle begins with 'vehicle NAME'.");
            switch (line.Word)
            {
                case "paint":
                    // Names go in pairs: 'A FF0000 B 00FF00' sets A, then B. A last one without a
                    // partner is passed over.
                    for (int at = 0; at + 1 < line.Names.Count; at += 2)
                    {
                        shape._paints[line.Names[at]] = line.Names[at + 1];
                    }

                    break;
                case "rig":
                    shape.ReadRig(line);
                    break;
                case "on":
                    group = line.Has("steer") ? VehicleGroup.Steer : VehicleGroup.Body;
                    break;
                default:
                    // Any other word is a solid. Wheels, forks and bars choose their group
                    // themselves, whatever 'on' says; the rest take the current one.
                    shape.Solids.Add((line.Word switch { "wheel" => line.Has("front") ? VehicleGroup.Front : VehicleGroup.Rear, "fork" or "bar" => VehicleGroup.Steer, _ => group }, line));
                    break;
            }
        }

        return all;
    }

    /// <summary>What it is painted with, unless somebody paints it otherwise.</summary>
    public string MainColor => _paints["A"];

    /// <summary>The colour of a letter, or the one that is written out.</summary>
    public string ColorOf(string name, VehicleLine line) => _paints.TryGetValue(name, out string? color) ? color
        : name.Length == 6 && name.All(char.IsAsciiHexDigit) ? name : throw line.Fault($"there is no colour '{name}'.");

    /// <summary>The same solids, for other paint.</summary>
    private void Copy(VehicleShape other)
    {
        // The list is copied but its lines are shared, so solids added here later leave the other
        // shape unchanged.
        Solids.AddRange(other.Solids);
        (Front, Rear, Steer, Rake, Foot) = (other.Front, other.Rear, other.Steer, other.Rake, other.Foot);
        foreach ((string name, string color) in other._paints)
        {
            _paints[name] = color;
        }
    }

    private void ReadRig(VehicleLine line)
    {
        // Pairs of a name and its numbers, joined by commas without spaces: 'front 0.3,0.7' gives
        // a height of 0.3 and a place 0.7 ahead.
        for (int i = 0; i + 1 < line.Names.Count; i += 2)
        {
            float[] numbers = [.. line.Names[i + 1].Split(',').Select(line.Parse)];
            switch (line.Names[i])
            {
                case "front":
                    Front = new Vector2(numbers[0], numbers[1]);
                    break;
                case "rear":
                    Rear = new Vector2(numbers[0], numbers[1]);
                    break;
                case "steer":
                    Steer = new Vector2(numbers[0], numbers[1]);
                    break;
                case "rake":
                    Rake = numbers[0];
                    break;
                case "foot":
                    Foot = new Vector3(numbers[0], numbers[1], numbers[2]);
                    break;
                default:
                    throw line.Fault($"a rig has no '{line.Names[i]}'.");
            }
        }
    }
}

/// <summary>What moves together.</summary>
public enum VehicleGroup
{
    Body,
    Steer,
    Front,
    /// <summary>
    /// ReadAll puts a wheel here unless its line says 'front'.
    /// </summary>
    Rear,

    /// <summary>The red lamps, which light up by themselves.</summary>
    BrakeLamp,
}
