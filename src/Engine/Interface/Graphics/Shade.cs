using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Darkness that rises from the lower edge, so that what stands there can be read.</summary>
public sealed class Shade : Graphic
{
    public Shade() => Color = Palette.Ink.WithAlpha(0.85f);

    protected internal override void Draw(Painter painter) => painter.Box(Rectangle.Area, Color.WithAlpha(0f), Color, Vector4.Zero);
}
