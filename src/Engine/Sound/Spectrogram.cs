/*
 * Turns mono samples into RGB bytes by running a Fourier transform for each pixel column and
 * colouring each row by its level in decibels. Draw needs two passes, since brightness is measured
 * from the loudest level of the whole picture, which is known only after the last column.
 * Transform relies on Order to sort its input first; Tones calls Order too, for a transform of its
 * own.
 */
namespace Corvane.Engine.Sound;

/// <summary>A sound as a picture: time to the right, pitch upwards, loudness as light.</summary>
public static class Spectrogram
{
    private const int Size = 4096;
    private const float Lowest = 40f;
    private const float Highest = 18000f;
    private const float Range = 78f;

    /// <summary>
    /// At must rise from 0 to 1 without repeats, because Colour divides by the gap between
    /// neighbours.
    /// </summary>
    private static readonly (float At, float R, float G, float B)[] s_colours =
        [(0f, 4, 4, 14), (0.25f, 62, 14, 94), (0.5f, 168, 42, 98), (0.75f, 244, 118, 52), (1f, 252, 246, 190)];

    /// <summary>Red, green and blue of each pixel, the upper row first.</summary>
    public static byte[] Draw(ReadOnlySpan<float> mono, int rate, int width, int height)
    {
        float[] levels = new float[width * height];
        float[] real = new float[Size];
        float[] imaginary = new float[Size];
        float loudest = -200f;
        for (int x = 0; x < width; x++)
        {
            // Short sounds need a short look, or their beginnings blur.
            int look = Math.Clamp(mono.Length / width * 8, 512, Size);
            // Centred on the column's moment, so at x = 0 half the look lies before the sound and
            // is read as silence. The long keeps length times x from overflowing.
            int start = (int)((long)mono.Length * x / width) - look / 2;
            // Transform left the last column's spectrum here, and a look shorter than Size
            // overwrites only the front.
            Array.Clear(real);
            Array.Clear(imaginary);
            for (int i = 0; i < look; i++)
            {
                int at = start + i;
                real[i] = at >= 0 && at < mono.Length ? mono[at] * (0.5f - 0.5f * MathF.Cos(2f * MathF.PI * (i + 0.5f) / look)) : 0f;
            }

            Transform(real, imaginary);
            for (int y = 0; y < height; y++)
            {
                float low = Bin(y, height, rate);
                // Low rows can be narrower than one bin; the extra 1 gives each at least one to
                // read, so neighbours may share it.
                float high = Math.Max(low + 1f, Bin(y + 1, height, rate));
                float power = 0f;
                for (int bin = (int)low; bin < (int)high && bin < Size / 2; bin++)
                {
                    power = Math.Max(power, real[bin] * real[bin] + imaginary[bin] * imaginary[bin]);
                }

                // The small addend keeps the logarithm finite: silence becomes -140 dB, still
                // above the -200 that loudest starts from.
                float level = 10f * MathF.Log10(power / look / look + 1e-14f);
                levels[(height - 1 - y) * width + x] = level;
                loudest = Math.Max(loudest, level);
            }
        }

        byte[] pixels = new byte[width * height * 3];
        for (int i = 0; i < levels.Length; i++)
        {
            Colour(1f - (loudest - levels[i]) / Range, pixels.AsSpan(i * 3, 3));
        }

        return pixels;
    }

    /// <summary>The spectrum of as many samples as a power of two, in place.</summary>
    public static void Transform(Span<float> real, Span<float> imaginary)
    {
        int count = real.Length;
        Order(real, imaginary);

        for (int length = 2; length <= count; length <<= 1)
        {
            double angle = -2 * Math.PI / length;
            int half = length / 2;
            for (int k = 0; k < half; k++)
            {
                float cos = (float)Math.Cos(angle * k);
                float sin = (float)Math.Sin(angle * k);
                for (int start = k; start < count; start += length)
                {
                    int other = start + half;
                    float x = real[other] * cos - imaginary[other] * sin;
                    float y = real[other] * sin + imaginary[other] * cos;
                    // The other half is written first, as it needs the old value at start.
                    real[other] = real[start] - x;
                    imaginary[other] = imaginary[start] - y;
                    real[start] += x;
                    imaginary[start] += y;
                }
            }
        }
    }

    /// <summary>Puts samples in the order in which they are joined: by their numbers' bits, read backwards.</summary>
    internal static void Order(Span<float> real, Span<float> imaginary)
    {
        // j is i with its bits reversed, counted up from the top bit: for 8 samples 0, 4, 2, 6, 1,
        // 5, 3, 7.
        for (int i = 1, j = 0; i < real.Length; i++)
        {
            int bit = real.Length >> 1;
            for (; (j & bit) != 0; bit >>= 1)
            {
                j ^= bit;
            }

            j |= bit;
            // Without this test each pair would be swapped twice and end where it began.
            if (i < j)
            {
                (real[i], real[j]) = (real[j], real[i]);
                (imaginary[i], imaginary[j]) = (imaginary[j], imaginary[i]);
            }
        }
    }

    /// <summary>
    /// Rows grow by equal ratios, not equal steps: halfway up is about 849 Hz, bin 72.4 at a rate
    /// of 48000.
    /// </summary>
    private static float Bin(int y, int height, int rate) => Lowest * MathF.Pow(Highest / Lowest, (float)y / height) * Size / rate;

    private static void Colour(float light, Span<byte> pixel)
    {
        light = Math.Clamp(light, 0f, 1f);
        int at = 1;
        while (at < s_colours.Length - 1 && light > s_colours[at].At)
        {
            at++;
        }

        (float At, float R, float G, float B) from = s_colours[at - 1];
        (float At, float R, float G, float B) to = s_colours[at];
        // Light 0.6 lies between the stops 0.5 and 0.75, so share is 0.4 and red is 168 + 76 *
        // 0.4, cut to 198.
        float share = (light - from.At) / (to.At - from.At);
        pixel[0] = (byte)(from.R + (to.R - from.R) * share);
        pixel[1] = (byte)(from.G + (to.G - from.G) * share);
        pixel[2] = (byte)(from.B + (to.B - from.B) * share);
    }
}
