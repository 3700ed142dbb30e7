/*
 * Measures one stretch of a 16-bit stereo recording and returns it as a row of text. Of reads just
 * that stretch, splits it into left and right, and passes both to the helpers for octaves and step
 * rests. No state outlives a call.
 */
using System.Runtime.InteropServices;
using Corvane.Desktop.Sound;
using Corvane.Engine.Sound;

namespace Corvane.Play.Listening;

/// <summary>What a stretch of a recording sounds like, in figures.</summary>
internal static class PlaceFigures
{
    /// <summary>
    /// Paired by position with what Of returns, so both must change together: three figures, seven
    /// octaves, one rest.
    /// </summary>
    public static readonly string[] Columns = ["seconds", "LUFS", "width", "125", "250", "500", "1000", "2000", "4000", "8000 Hz", "0.2 s after steps"];

    private const int Window = 4096;

    /// <summary>Octaves in decibels, and how much is left of steps after 0.2 s: that is the room.</summary>
    public static string[] Of(string recording, double from, double until, IReadOnlyList<double> steps)
    {
        using FileStream file = File.OpenRead(recording);
        long frames = (file.Length - WaveFile.HeaderSize) / 4;
        // A start past the end gives an empty stretch, and double.MaxValue as the end means the
        // last frame.
        long first = Math.Min(frames, (long)(from * SoundFormat.Rate));
        int count = (int)(Math.Min(frames, until * SoundFormat.Rate) - first);
        short[] samples = new short[count * 2];
        file.Position = WaveFile.HeaderSize + first * 4;
        file.ReadExactly(MemoryMarshal.AsBytes(samples.AsSpan()));
        float[] left = new float[count], right = new float[count];
        double middle = 0.0, sides = 0.0;
        for (int i = 0; i < count; i++)
        {
            (left[i], right[i]) = (samples[i * 2] / 32768f, samples[i * 2 + 1] / 32768f);
            middle += Math.Pow(left[i] + right[i], 2.0);
            sides += Math.Pow(left[i] - right[i], 2.0);
        }

        // Width is 0 when both sides are alike and 1 when only one sounds; the floor keeps silence
        // from dividing by zero.
        return [$"{(double)count / SoundFormat.Rate:0}", $"{Loudness.Whole(left, right):0.0}", $"{Math.Sqrt(sides / Math.Max(middle, 1e-9)):0.00}",
            .. Octaves(left, right).Select(static level => $"{level:0}"), After(left, right, steps, from)];
    }

    private static double[] Octaves(float[] left, float[] right)
    {
        double[] power = new double[7];
        float[] real = new float[Window], imaginary = new float[Window];
        int windows = 0;
        for (int start = 0; start + Window <= left.Length; start += Window, windows++)
        {
            for (int i = 0; i < Window; i++)
            {
                float bell = 0.5f - 0.5f * MathF.Cos(2f * MathF.PI * i / Window);
                (real[i], imaginary[i]) = (left[start + i] * bell, right[start + i] * bell);
            }

            // Left is the real part and right the imaginary one, so one transform serves both; a
            // bin and its mirror together hold the power of both.
            Spectrogram.Transform(real, imaginary);
            for (int bin = 1; bin < Window; bin++)
            {
                // Rounds to the nearest octave above 125 Hz: 300 Hz gives log2(2.4) = 1.26, so
                // index 1, the 250 column.
                int octave = (int)Math.Round(Math.Log2((double)Math.Min(bin, Window - bin) * SoundFormat.Rate / Window / 125.0));
                if (octave is >= 0 and < 7)
                {
                    power[octave] += real[bin] * real[bin] + imaginary[bin] * imaginary[bin];
                }
            }
        }

        // A stretch shorter than one window has no power and comes out as -120 dB.
        return [.. power.Select(sum => 10.0 * Math.Log10(sum / Math.Max(1, windows) / Window / Window * 2.67 + 1e-12))];
    }

    /// <summary>Surroundings lie over what is left of a step, so that the quietest tenth tells most.</summary>
    private static string After(float[] left, float[] right, IReadOnlyList<double> steps, double from)
    {
        // Compares 0.05 s of sound, starting 0.2 s after the step, with its first 0.1 s; steps
        // without that full 0.25 s inside the stretch are left out.
        double[] rests = [.. steps.Select(step => (int)((step - from) * SoundFormat.Rate)).Where(at => at >= 0 && at + SoundFormat.Rate / 4 < left.Length)
            .Select(at => Level(left, right, at + SoundFormat.Rate / 5, SoundFormat.Rate / 20) - Level(left, right, at, SoundFormat.Rate / 10)).Order()];
        // Lowest first: of 25 steps the third counts, of fewer than ten the lowest.
        return rests.Length == 0 ? "-" : $"{rests[rests.Length / 10]:0.0}";
    }

    private static double Level(float[] left, float[] right, int from, int count)
    {
        double sum = 0.0;
        for (int i = from; i < from + count; i++)
        {
            sum += left[i] * left[i] + right[i] * right[i];
        }

        return 10.0 * Math.Log10(sum / count + 1e-12);
    }
}
