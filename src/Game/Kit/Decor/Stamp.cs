/*
 * Draws one word in capitals inside a tilted frame; Fall moves only the transforms, so the stamp
 * can also be shown without it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>A rubber stamp on paper, a little askew. It comes down with a jolt.</summary>
public sealed class Stamp : Graphic
{
    private const float FallSeconds = 0.12f;

    private readonly TextLayout _text = new();
    private string _word = "";

    public Stamp() => Color = Palette.Crimson;

    /// <summary>What it says.</summary>
    public string Word
    {
        get => _word;
        set => _word = value.ToUpperInvariant();
    }

    public float Degrees { get; set; } = 8f;

    /// <summary>Lets it fall onto the paper, which jumps.</summary>
    public void Fall()
    {
        // Starts at 2.4 times its size and gathers speed down to 1. The parent is punched only
        // after the landing, and without a parent nothing jumps.
        Transform.ScaleTo(1f, FallSeconds).From(new Vector3(2.4f)).WithEase(EaseKind.InQuad)
            .Then(() => Transform.Parent?.Punch(new Vector3(0f, -7f, 0f), 0.14f, 14f));
    }

    protected override void Draw(Painter painter)
    {
        if (_word.Length == 0)
        {
            return;
        }

        Area area = Rectangle.Area;
        float capitals = area.Height * 0.42f;
        _text.Set(Interface!.Fonts, null, _word, new TextSettings(TextFace.Lettering, capitals, area.Height, Spacing: 2f, IsPlain: true));
        _text.Arrange(_text.NaturalWidth, area.Height);
        // Leaves half a letter size free on each side: at a height of 100 the size is 42, so a
        // word 200 wide gets a frame of 242 and begins 21 inside it.
        float width = _text.NaturalWidth + capitals;
        // Has to come before the drawing, so that frame and word tilt together.
        painter.Turn(Degrees, area.Center);
        var frame = new Area(area.Center.X - width * 0.5f, area.Bottom + 6f, width, area.Height - 12f);
        painter.Frame(frame, Color.WithAlpha(0.85f * Color.A), 4f, 8f);
        painter.Text(_text, new Vector2(frame.Left + capitals * 0.5f, area.Top), Color.WithAlpha(0.85f * Color.A), Color.WithAlpha(0.85f * Color.A));
    }
}
