namespace Corvane.Desktop.Drawing;

/// <summary>Shade and puddles cover what lies below them; halos and shine add light.</summary>
public enum SpotKind
{
    Shade,
    Halo,
    Shine,

    /// <summary>Water on the road, with the colour of what it mirrors.</summary>
    Puddle,
}
