/*
 * Paints the awning in layers, back to front: a shadow, sixteen stripes that alternate between
 * Color and Other, then shading over them. All widths follow from the rectangle, so it fits a
 * board of any size.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A striped awning over a shop's board, with round ends of cloth below.</summary>
public sealed class Awning : Graphic
{
    private const int Stripes = 16;

    public Awning() => Color = Color.Parse("1F8F97");

    public Color Other { get; set; } = Color.Parse("F4F1EA");

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float width = area.Width / Stripes;
        painter.Shadow(area with { Bottom = area.Bottom - 10f }, 20f, 30f, Color.Black.WithAlpha(0.45f));
        for (int i = 0; i < Stripes; i++)
        {
            Color cloth = i % 2 == 0 ? Color : Other;
            var stripe = new Area(area.Left + i * width, area.Bottom, width, area.Height);
            // The radius is half a stripe, which makes each end a half circle: 800 wide gives
            // stripes of 50 and a radius of 25.
            painter.Box(stripe, cloth, Color.Lerp(cloth, Color.Black, 0.07f), new Vector4(0f, 0f, width * 0.5f, width * 0.5f));
        }

        painter.Box(area with { Bottom = area.Top - 26f, Height = 26f }, Color.Black.WithAlpha(0.12f), Color.Black.WithAlpha(0f), Vector4.Zero);
        // At 0.62 of a stripe this line runs just above the curves, which end at 0.5.
        painter.Box(new Area(area.Left, area.Bottom + width * 0.62f, area.Width, 3f), Color.Black.WithAlpha(0.12f));
    }
}
