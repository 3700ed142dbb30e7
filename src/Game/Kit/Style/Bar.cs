using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Style;

/// <summary>
/// A leaning bar. A loss is seen: the bar falls at once, flashes and shakes, and what was lost stays pale for a moment.
/// </summary>
public sealed class Bar : Graphic
{
    private const float Slant = 0.28f;
    private const float FlashSeconds = 0.06f;
    private const float PaleSeconds = 0.35f;
    private const float ShrinkSeconds = 0.30f;
    private const float ShakeSeconds = 0.18f;
    private const float ShakeStrength = 8f;

    private float _value = 1f;
    private float _pale = 1f;
    private double _fellAt = double.NegativeInfinity;

    public BarKind Kind { get; set; }

    /// <summary>Lines that cut it into equal parts, 0 for none.</summary>
    public int Parts { get; set; }

    /// <summary>Whether it grows from its middle.</summary>
    public bool IsFromMiddle { get; set; }

    /// <summary>Whether it trembles when it loses something.</summary>
    public bool Shakes { get; set; } = true;

    /// <summary>How full it is, 0 to 1.</summary>
    public float Value
    {
        get => _value;
        set
        {
            value = Maths.Clamp01(value);
            if (value < _value - 0.0001f)
            {
                _pale = MathF.Max(_value, PaleNow);
                _fellAt = Time.UnscaledNow;
                if (Shakes && IsActiveAndEnabled)
                {
                    Transform.Shake(ShakeStrength, ShakeSeconds, 40f);
                }
            }

            _value = value;
        }
    }

    /// <summary>Sets it as it should stand when it is first seen.</summary>
    public void SetSilently(float value)
    {
        _value = _pale = Maths.Clamp01(value);
        _fellAt = double.NegativeInfinity;
    }

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        if (Kind != BarKind.Progress)
        {
            painter.Lean(Slant, area.Center.Y);
        }

        float rim = MathF.Max(1.5f, area.Height * 0.11f);
        painter.Box(area, Palette.Ink.WithAlpha(0.9f * Color.A), 3f);
        Area inside = area.Grow(-rim);
        Fill(painter, inside, PaleNow, Color.Parse("FBE9C4"), Color.Parse("EBD3A0"));
        (Color top, Color bottom) = Colors;
        bool isFlashing = Time.UnscaledNow - _fellAt < FlashSeconds;
        Fill(painter, inside, _value, isFlashing ? Color.White : top, isFlashing ? Color.White : bottom);
        for (int i = 1; i < Parts; i++)
        {
            painter.Box(new Area(inside.Left + inside.Width * i / Parts - 1.5f, area.Bottom, 3f, area.Height), Palette.Ink);
        }
    }

    /// <summary>One colour for what is left, in place of those of its kind.</summary>
    [NotAuthored]
    public Color? Paint { get; set; }

    private (Color Top, Color Bottom) Colors => Paint is { } paint ? (paint, paint) : Kind switch
    {
        BarKind.Friend => (Color.Parse("7BD394"), Palette.Better),
        BarKind.Experience or BarKind.Progress => (Color.Parse("FBD465"), Palette.Yellow),
        BarKind.Posture => (Color.Parse("FBC251"), Palette.Warning),
        BarKind.Guard => (Color.Parse("CFE6F7"), Color.Parse("9CC7E8")),
        _ => (Color.Parse("F0605C"), Color.Parse("C8323C")),
    };

    private float PaleNow
    {
        get
        {
            float since = (float)(Time.UnscaledNow - _fellAt) - PaleSeconds;
            return since <= 0f ? _pale : Maths.Lerp(_pale, _value, Ease.Apply(EaseKind.InQuad, since / ShrinkSeconds));
        }
    }

    private void Fill(Painter painter, Area area, float share, Color top, Color bottom)
    {
        float width = area.Width * share;
        if (width < 0.5f)
        {
            return;
        }

        float left = IsFromMiddle ? area.Center.X - width * 0.5f : area.Left;
        painter.Box(new Area(left, area.Bottom, width, area.Height), top.WithAlpha(Color.A), bottom.WithAlpha(Color.A), new Vector4(2f));
        if (area.Height > 10f)
        {
            painter.Box(new Area(left, area.Top - area.Height * 0.36f, width, area.Height * 0.18f), Color.White.WithAlpha(0.16f * Color.A));
        }
    }
}
