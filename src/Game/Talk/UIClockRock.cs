using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Talk;

/// <summary>
/// Swings a widget like a pendulum about a point of its own, and lifts it a little on the way.
/// The numbers that count are in <c>content/ui/dialogue.json</c>.
/// </summary>
public sealed class UIClockRock : Component
{
    /// <summary>Degrees at either end of a swing.</summary>
    public float angleA;
    public float angleB = 30f;

    /// <summary>Swings there and back in a second.</summary>
    public float speed = 1.2f;
    public float bobPixels;

    /// <summary>Where it hangs, as shares of its size.</summary>
    public Vector2 pivotNormalized;
    public bool useUnscaledTime = true;

    private (Quaternion Turn, Vector2 Offset)? _rest;
    private bool _isRocking;

    private Rectangle Rectangle => (Rectangle)Transform;

    public void SetRocking(bool on)
    {
        _isRocking = on;
        if (!on)
        {
            RestorePose();
        }
    }

    public void RestorePose()
    {
        if (_rest is { } rest)
        {
            (Rectangle.LocalRotation, Rectangle.Offset) = rest;
        }
    }

    protected override void OnWake() => _rest ??= (Rectangle.LocalRotation, Rectangle.Offset);

    protected override void OnDisable() => SetRocking(false);

    protected override void OnFrame()
    {
        if (!_isRocking || _rest is not { } rest)
        {
            return;
        }

        double now = useUnscaledTime ? Time.UnscaledNow : Time.Now;
        float swing = (1f - (float)Math.Cos(Math.Tau * speed * now)) * 0.5f;
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, Maths.Lerp(angleA, angleB, swing) * Maths.DegreesToRadians);
        var hook = new Vector3(Rectangle.Size * (pivotNormalized - Rectangle.Pivot), 0f);
        Vector3 moved = Vector3.Transform(hook - Vector3.Transform(hook, turn), rest.Turn);
        Rectangle.LocalRotation = rest.Turn * turn;
        Rectangle.Offset = rest.Offset + new Vector2(moved.X, moved.Y + swing * bobPixels);
    }
}
