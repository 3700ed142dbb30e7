/*
 * Paints the counter as a darkening surface with a faint batik pattern and a yellow strip along
 * its top, inside its own area. A soft shadow, 26 high, lies above that area and grows darker
 * towards the counter.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The near side of a shop's counter, across the whole picture.</summary>
public sealed class Counter : Graphic
{
    private const float Edge = 12f;

    public Counter()
    {
        Color = Color.Parse("1F6B45");
        TakesClicks = true;
    }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Box(new Area(area.Left, area.Top, area.Width, 26f), Color.Black.WithAlpha(0f), Color.Black.WithAlpha(0.35f), Vector4.Zero);
        painter.Box(area, Color, Color.Lerp(Color, Color.Black, 0.4f), Vector4.Zero);
        painter.Batik(area, Color.White.WithAlpha(0.035f), 90f);
        painter.Box(new Area(area.Left, area.Top - Edge, area.Width, Edge), Palette.Yellow);
    }
}
