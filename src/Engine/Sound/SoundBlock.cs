using System.Runtime.Intrinsics;

namespace Corvane.Engine.Sound;

/// <summary>
/// Packs a short stretch of one channel: each sample is foretold from those before it, and only the error is stored, as
/// coarsely as the ear allows. Noise far below a sound is not heard beside it.
/// </summary>
internal static class SoundBlock
{
    public const int Frames = 4096;

    private const int Order = 8;
    private const int Part = 256;
    private const int Precision = 12;
    private const int CoefficientBits = 16;
    private const int MostOnes = 24;
    private const int RawBits = 18;

    // The noise lies more than 45 dB below the block.
    private const double Coarseness = 0.009;

    // How closely the noise takes on the colour of the sound; at 1 it would be the same.
    private const double Likeness = 0.5;

    /// <param name="leastStep">How coarse the louder side beside it is: finer than that nobody hears this one.</param>
    /// <returns>How coarse it became.</returns>
    public static int Write(BitWriter to, ReadOnlySpan<int> samples, int leastStep = 1)
    {
        double power = 0;
        foreach (int sample in samples)
        {
            power += (double)sample * sample;
        }

        int step = Math.Clamp((int)(Math.Sqrt(power / samples.Length) * Coarseness), leastStep, 255);
        Span<int> coarse = stackalloc int[samples.Length];
        Round(samples, step, coarse);
        Span<int> forecast = stackalloc int[Order];
        FindForecast(coarse, forecast);
        to.Write((uint)step, 8);
        foreach (int coefficient in forecast)
        {
            to.Write((uint)(coefficient & ((1 << CoefficientBits) - 1)), CoefficientBits);
        }

        Span<uint> errors = stackalloc uint[Part];
        for (int start = 0; start < coarse.Length; start += Part)
        {
            int count = Math.Min(Part, coarse.Length - start);
            long sum = 0;
            for (int i = 0; i < count; i++)
            {
                int error = coarse[start + i] - Foretell(coarse, start + i, forecast);
                errors[i] = (uint)((error << 1) ^ (error >> 31));
                sum += errors[i];
            }

            int width = 0;
            while (width < 17 && (long)count << (width + 1) < sum + count)
            {
                width++;
            }

            to.Write((uint)width, 5);
            foreach (uint error in errors[..count])
            {
                uint high = error >> width;
                if (high < MostOnes)
                {
                    to.Write((1u << (int)high) - 1, (int)high + 1);
                    to.Write(error & ((1u << width) - 1), width);
                }
                else
                {
                    to.Write((1u << MostOnes) - 1, MostOnes);
                    to.Write(error, RawBits);
                }
            }
        }

        return step;
    }

    public static void Read(ref BitReader from, Span<int> samples)
    {
        int step = (int)from.Read(8);
        Span<int> forecast = stackalloc int[Order];
        for (int i = 0; i < Order; i++)
        {
            forecast[i] = (int)(from.Read(CoefficientBits) << (32 - CoefficientBits)) >> (32 - CoefficientBits);
        }

        for (int start = 0; start < samples.Length; start += Part)
        {
            int width = (int)from.Read(5);
            int end = Math.Min(start + Part, samples.Length);
            for (int i = start; i < end; i++)
            {
                int high = from.ReadOnes(MostOnes);
                uint error = high < MostOnes ? ((uint)high << width) | from.Read(width) : from.Read(RawBits);
                samples[i] = ((int)(error >> 1) ^ -(int)(error & 1)) + Foretell(samples, i, forecast);
            }
        }

        foreach (ref int sample in samples)
        {
            sample *= step;
        }
    }

    private static int Foretell(ReadOnlySpan<int> samples, int at, ReadOnlySpan<int> forecast)
    {
        if (at < Order)
        {
            return at > 0 ? samples[at - 1] : 0;
        }

        // Where a sum is too large for its type it is wrong in the same way when it is read, so nothing is lost.
        ReadOnlySpan<int> before = samples.Slice(at - Order, Order);
        Vector256<int> products = Vector256.Create(before) * Vector256.Create(forecast);
        return (Vector256.Sum(products) + (1 << (Precision - 1))) >> Precision;
    }

    /// <summary>Rounds so that the noise has the colour of the sound itself and hides beneath it at every pitch.</summary>
    private static void Round(ReadOnlySpan<int> samples, int step, Span<int> coarse)
    {
        Span<double> colour = stackalloc double[Order];
        Span<double> errors = stackalloc double[Order];
        errors.Clear();
        FindWeights(samples, colour);
        double less = 1;
        foreach (ref double weight in colour)
        {
            weight *= less *= Likeness;
        }

        for (int i = 0; i < samples.Length; i++)
        {
            double goal = samples[i];
            for (int back = 0; back < Order; back++)
            {
                goal += colour[back] * errors[back];
            }

            coarse[i] = (int)Math.Round(goal / step);
            errors[..^1].CopyTo(errors[1..]);
            errors[0] = (double)coarse[i] * step - samples[i];
        }
    }

    /// <summary>The best weights for the last samples, the oldest first.</summary>
    private static void FindForecast(ReadOnlySpan<int> samples, Span<int> forecast)
    {
        Span<double> weights = stackalloc double[Order];
        FindWeights(samples, weights);
        const int most = (1 << (CoefficientBits - 1)) - 1;
        for (int i = 0; i < Order; i++)
        {
            forecast[Order - 1 - i] = (int)Math.Clamp(Math.Round(weights[i] * (1 << Precision)), -most, most);
        }
    }

    /// <summary>How each sample follows from the last ones, the newest first.</summary>
    private static void FindWeights(ReadOnlySpan<int> samples, Span<double> weights)
    {
        Span<double> likeness = stackalloc double[Order + 1];
        for (int lag = 0; lag <= Order; lag++)
        {
            double sum = 0;
            for (int i = lag; i < samples.Length; i++)
            {
                sum += (double)samples[i] * samples[i - lag];
            }

            likeness[lag] = sum;
        }

        double rest = likeness[0] * 1.000001 + 1e-3;
        weights.Clear();
        Span<double> before = stackalloc double[Order];
        for (int i = 0; i < Order; i++)
        {
            double reflection = likeness[i + 1];
            for (int j = 0; j < i; j++)
            {
                reflection -= weights[j] * likeness[i - j];
            }

            reflection /= rest;
            weights.CopyTo(before);
            weights[i] = reflection;
            for (int j = 0; j < i; j++)
            {
                weights[j] = before[j] - reflection * before[i - 1 - j];
            }

            rest *= 1 - reflection * reflection;
        }
    }
}
