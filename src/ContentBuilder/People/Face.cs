using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>What makes a face somebody's: sliders from -1 to 1 for the solid and the picture, 0 to 1 for what is painted on.</summary>
internal sealed class Face
{
    /// <summary>The shapes of heads as values of long, wide, jaw, chin, cheek, bone and ridge.</summary>
    public static readonly IReadOnlyDictionary<string, float[]> Shapes = new Dictionary<string, float[]>
    {
        ["oval"] = [0f, 0f, 0f, 0f, 0f, 0f, 0f],
        ["round"] = [-0.7f, 0.7f, 0.15f, -0.3f, 0.9f, 0f, -0.3f],
        ["square"] = [0f, 0.3f, 1f, 0.5f, 0f, 0.2f, 0.3f],
        ["long"] = [1f, -0.6f, 0.1f, 0.5f, -0.3f, 0.3f, 0f],
        ["heart"] = [-0.1f, 0.3f, -0.9f, 0.1f, 0.1f, 0.6f, -0.3f],
        ["broad"] = [-0.3f, 0.9f, 0.6f, 0.1f, 0.2f, 0.9f, 0.4f],
        ["fine"] = [0.2f, -0.8f, -0.5f, 0f, -0.1f, 0.2f, -0.2f],
        ["strong"] = [0.3f, 0f, 0.8f, 0.8f, -0.3f, 0.7f, 1f],
        ["soft"] = [-0.2f, 0.1f, -0.2f, -0.6f, 0.7f, -0.2f, -0.3f],
        ["diamond"] = [0.2f, 0.1f, -0.5f, 0.3f, -0.7f, 1.1f, 0.3f],
    };

    private static readonly string[] s_shapeSliders = ["long", "wide", "jaw", "chin", "cheek", "bone", "ridge"];

    private static readonly HashSet<string> s_sliders =
    [
        .. s_shapeSliders, "nose", "bridge", "tip", "up", "lips", "mouth", "ears", "eyes", "gap", "tilt", "fold", "brow", "browup", "browangle", "arch",
        "lash", "lipstick", "blush", "freckles", "stubble", "moustache", "goatee", "plaster", "scar", "mole",
    ];

    private readonly Dictionary<string, float> _values = [];

    public Color Iris { get; set; } = Color.Parse("5A3A22");

    /// <summary>The colour of the brows where it isn't that of the hair.</summary>
    public Color? Brows { get; set; }

    public Expression Look { get; set; } = Expression.Calm;

    public float this[string slider] => _values.GetValueOrDefault(slider, slider == "fold" ? 1f : 0f);

    /// <summary>A number that goes with the face, for what nobody chooses: which way hair falls, where it stands up.</summary>
    public int Own => (int)MathF.Abs(310f * this["wide"] + 470f * this["nose"] + 590f * this["brow"] + 710f * this["jaw"] + 830f * this["long"] + 130f * this["eyes"]);

    public static bool Knows(string slider) => s_sliders.Contains(slider);

    public void SetShape(string shape)
    {
        float[] values = Shapes[shape];
        for (int i = 0; i < values.Length; i++)
        {
            Add(s_shapeSliders[i], values[i]);
        }
    }

    /// <summary>Brings sliders that added up to something strange back to what people look like.</summary>
    public void Calm()
    {
        foreach (string slider in _values.Keys.ToArray())
        {
            _values[slider] = Math.Clamp(_values[slider], -0.9f, 1.1f);
        }
    }

    /// <summary>What a shape set already stays; a slider adds to it.</summary>
    public void Add(string slider, float value) => _values[slider] = _values.GetValueOrDefault(slider) + value;
}
