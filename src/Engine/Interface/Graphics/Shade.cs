using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Darkness that rises from the lower edge, or comes in from the left one, so that what stands there can be read.</summary>
public sealed class Shade : Graphic
{
    public Shade() => Color = Palette.Ink.WithAlpha(0.85f);

    public bool IsFromLeft { get; set; }

    protected internal override void Draw(Painter painter)
    {
        if (IsFromLeft)
        {
            painter.Across(Rectangle.Area, Color, Color.WithAlpha(0f));
        }
        else
        {
            painter.Box(Rectangle.Area, Color.WithAlpha(0f), Color, Vector4.Zero);
        }
    }
}
