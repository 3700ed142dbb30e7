using Corvane.Engine.Interface;
using Corvane.Engine;

namespace Corvane.Game.Kit.Style;

/// <summary>Keeps a stroke of paint as long as the heading on it. Each time its screen opens the letters stand on paint at once, and the brush runs out behind them.</summary>
public sealed class HeadingStroke : Component
{
    private const float Beyond = 116f;
    private const float Seconds = 0.22f;

    public Surface? Stroke { get; set; }

    public Label? Text { get; set; }

    /// <summary>A longer text begins further left, so that it ends where it should.</summary>
    public float Longest { get; set; } = float.PositiveInfinity;

    /// <summary>Whether it stands there at once. While a place is loaded no picture follows the first one for a while.</summary>
    public bool IsDry { get; set; }

    private float _textStart, _runOut = 1f;

    protected override void OnWake() => _textStart = Text?.Rectangle.Offset.X ?? 0f;

    protected override void OnEnable()
    {
        if (!IsDry)
        {
            _runOut = 0f;
            Host.Tweens.Value(this, "painted", () => _runOut, value => _runOut = value, 1f, Seconds).WithEase(EaseKind.OutCubic);
        }
    }

    protected override void OnLateFrame()
    {
        if (Stroke != null && Text != null)
        {
            float back = MathF.Max(0f, Text.ContentWidth - Longest);
            Text.Rectangle.Offset = Text.Rectangle.Offset with { X = _textStart - back };
            Stroke.Rectangle.Offset = Stroke.Rectangle.Offset with { X = -back };
            float end = _textStart + Text.ContentWidth;
            Stroke.Rectangle.Width = end + Beyond;
            Stroke.Whole = end / (end + Beyond);
            Stroke.Painted = Stroke.Whole + (1f - Stroke.Whole) * _runOut;
        }
    }
}
