using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>How the fingers of a hand lie round a thing.</summary>
/// <param name="Bend">How far the knuckles are bent, in degrees.</param>
/// <param name="Tips">How far the fingertips are bent against them.</param>
/// <param name="Thumb">Where the thumb points: along the hand, past its thumb's side, and out of the palm.</param>
public readonly record struct Grasp(float Bend, float Tips, Vector3 Thumb)
{
    /// <summary>Where the thumb of an open hand points.</summary>
    public static Vector3 OpenThumb { get; } = Vector3.Normalize(new Vector3(0.885f, 0.427f, 0.18f));
}
