/*
 * Paints a dark disc, a ring for the remaining time and, if there is one, a picture in the middle.
 * Thing looks its picture up once, when it is set, and Draw works from that stored result.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A thing on a dark disc with the time that is left running around it.</summary>
public sealed class Dial : Graphic
{
    private string _name = "";
    private Picture? _picture;

    public Dial() => Color = Palette.Yellow;

    /// <summary>The thing in the middle.</summary>
    public string Thing
    {
        get => _name;
        set
        {
            _name = value;
            // While Interface is null the name is kept but the picture becomes null, and Draw
            // leaves the middle empty.
            _picture = Interface?.Picture(value);
        }
    }

    /// <summary>How much is left, 0 to 1.</summary>
    public float Value { get; set; } = 1f;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        float size = MathF.Min(area.Width, area.Height);
        float width = size * 0.085f;
        painter.Box(new Area(area.Center.X - size * 0.5f, area.Center.Y - size * 0.5f, size, size), Palette.Ink.WithAlpha(0.88f), size * 0.5f);
        painter.Ring(area.Center, size * 0.5f - 1f, width, 0f, 1f, Engine.Color.White.WithAlpha(0.18f));
        // Lies over the pale full ring, so the share that has run out still shows as a track.
        painter.Ring(area.Center, size * 0.5f - 1f, width, 0f, Maths.Clamp01(Value), Color);
        if (_picture != null)
        {
            float inside = size * 0.74f;
            painter.Picture(_picture, new Area(area.Center.X - inside * 0.5f, area.Center.Y - inside * 0.5f, inside, inside), Engine.Color.White, new Vector4(0f, 0f, 1f, 1f));
        }
    }
}
