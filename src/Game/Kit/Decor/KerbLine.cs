using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A kerb seen from the side: its white stones are laid as far as the image on the same object is filled.</summary>
public sealed class KerbLine : Graphic
{
    private const float Stone = 46f, Gap = 34f;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Box(area, Palette.Ink.WithAlpha(0.72f), 3f);
        float laid = area.Left + area.Width * Maths.Clamp01(Object.Get<Image>()?.Filled ?? 1f);
        for (float x = area.Left + 3f; x < area.Right - 3f; x += Stone + Gap)
        {
            float end = MathF.Min(x + Stone, area.Right - 3f);
            var stone = new Area(x, area.Bottom + 3f, end - x, area.Height - 6f);
            painter.Box(stone, Color.WithAlpha(0.14f), 2f);
            if (laid > x)
            {
                painter.Box(stone with { Width = MathF.Min(laid, end) - x }, Color, Color.Lerp(Color, Palette.Ink, 0.16f), new Vector4(2f));
            }
        }
    }
}
