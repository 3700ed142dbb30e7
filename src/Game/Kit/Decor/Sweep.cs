using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>
/// A slanting sheet of colour that is drawn over the picture and off again on the other side. Behind it one picture takes the place of
/// another: at no moment does one see both.
/// </summary>
public sealed class Sweep : Graphic
{
    private const float Slant = 0.22f, Edge = 26f, Line = 12f, Grid = 46f;

    private float _passed;

    public Sweep() => Color = Palette.Crimson;

    public float Seconds { get; set; } = 0.4f;

    /// <param name="covered">What happens while one sees nothing else.</param>
    public void Pass(Action covered, Action? over = null)
    {
        _passed = 0f;
        Host.Tweens.Value(this, "passed", () => _passed, value => _passed = value, 1f, Seconds * 0.5f).WithEase(EaseKind.OutCubic).By(TweenClock.Unscaled).Then(() =>
        {
            covered();
            Host.Tweens.Value(this, "passed", () => _passed, value => _passed = value, 2f, Seconds * 0.5f).WithEase(EaseKind.InCubic).By(TweenClock.Unscaled).Then(() =>
            {
                _passed = 0f;
                over?.Invoke();
            });
        });
    }

    public void Stop()
    {
        Host.Tweens.Kill(this);
        _passed = 0f;
    }

    protected override void Draw(Painter painter)
    {
        if (_passed <= 0f)
        {
            return;
        }

        Area area = Rectangle.Area;
        float beyond = area.Height * Slant + Edge, way = area.Width + 2f * beyond;
        float left = area.Left - beyond + way * MathF.Max(0f, _passed - 1f), right = area.Left - beyond + way * MathF.Min(1f, _passed);
        painter.Lean(Slant, area.Center.Y);
        painter.Box(new Area(left - Edge, area.Bottom, right - left + 2f * Edge, area.Height), Palette.Ink);
        painter.Box(new Area(left - Edge + Line, area.Bottom, right - left + 2f * (Edge - Line), area.Height), Palette.Yellow);
        var sheet = new Area(left, area.Bottom, right - left, area.Height);
        painter.Box(sheet, Color);
        painter.Dots(sheet, Palette.CrimsonBlock, Grid, new Vector2(0f, 0.7f));
    }
}
