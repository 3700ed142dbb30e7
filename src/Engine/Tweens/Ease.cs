/*
 * Turns the share of time that has passed into the share of the way that is covered. Apply picks
 * the curve, and ValueTween.Run mixes its values by the result. The helpers for sine, expo, back
 * and elastic describe a beginning; an Out curve mirrors it as 1 - f(1 - t), and Both joins the
 * two halves. OutBounce is written from its end instead, so InBounce is the mirrored one.
 */
namespace Corvane.Engine;

/// <summary>The curves of movements, from 0 to 1.</summary>
public static class Ease
{
    private const float Overshoot = 1.7f;

    public static float Apply(EaseKind kind, float t)
    {
        // Only the input is limited: Back and Elastic still return shares below 0 or above 1,
        // which a mix has to bear.
        t = Maths.Clamp01(t);
        return kind switch
        {
            EaseKind.Linear or EaseKind.Flash => t,
            EaseKind.InQuad => t * t,
            EaseKind.OutQuad => 1f - (1f - t) * (1f - t),
            EaseKind.InOutQuad => Both(t, static x => x * x),
            EaseKind.InSine => InSine(t),
            EaseKind.OutSine => 1f - InSine(1f - t),
            EaseKind.InOutSine => Both(t, static x => InSine(x)),
            EaseKind.InCubic => t * t * t,
            EaseKind.OutCubic => 1f - (1f - t) * (1f - t) * (1f - t),
            EaseKind.InOutCubic => Both(t, static x => x * x * x),
            EaseKind.InQuint => t * t * t * t * t,
            EaseKind.OutQuint => 1f - MathF.Pow(1f - t, 5f),
            EaseKind.InOutQuint => Both(t, static x => x * x * x * x * x),
            EaseKind.InExpo => InExpo(t),
            EaseKind.OutExpo => 1f - InExpo(1f - t),
            EaseKind.InOutExpo => Both(t, static x => InExpo(x)),
            EaseKind.InBack => InBack(t),
            EaseKind.OutBack => 1f - InBack(1f - t),
            EaseKind.InOutBack => Both(t, static x => InBack(x)),
            EaseKind.InElastic => InElastic(t),
            EaseKind.OutElastic => 1f - InElastic(1f - t),
            EaseKind.InOutElastic => Both(t, static x => InElastic(x)),
            EaseKind.InBounce => 1f - OutBounce(1f - t),
            EaseKind.OutBounce => OutBounce(t),
            EaseKind.InOutBounce => Both(t, static x => 1f - OutBounce(1f - x)),
            _ => t,
        };
    }

    /// <summary>Begins and ends like the given beginning.</summary>
    private static float Both(float t, Func<float, float> begin) => t < 0.5f ? begin(t * 2f) * 0.5f : 1f - begin(2f - t * 2f) * 0.5f;

    private static float InSine(float t) => 1f - MathF.Cos(t * MathF.PI * 0.5f);

    /// <summary>
    /// Without the case for 0 the curve would begin at 2^-10, about 0.001, and not at rest.
    /// </summary>
    private static float InExpo(float t) => t <= 0f ? 0f : MathF.Pow(2f, 10f * t - 10f);

    /// <summary>
    /// Falls to about -0.1 near t = 0.42 and is above 0 only after 1.7 / 2.7, about 0.63.
    /// </summary>
    private static float InBack(float t) => t * t * ((Overshoot + 1f) * t - Overshoot);

    private static float InElastic(float t) =>
        t is <= 0f or >= 1f ? t : -MathF.Pow(2f, 10f * t - 10f) * MathF.Sin((t * 10f - 10.75f) * MathF.Tau / 3f);

    private static float OutBounce(float t)
    {
        // This is width squared, so the first arc reaches 1 at t = 1 / 2.75. The later arcs meet
        // at 1 too, with low points at 0.75, 0.9375 and 0.984375.
        const float height = 7.5625f;
        const float width = 2.75f;
        return t < 1f / width ? height * t * t
            : t < 2f / width ? height * (t - 1.5f / width) * (t - 1.5f / width) + 0.75f
            : t < 2.5f / width ? height * (t - 2.25f / width) * (t - 2.25f / width) + 0.9375f
            : height * (t - 2.625f / width) * (t - 2.625f / width) + 0.984375f;
    }
}
