using System.Numerics;
using Corvane.Engine.Effects;

namespace Corvane.Desktop.Drawing;

/// <summary>The effects that one picture shows, with their pieces.</summary>
public sealed class DrawnEffects(IReadOnlyList<Effect> playing, Func<Vector3, float> groundBelow)
{
    public IReadOnlyList<Effect> Playing { get; } = playing;

    public EffectPieces Pieces { get; } = new(groundBelow);

    /// <summary>Seconds since the last picture: of the game, and real ones.</summary>
    public float FrameTime { get; set; }

    public float RealTime { get; set; }
}
