/*
 * Turns a clean part into a distorted one, in place. Play shapes the tone before and after
 * Distort, which runs at four times the rate. The one curve in s_curve serves there twice: it
 * fills in the samples between the given ones, and it removes what is too high before three of
 * four are dropped.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Sound.Instruments;

/// <summary>A guitar amplifier at its limit, and the loudspeaker in front of it.</summary>
internal static class Amplifier
{
    private const int Times = 4;
    private const int Taps = 64;

    private static readonly float[] s_curve = MakeCurve();

    public static void Play(float[] part, float drive, Dice dice)
    {
        Equaliser.HighPass(110).Apply(part);
        float follow = 0f;
        for (int i = 0; i < part.Length; i++)
        {
            // Follows the peaks and falls to half in about 1400 samples, so the noise added below
            // fades with the note and is absent in silence.
            follow = Math.Max(Math.Abs(part[i]), follow * 0.9995f);
            part[i] += dice.Swing() * 0.035f * follow;
        }

        Equaliser.Peak(800, 5).Apply(part);
        Distort(part, drive);
        Equaliser.HighPass(80).Apply(part);
        Equaliser.Peak(650, -8, 0.8).Apply(part);
        Equaliser.Peak(3000, 11, 0.9).Apply(part);
        Equaliser.LowPass(6000).Apply(part);
        Equaliser.LowPass(7000).Apply(part);
    }

    /// <summary>At four times the rate, since distortion makes overtones that would fold back as wrong notes.</summary>
    private static void Distort(float[] part, float drive)
    {
        Span<float> wide = stackalloc float[Taps * 2];
        // Both buffers are rings written twice, one length apart. So a full run of the newest
        // values lies in one piece from any position, without wrapping.
        Span<float> before = stackalloc float[Taps / Times * 2];
        before.Clear();
        wide.Clear();
        int at = 0;
        int old = 0;
        const int kept = Taps / Times;
        ReadOnlySpan<float> curve = s_curve;
        for (int i = 0; i < part.Length; i++)
        {
            old = old == 0 ? kept - 1 : old - 1;
            before[old] = before[old + kept] = part[i];
            for (int phase = 0; phase < Times; phase++)
            {
                float value = 0f;
                for (int tap = 0; tap < kept; tap++)
                {
                    // Three of four samples at the high rate would be zero, so each phase needs
                    // only every fourth tap. That leaves a quarter of the level, which the factor
                    // Times below restores.
                    value += before[old + tap] * curve[tap * Times + phase];
                }

                // The shift of 0.12 bends the two halves of the wave differently, which adds even
                // overtones. About 0.009 of it remains in silence, and the high-pass after Distort
                // takes that away.
                value = Soft(Soft(value * Times * drive) * 2.2f + 0.12f) - 0.11f;
                at = at == 0 ? Taps - 1 : at - 1;
                wide[at] = wide[at + Taps] = value;
            }

            part[i] = Dot(wide.Slice(at, Taps), curve);
        }
    }

    private static float Dot(ReadOnlySpan<float> a, ReadOnlySpan<float> b)
    {
        Vector<float> sum = default;
        for (int i = 0; i < Taps; i += Vector<float>.Count)
        {
            // Reads whole vectors, so Taps must be a multiple of their length.
            sum += new Vector<float>(a[i..]) * new Vector<float>(b[i..]);
        }

        return Vector.Sum(sum);
    }

    private static float Soft(float x)
    {
        // A close and quick relative of the hyperbolic tangent.
        x = Math.Clamp(x, -4.9f, 4.9f);
        float square = x * x;
        return Math.Clamp(x * (135135f + square * (17325f + square * (378f + square))) / (135135f + square * (62370f + square * (3150f + square * 28f))), -1f, 1f);
    }

    private static float[] MakeCurve()
    {
        float[] curve = new float[Taps];
        float sum = 0f;
        for (int i = 0; i < Taps; i++)
        {
            // The middle lies between two taps, so with an even number of them x is never 0.
            double x = i - (Taps - 1) / 2.0;
            double angle = Math.PI * x * 0.9 / Times;
            double window = 0.42 - 0.5 * Math.Cos(2 * Math.PI * (i + 0.5) / Taps) + 0.08 * Math.Cos(4 * Math.PI * (i + 0.5) / Taps);
            curve[i] = (float)((Math.Abs(angle) < 1e-9 ? 1 : Math.Sin(angle) / angle) * window);
            sum += curve[i];
        }

        for (int i = 0; i < Taps; i++)
        {
            // With a sum of 1, a steady level passes unchanged.
            curve[i] /= sum;
        }

        return curve;
    }
}
