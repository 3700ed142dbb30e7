using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>Printed paper over the whole screen: two colours and dots that grow towards the lower corner.</summary>
public sealed class Poster : Graphic
{
    public Poster()
    {
        Color = Engine.Color.Parse("7A1F30");
        TakesClicks = true;
    }

    public Color Lower { get; set; } = Engine.Color.Parse("3A1020");

    public Color DotColor { get; set; } = Engine.Color.Parse("521426");

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Box(area, Color, Lower.WithAlpha(Lower.A * Color.A), Vector4.Zero);
        painter.Dots(area, DotColor.WithAlpha(0.7f * Color.A), 40f, new Vector2(0.25f, 0.6f), 0f, 0.05f);
    }
}
