namespace Corvane.Engine.Animation;

/// <summary>A clip or a mixer with the way it wants to be played. Content writes <c>{ "clip": "street_jab", "fade": 0.08 }</c>.</summary>
public sealed class ClipTransition
{
    public const float UsualFade = 0.25f;

    public MotionClip? Clip;

    public Mixer? Mixer;

    /// <summary>Seconds from nothing to full weight.</summary>
    public float Fade = UsualFade;

    public float Speed = 1f;

    /// <summary>Whether it starts at the beginning even if it plays already.</summary>
    public bool FromStart;

    public ClipTransition() { }

    public ClipTransition(IMotion? motion, float fade = UsualFade, float speed = 1f)
    {
        Clip = motion as MotionClip;
        Mixer = motion as Mixer;
        Fade = fade;
        Speed = speed;
    }

    public bool HasClip => Clip != null || Mixer != null;

    public IMotion? Motion => (IMotion?)Clip ?? Mixer;

    /// <summary>In seconds; 0 without a clip.</summary>
    public float Length => Clip?.Length ?? 0f;
}
