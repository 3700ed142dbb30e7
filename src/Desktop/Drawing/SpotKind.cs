namespace Corvane.Desktop.Drawing;

/// <summary>Shade darkens what lies below it; halos and shine add light.</summary>
public enum SpotKind
{
    Shade,
    Halo,
    Shine,
}
