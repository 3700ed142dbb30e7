using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The round frame of the small map: kerb stones counted along the circle. What lies below it in the tree is the map.</summary>
public sealed class MapFrame : Graphic
{
    private const int Stones = 28;
    private const float Width = 10f;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Shadow(area.Grow(Width) with { Bottom = area.Bottom - Width - 6f }, area.Width * 0.5f, 30f, Color.Black.WithAlpha(0.45f));
        painter.Box(area.Grow(Width), Palette.Ink, area.Width * 0.5f + Width);
        painter.Box(area, Color.Parse("2A3441"), Color.Parse("222B37"), new Vector4(area.Width * 0.5f));
        ref Shape kerb = ref painter.Kerb(area.Grow(Width - 1.5f), area.Width * 0.5f + Width, Width - 3f, Stones);
        kerb.First.Z = 0f;
    }
}
