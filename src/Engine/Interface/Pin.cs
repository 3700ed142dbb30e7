namespace Corvane.Engine.Interface;

/// <summary>The point of a rectangle that something keeps to, or lines up with.</summary>
public enum Pin
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
}
