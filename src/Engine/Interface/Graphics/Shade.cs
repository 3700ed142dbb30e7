using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Darkness that rises from the lower edge, or hangs from the upper one, so that what stands there can be read.</summary>
public sealed class Shade : Graphic
{
    public Shade() => Color = Palette.Ink.WithAlpha(0.85f);

    public bool Hangs { get; set; }

    protected internal override void Draw(Painter painter)
    {
        Color clear = Color.WithAlpha(0f);
        if (!Hangs)
        {
            painter.Box(Rectangle.Area, clear, Color, Vector4.Zero);
            return;
        }

        // Two slopes over each other end more softly than one.
        Area area = Rectangle.Area;
        Color half = Color.WithAlpha(Color.A * 0.5f);
        painter.Box(area, half, clear, Vector4.Zero);
        painter.Box(area with { Bottom = area.Center.Y, Height = area.Height * 0.5f }, half, clear, Vector4.Zero);
    }
}
