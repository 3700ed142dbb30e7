using System.Numerics;
using Corvane.Engine.Interface;
using Corvane.Engine;

namespace Corvane.Game.Kit.Style;

/// <summary>Darkness that comes in from one edge, so that what stands there can be read.</summary>
public sealed class Shade : Graphic
{
    public Shade() => Color = Palette.Ink.WithAlpha(0.85f);

    public Edge From { get; set; }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        Color clear = Color.WithAlpha(0f);
        switch (From)
        {
            case Edge.Bottom:
                painter.Box(area, clear, Color, Vector4.Zero);
                break;
            case Edge.Left:
                painter.Across(area, Color, clear);
                break;
            case Edge.Top:
                // Two slopes over each other end more softly than one.
                Color half = Color.WithAlpha(Color.A * 0.5f);
                painter.Box(area, half, clear, Vector4.Zero);
                painter.Box(area with { Bottom = area.Center.Y, Height = area.Height * 0.5f }, half, clear, Vector4.Zero);
                break;
        }
    }

    public enum Edge
    {
        Bottom, Left, Top,
    }
}
