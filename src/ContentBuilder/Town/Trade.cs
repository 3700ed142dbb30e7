using System.Numerics;
using Corvane.ContentBuilder.Rooms;
using Corvane.ContentBuilder.Town.Painting;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>What a shop sells, and all that shows it: its colours, its lamp, its furniture, and who stands where in it.</summary>
public sealed class Trade
{
    public const string Closed = "closed", Packets = "packets";

    /// <summary>Half the width of the opening for which the parts are written; each house stretches them to its own.</summary>
    public const float Half = 2.07f;

    private const float Deep = 2.2f;

    private readonly IReadOnlyList<Goods> _goods;

    public Trade(PlanLine line, IReadOnlyList<Goods> goods)
    {
        _goods = goods;
        Name = line.Word(1, "the trade's name");
        Signs = [.. line.Words.Skip(2).Where(word => word != "shut")];
        IsShut = line.Words.Contains("shut");
        Accent = Tone(line, "accent") ?? throw line.Fault($"the trade '{Name}' needs an accent.");
        Wall = Tone(line, "wall") ?? Accent;
        Floor = Tone(line, "floor") ?? Accent;
        Cloth = Tone(line, "cloth");
        Depth = line.Value("deep", Deep);
        if (line.Option("light") is string light)
        {
            float[] parts = [.. light.Split(',').Select(text => line.Parse(text))];
            Light = parts.Length == 4 ? new Vector3(parts[0], parts[1], parts[2]) * parts[3] : throw line.Fault("a lamp is red,green,blue,strength.");
        }
    }

    public string Name { get; }

    /// <summary>The names of the shops in this trade.</summary>
    public IReadOnlyList<string> Signs { get; }

    /// <summary>Its shutter is down, and the parts stand before it.</summary>
    public bool IsShut { get; }

    public Color Wall { get; }

    public Color Floor { get; }

    /// <summary>Feet of the pillars and rim of the sign.</summary>
    public Color Accent { get; }

    /// <summary>The awning, if there is one.</summary>
    public Color? Cloth { get; }

    public float Depth { get; }

    /// <summary>Of the lamp below the ceiling; linear colour times strength.</summary>
    public Vector3 Light { get; }

    /// <summary>x from the middle of the front, y up, z 0 = the front, above 0 = the pavement, below 0 = the room.</summary>
    public List<RoomThings.Part> Parts { get; } = [];

    /// <summary>Who works and who buys here, in the space of the parts.</summary>
    public List<Worker> People { get; } = [];

    /// <summary>The number of the strip on the sheet that shows these goods.</summary>
    public int StripOf(string goods)
    {
        for (int i = 0; i < _goods.Count; i++)
        {
            if (_goods[i].Name == goods)
            {
                return i;
            }
        }

        throw new InvalidDataException($"shops.txt: '{Name}' sells '{goods}', which nobody has painted.");
    }

    /// <summary>Whether there is more than one picture of these goods.</summary>
    public bool Varies(string goods) => Variants(goods) > 1;

    /// <summary>The name of the picture that these goods show when their turn comes.</summary>
    public string Variant(string goods, int turn) => turn % Variants(goods) is > 0 and int other ? $"{goods}-{other + 1}" : goods;

    private int Variants(string goods) => goods == Packets ? Sheet.PacketStrips : 1 + _goods.Count(one => one.Name.StartsWith(goods + "-", StringComparison.Ordinal));

    /// <summary>The strip of something that it sells, or a negative number for mixed packets.</summary>
    public int AnyStrip(Random random)
    {
        string[] sold = [.. Parts.SelectMany(part => part.Names).Where(name => _goods.Any(goods => goods.Name == name))];
        return sold.Length == 0 ? -1 - random.Next(Sheet.PacketStrips) : StripOf(sold[random.Next(sold.Length)]);
    }

    private static Color? Tone(PlanLine line, string option) => line.Option(option) switch
    {
        null or "none" => null,
        string text => Color.TryParse(text, out Color color) ? color : throw line.Fault($"'{text}' is no colour."),
    };

    /// <param name="Turn">Degrees; 0 looks at the street.</param>
    /// <param name="Clip">What he does there, by its name in crowd.json.</param>
    public sealed record Worker(bool Sells, Vector2 Place, float Turn, string Clip);
}
