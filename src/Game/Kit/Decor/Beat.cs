using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>Rings that leave the middle so many times a second: one strikes in their rhythm.</summary>
public sealed class Beat : Graphic
{
    private const int Rings = 2;

    public Beat() => Color = Palette.Yellow;

    public float PerSecond { get; set; } = 5f;

    protected override void Draw(Painter painter)
    {
        float outer = MathF.Min(Rectangle.Width, Rectangle.Height) * 0.5f, inner = outer * 0.5f;
        for (int i = 0; i < Rings; i++)
        {
            float share = (painter.Time * PerSecond / Rings + i / (float)Rings) % 1f;
            painter.Ring(Rectangle.Area.Center, Maths.Lerp(inner, outer, share), 7f, 0f, 1f, Color.WithAlpha((1f - share) * 0.9f));
        }
    }
}
