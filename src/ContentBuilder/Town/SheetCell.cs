using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>A rectangle of the sheet, in pixels from its upper left corner.</summary>
public readonly record struct SheetCell(int X, int Y, int Width, int Height)
{
    /// <summary>The texture coordinate of a place in the cell: (0, 0) is the upper left corner, (1, 1) the lower right one.</summary>
    public Vector2 At(float u, float v) => new(
        (X + 1f + u * (Width - 2f)) / Sheet.Width,
        (Y + 1f + v * (Height - 2f)) / Sheet.Height);
}
