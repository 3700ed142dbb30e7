using Corvane.Engine.Content;

namespace Corvane.Engine.Graphics;

/// <summary>What a surface is made of: the kind and texture of the world shader, and values by name. Shared ones are compared by identity.</summary>
public sealed class Material : Asset
{
    public const string BaseColor = "_BaseColor", Tint = "_TintColor", RimColor = "_RimLightColor", RimPower = "_RimLightPower", Emission = "_EmissionColor";

    /// <summary>An older name for the colour that dyes everything; few materials have it.</summary>
    public const string PlainColor = "_Color";

    /// <summary>Between which corners of a body an overlay runs.</summary>
    public const string BoundsMinimum = "_LocalBoundsMinimum", BoundsMaximum = "_LocalBoundsMaximum";

    private const string OverlayKind = "overlay/";

    /// <summary>Switches of overlays: along which axis they fade, and along which their light wanders.</summary>
    public static readonly IReadOnlyList<string> GradientAxes = ["_GRADIENT_AXIS_X", "_GRADIENT_AXIS_Y", "_GRADIENT_AXIS_Z"], FlowDirections = ["_UV_DIRECTION_X", "_UV_DIRECTION_Y", "_UV_DIRECTION_Z"];

    /// <summary>"kind/texture"; empty takes what the mesh itself names. One of the kind "overlay" shines over the materials before it.</summary>
    public string Surface { get; set; } = "";

    public bool IsOverlay => Surface.StartsWith(OverlayKind, StringComparison.Ordinal);

    /// <summary>Authored colours by their names.</summary>
    public Dictionary<string, Color> Colors { get; set; } = [];

    /// <summary>Authored numbers by their names.</summary>
    public Dictionary<string, float> Numbers { get; set; } = [];

    [NotAuthored]
    public MaterialValues Values { get; } = new();

    /// <summary>A material with the values that everything in the world understands.</summary>
    public static Material Plain()
    {
        var material = new Material();
        material.OnLoaded();
        return material;
    }

    public Material Copy()
    {
        var copy = new Material { Surface = Surface, Name = Name };
        copy.Values.CopyFrom(Values);
        return copy;
    }

    protected internal override void OnLoaded()
    {
        Values.SetColor(BaseColor, Color.White);
        Values.SetColor(Tint, Color.White);
        Values.SetColor(RimColor, Color.Black);
        Values.SetNumber(RimPower, 3f);
        Values.SetColor(Emission, Color.Black);
        foreach ((string name, Color color) in Colors)
        {
            Values.SetColor(name, color);
        }

        foreach ((string name, float number) in Numbers)
        {
            Values.SetNumber(name, number);
        }
    }
}
