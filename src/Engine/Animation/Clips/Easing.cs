/*
 * Eases the numbers of a channel between two keys with a cubic Hermite curve whose slopes depend
 * on the neighbouring keys. A caller builds one Span from four keys and a time, then passes it to
 * Between for each set of numbers at those keys, so times and weights are worked out once. The
 * middle two keys must lie apart in time, because Span divides by their distance.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Corvane.Engine.Animation;

/// <summary>The one easing of all clips: a cubic that never runs past a key.</summary>
internal static class Easing
{
    /// <summary>How much faster than the average a blow arrives.</summary>
    private const float BlowSpeed = 2.2f;

    /// <summary>Where a number stands between keys 1 and 2 of four; slopes follow from the neighbours.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector4 Between(in Span span, Vector4 v0, Vector4 v1, Vector4 v2, Vector4 v3)
    {
        Vector4 secant = (v2 - v1) * span.PerLength;
        Vector4 leaving = span.LeavesAtRest ? Vector4.Zero : Slope((v1 - v0) * span.PerLengthBefore, secant, span.LengthBefore, span.Length);
        // A stop key comes before the check for rest, so it also works as the last key. From rest
        // at 0 to a blow at 1, half the time gives 0.5 - 2.2 * 0.125 = 0.225.
        Vector4 arriving = span.ArrivesAsBlow ? secant * BlowSpeed
            : span.ArrivesAtRest ? Vector4.Zero : Slope(secant, (v3 - v2) * span.PerLengthAfter, span.Length, span.LengthAfter);
        return v1 * span.From + v2 * span.To + leaving * span.Leaving + arriving * span.Arriving;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector4 Slope(Vector4 before, Vector4 after, float lengthBefore, float lengthAfter)
    {
        float w1 = 2f * lengthAfter + lengthBefore;
        float w2 = lengthAfter + 2f * lengthBefore;
        Vector128<float> product = (before * after).AsVector128();
        // A weighted harmonic mean, at most three times either secant, which keeps the cubic from
        // overshooting. With equal lengths, secants 1 and 3 give 1.5.
        Vector128<float> mean = product * (w1 + w2) / (after * w1 + before * w2).AsVector128();
        // A key where the direction turns, or one side is flat, gets slope 0; this also drops the
        // result of 0 / 0.
        return Vector128.ConditionalSelect(Vector128.GreaterThan(product, Vector128<float>.Zero), mean, Vector128<float>.Zero).AsVector4();
    }

    /// <summary>The time between two keys, prepared once for all numbers of a channel.</summary>
    internal readonly struct Span
    {
        public readonly float Length, LengthBefore, LengthAfter, PerLength, PerLengthBefore, PerLengthAfter;
        public readonly float From, To, Leaving, Arriving;
        public readonly bool LeavesAtRest, ArrivesAtRest, ArrivesAsBlow;

        public Span(in ChannelKey k0, in ChannelKey k1, in ChannelKey k2, in ChannelKey k3, float time)
        {
            Length = k2.Time - k1.Time;
            LengthBefore = k1.Time - k0.Time;
            LengthAfter = k3.Time - k2.Time;
            PerLength = 1f / Length;
            PerLengthBefore = LengthBefore > 0f ? 1f / LengthBefore : 0f;
            PerLengthAfter = LengthAfter > 0f ? 1f / LengthAfter : 0f;
            LeavesAtRest = k1.IsStop || LengthBefore <= 0f;
            ArrivesAsBlow = k2.IsStop;
            ArrivesAtRest = LengthAfter <= 0f;
            float t = Maths.Clamp01((time - k1.Time) * PerLength);
            float rest = 1f - t;
            To = t * t * (3f - 2f * t);
            From = 1f - To;
            Leaving = t * rest * rest * Length;
            Arriving = -t * t * rest * Length;
        }
    }
}
