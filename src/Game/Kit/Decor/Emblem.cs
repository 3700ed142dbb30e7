/*
 * Paints a sign from the interface's fonts, as large as the shorter side of its area allows.
 * Setting Sign turns the name into a number; Draw works from that number and paints nothing while
 * it is 0 or the colour is fully clear.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A drawn sign or the mark of a gang, in one colour or fading into another.</summary>
public sealed class Emblem : Graphic
{
    private string _sign = "";
    private int _number;

    /// <summary>The sign's name in interface/signs.txt.</summary>
    public string Sign
    {
        get => _sign;
        set
        {
            _sign = value;
            _number = Interface?.Fonts.Sign(value) ?? 0;
            if (_number == 0 && value.Length > 0)
            {
                Interface?.TellMissing($"There is no sign '{value}'.");
            }
        }
    }

    public Color? Lower { get; set; }

    public float Rim { get; set; }

    public Color RimColor { get; set; } = Palette.Sticker;

    protected override void Draw(Painter painter)
    {
        if (_number > 0 && Color.A > 0f)
        {
            Area area = Rectangle.Area;
            float size = MathF.Min(area.Width, area.Height);
            if (Rim > 0f)
            {
                // The reference reaches the shape just added, so the rim's width and colour are
                // set on it directly. The sign proper is added afterwards and lies on top.
                ref Shape behind = ref painter.Sign(_number, area.Center, size, Color, Color);
                behind.First.Z = Rim;
                behind.Line = painter.Pack(RimColor);
            }

            painter.Sign(_number, area.Center, size, Color, Lower ?? Color);
        }
    }
}
