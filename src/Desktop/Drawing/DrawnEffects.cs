using System.Numerics;
using Corvane.Engine.Effects;

namespace Corvane.Desktop.Drawing;

/// <summary>The effects that one picture shows, with their pieces.</summary>
public sealed class DrawnEffects(EffectRoom effects, Func<Vector3, float> groundBelow, Func<Vector3, float>? roofAt = null)
{
    public IReadOnlyList<Effect> Playing => effects.Playing;

    public IReadOnlyList<Ribbon> Ribbons => effects.Ribbons;

    public EffectPieces Pieces { get; } = new(groundBelow, roofAt);

    /// <summary>Seconds since the last picture: of the game, and real ones.</summary>
    public float FrameTime { get; set; }

    public float RealTime { get; set; }
}
