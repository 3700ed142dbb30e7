using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Effects;

/// <summary>Everything that underlines one moment, each part optional: an effect, a frozen frame, a shake, a flash on a body, words, a sound.</summary>
public sealed class Feedback : Component
{
    private double _until = double.NegativeInfinity;
    private Renderer? _flashed;
    private Effect? _effect;

    public string Effect { get; set; } = "";

    /// <summary>Real seconds for which the game stands still.</summary>
    public float FreezeSeconds { get; set; }

    /// <summary>In the camera's axes.</summary>
    public Vector3 Shake { get; set; }

    public float ShakeSeconds { get; set; } = 0.25f;

    /// <summary>A glowing edge on the nearest renderer of this object; it may be brighter than 1.</summary>
    public Color Flash { get; set; } = Color.Clear;

    public float FlashSeconds { get; set; } = 0.1f;

    /// <summary>Words that rise from the place; whoever draws texts shows them.</summary>
    public string Text { get; set; } = "";

    public string Sound { get; set; } = "";

    [NotAuthored]
    public bool IsPlaying => Host.Time.RealNow < _until;

    /// <param name="intensity">Scales what can be larger or smaller.</param>
    public void Play(Vector3 place, float intensity = 1f)
    {
        Reset();
        float longest = MathF.Max(FreezeSeconds, Shake == Vector3.Zero ? 0f : ShakeSeconds);
        if (Effect.Length > 0 && (_effect = Host.Effects.Play(Effect, place, Transform.Forward)) != null)
        {
            _effect.Scale = MathF.Max(0.1f, intensity);
        }

        if (FreezeSeconds > 0f)
        {
            Host.Time.Freeze(nameof(Feedback), FreezeSeconds * intensity);
        }

        if (Shake != Vector3.Zero)
        {
            Host.Cameras.Shake(Shake * intensity, ShakeSeconds);
        }

        if (Flash.A > 0f && (GetBelow<Renderer>() ?? GetAbove<Renderer>()) is { } body)
        {
            _flashed = body;
            body.Flash = Flash * intensity;
            longest = MathF.Max(longest, FlashSeconds);
        }

        _until = Host.Time.RealNow + longest;
        Host.Effects.Announce(this, place, intensity);
    }

    /// <summary>Takes back whatever is still going on.</summary>
    public void Reset()
    {
        _until = double.NegativeInfinity;
        _effect?.Stop(true);
        _effect = null;
        if (_flashed != null)
        {
            _flashed.Flash = Color.Clear;
            _flashed = null;
        }
    }

    protected internal override void OnLateFrame()
    {
        if (_flashed != null && !IsPlaying)
        {
            _flashed.Flash = Color.Clear;
            _flashed = null;
        }
    }

    protected internal override void OnDisable() => Reset();
}
