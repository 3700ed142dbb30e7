using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>One piece of clothing as cast.txt names it: what it is, its colours, and its options.</summary>
internal sealed class Garment(string name, IReadOnlyList<Color> colors, IReadOnlyDictionary<string, string> options)
{
    public string Name { get; } = name;

    public IReadOnlyDictionary<string, string> Options { get; } = options;

    public IReadOnlyList<Color> Colors { get; } = colors;

    public Color Cloth => Colors.Count > 0 ? Colors[0] : Color.Parse("E9E5DD");

    /// <summary>Ribs, soles, stripes; a darker cloth where none is named.</summary>
    public Color Trim => Colors.Count > 1 ? Colors[1] : Cloth * 0.84f;

    public bool HasTrim => Colors.Count > 1;

    public bool Is(string option) => Options.ContainsKey(option);

    public string? Get(string option) => Options.GetValueOrDefault(option);

    public Color GetColor(string option, Color otherwise) => Options.TryGetValue(option, out string? text) && Color.TryParse(text, out Color color) ? color : otherwise;
}
