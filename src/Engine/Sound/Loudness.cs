/*
 * Measures loudness from filtered power. Parts sums the power of both sides in steps of 0.1 s,
 * Window joins four of them to a mean over 0.4 s, and Level turns that into decibels. Loudest
 * takes the highest window, while Whole averages those that pass two gates. The right side must be
 * at least as long as the left.
 */
using System.Runtime.Intrinsics;

namespace Corvane.Engine.Sound;

/// <summary>How loud people find a sound, in LUFS.</summary>
public static class Loudness
{
    private const int Step = SoundFormat.Rate / 10;

    /// <summary>The loudest 0.4 s.</summary>
    public static float Loudest(ReadOnlySpan<float> left, ReadOnlySpan<float> right)
    {
        double[] parts = Parts(left, right);
        double most = 0;
        for (int i = 0; i < parts.Length; i++)
        {
            most = Math.Max(most, Window(parts, i));
        }

        return Level(most);
    }

    /// <summary>The whole, without its pauses.</summary>
    public static float Whole(ReadOnlySpan<float> left, ReadOnlySpan<float> right)
    {
        double[] parts = Parts(left, right);
        var windows = new List<double>();
        for (int i = 0; i + 4 <= parts.Length; i++)
        {
            windows.Add(Window(parts, i));
        }

        double[] heard = [.. windows.Where(power => Level(power) > -70f)];
        // Nothing is left when all is very quiet or there are fewer than four parts; an average of
        // nothing would throw.
        if (heard.Length == 0)
        {
            return Loudest(left, right);
        }

        // A tenth of the mean power lies 10 dB below it. The loudest window always passes, so the
        // second average is never empty.
        double gate = heard.Average() / 10;
        return Level(heard.Where(power => power >= gate).Average());
    }

    /// <summary>
    /// The floor keeps silence finite, at about -120.7.
    /// </summary>
    private static float Level(double power) => (float)(-0.691 + 10 * Math.Log10(Math.Max(power, 1e-12)));

    /// <summary>
    /// Parts missing past the end count as silence, since the divisor stays at four steps: 0.2 s of
    /// power 1 gives 0.5.
    /// </summary>
    private static double Window(double[] parts, int at)
    {
        double sum = 0;
        for (int i = at; i < Math.Min(at + 4, parts.Length); i++)
        {
            sum += parts[i];
        }

        return sum / (4 * Step);
    }

    private static double[] Parts(ReadOnlySpan<float> left, ReadOnlySpan<float> right)
    {
        // The extra part takes the remainder, and stays zero if there is none.
        double[] parts = new double[left.Length / Step + 1];
        // The filters' memory runs on from part to part, so that borders leave no trace.
        Vector128<double> a = default, b = default, c = default, d = default;
        for (int part = 0; part < parts.Length; part++)
        {
            Vector128<double> power = default;
            int end = Math.Min((part + 1) * Step, left.Length);
            for (int i = part * Step; i < end; i++)
            {
                Vector128<double> ear = Hear(Vector128.Create((double)left[i], right[i]), ref a, ref b, ref c, ref d);
                power += ear * ear;
            }

            parts[part] = Vector128.Sum(power);
        }

        return parts;
    }

    /// <summary>Ears hear high notes louder and deep ones less: two filters do the same before the power is taken, for both sides at once.</summary>
    private static Vector128<double> Hear(Vector128<double> sound, ref Vector128<double> a, ref Vector128<double> b, ref Vector128<double> c, ref Vector128<double> d)
    {
        Vector128<double> head = 1.53512485958697 * sound + a;
        // Uses b from the frame before, so it must come before b is replaced; the same holds for c
        // and d.
        a = -2.69169618940638 * sound + 1.69065929318241 * head + b;
        b = 1.19839281085285 * sound - 0.73248077421585 * head;
        Vector128<double> ear = head + c;
        c = -2.0 * head + 1.99004745483398 * ear + d;
        d = head - 0.99007225036621 * ear;
        return ear;
    }
}
