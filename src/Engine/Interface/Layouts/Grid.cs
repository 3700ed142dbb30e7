/*
 * Places children in equal cells, line by line, whatever size they wish for. Both passes number
 * the arranged children in ChildList order and derive the column count from the same width, so a
 * child's column and line agree. Changing a property goes through Set, which makes the sizes
 * stale.
 */
using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Cells of one size in lines from the upper left.</summary>
public sealed class Grid : Layout
{
    private Vector2 _cell = new(100f, 100f);
    private Vector2 _spacing;
    private int _columns;

    public Vector2 Cell
    {
        get => _cell;
        set => Set(ref _cell, value);
    }

    public Vector2 Spacing
    {
        get => _spacing;
        set => Set(ref _spacing, value);
    }

    /// <summary>Cells in a line; 0 takes as many as fit.</summary>
    public int Columns
    {
        get => _columns;
        set => Set(ref _columns, value);
    }

    /// <summary>
    /// With no fixed column count it asks for room for all cells in one line.
    /// </summary>
    public override float ContentWidth => Length(_columns > 0 ? Math.Min(_columns, Count()) : Count(), _cell.X, _spacing.X) + Padding.Across;

    public override float ContentHeight(float width)
    {
        int columns = ColumnsIn(width);
        // Rounds up to whole lines: 7 cells in 3 columns give (7 + 2) / 3 = 3.
        return Length((Count() + columns - 1) / columns, _cell.Y, _spacing.Y) + Padding.Upright;
    }

    internal override void ArrangeAcross(Rectangle own)
    {
        int columns = ColumnsIn(own.Width);
        // Measures the longest line, so a shorter last line starts at the same left edge as the
        // others.
        float rest = own.Width - Padding.Across - Length(Math.Min(columns, Count()), _cell.X, _spacing.X);
        int i = 0;
        foreach (Transform child in own.ChildList)
        {
            if (Arranged(child) is { } rectangle)
            {
                rectangle.ArrangeAcross(Padding.Left + rest * Align.Share().X + i++ % columns * (_cell.X + _spacing.X), _cell.X);
            }
        }
    }

    internal override void ArrangeUpright(Rectangle own)
    {
        int columns = ColumnsIn(own.Width);
        float rest = own.Height - Padding.Upright - Length((Count() + columns - 1) / columns, _cell.Y, _spacing.Y);
        // Upright places count from the bottom, so lines go down from here: with top 300, cells
        // 100 high and spacing 10, they start at 200, then 90.
        float top = own.Height - Padding.Top - rest * (1f - Align.Share().Y);
        int i = 0;
        foreach (Transform child in own.ChildList)
        {
            if (Arranged(child) is { } rectangle)
            {
                rectangle.ArrangeUpright(top - _cell.Y - i++ / columns * (_cell.Y + _spacing.Y), _cell.Y);
            }
        }
    }

    /// <summary>
    /// Each cell but the last brings a spacing, so one is added to the room: 320 wide with cells of
    /// 100 and spacing 10 gives 330 / 110 = 3. The 0.01 absorbs rounding, and the result is at
    /// least 1 because callers divide by it.
    /// </summary>
    private int ColumnsIn(float width) => _columns > 0 ? _columns
        : Math.Max(1, (int)((width - Padding.Across + _spacing.X + 0.01f) / MathF.Max(1f, _cell.X + _spacing.X)));

    private int Count()
    {
        int count = 0;
        foreach (Transform child in Own.ChildList)
        {
            count += Arranged(child) == null ? 0 : 1;
        }

        return count;
    }

    private static float Length(int count, float size, float spacing) => count * size + Math.Max(0, count - 1) * spacing;
}
