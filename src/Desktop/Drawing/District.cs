namespace Corvane.Desktop.Drawing;

/// <summary>A part of a place whose lamps burn or go out together.</summary>
public sealed class District(string name)
{
    public string Name { get; } = name;

    /// <summary>The share of their full strength with which its lamps, signs and windows shine.</summary>
    public float Lamps { get; set; } = 1f;
}
