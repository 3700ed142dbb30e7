/*
 * Walks down from 20 below the top in steps of 59 until the bottom is reached, so the height
 * decides how many rings there are. Each hole is painted before its wire, which therefore lies
 * over it.
 */
using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The wire rings that hold an exercise book together.</summary>
public sealed class BookRings : Graphic
{
    private const float Step = 59f;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        for (float y = area.Top - 20f; y > area.Bottom; y -= Step)
        {
            painter.Box(new Area(area.Right - 12f, y - 9f, 18f, 18f), Engine.Color.Parse("5A4A3C"), 9f);
            painter.Box(new Area(area.Left, y - 5f, area.Width, 10f), Engine.Color.Parse("E4E6EA"), Engine.Color.Parse("7D828C"), new Vector4(5f), Palette.Ink.WithAlpha(0.5f), 1.5f);
        }
    }
}
