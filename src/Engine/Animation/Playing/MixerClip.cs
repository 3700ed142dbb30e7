using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>One clip of a mixer and the direction and speed at which it plays alone.</summary>
public sealed class MixerClip
{
    public MotionClip? Clip;

    /// <summary>To the right and forward; the length is its share of full speed, best its own ground speed / full speed.</summary>
    public Vector2 At;
}
