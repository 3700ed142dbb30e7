using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Animals;

/// <summary>One animal as animals.txt describes it. Millimetres; x right, y up, z forward.</summary>
internal sealed class Animal
{
    public required string Id { get; init; }

    public required string Name { get; init; }

    public Dictionary<string, Vector3> Joints { get; init; } = [];

    public List<AnimalShape> Lines { get; init; } = [];

    /// <summary>What colours the surface; later ones cover earlier ones.</summary>
    public List<AnimalShape> Paints { get; init; } = [];

    public Dictionary<string, Color> Colors { get; init; } = [];

    public HashSet<string> Words { get; set; } = [];

    /// <summary>How much longer and thicker a part is.</summary>
    public Dictionary<string, (float Along, float Across)> Stretches { get; init; } = [];

    public float Size { get; set; } = 1f;

    /// <summary>The lines that made it, for the cache.</summary>
    public string Source { get; set; } = "";

    public IEnumerable<AnimalShape> Shapes => Lines.Where(IsOn);

    public IEnumerable<AnimalShape> Painted => Paints.Where(IsOn);

    public Animal Copy(string id, string name) => new()
    {
        Id = id, Name = name, Joints = new(Joints), Lines = [.. Lines], Paints = [.. Paints], Colors = new(Colors), Words = [.. Words], Stretches = new(Stretches), Source = Source,
    };

    public Color ColorOf(AnimalShape shape) => Colors.TryGetValue(shape.Color, out Color color) ? color : Color.Parse(shape.Color);

    private bool IsOn(AnimalShape shape) => shape.If.Length == 0 || Words.Contains(shape.If);
}
