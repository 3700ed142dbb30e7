namespace Corvane.Engine.Sound;

/// <summary>
/// Takes a moment of sound apart into its pitches, and puts it together again. Moments overlap by half: each sample is in two of them,
/// fading in and fading out, and what one of them gets wrong the other gets wrong the other way round.
/// </summary>
internal sealed class Tones
{
    /// <summary>Samples from one moment to the next, and pitches in each.</summary>
    public const int Count = 512;

    private const int Half = Count / 2;

    private static readonly float[] s_fade = Make(Count * 2, static i => Math.Sin(Math.PI / 2 * Math.Pow(Math.Sin(Math.PI * (i + 0.5) / (Count * 2)), 2)));
    private static readonly float[] s_turnReal = Make(Half, static i => Math.Cos(-Math.PI * (4 * i + 1) / (4 * Count)));
    private static readonly float[] s_turnImaginary = Make(Half, static i => Math.Sin(-Math.PI * (4 * i + 1) / (4 * Count)));
    private static readonly float[] s_waveReal = Make(Half / 2, static i => Math.Cos(-2 * Math.PI * i / Half));
    private static readonly float[] s_waveImaginary = Make(Half / 2, static i => Math.Sin(-2 * Math.PI * i / Half));

    private readonly float[] _real = new float[Half], _imaginary = new float[Half], _folded = new float[Count];

    /// <summary>The pitches of a moment, which is twice as long.</summary>
    public void TakeApart(ReadOnlySpan<float> sound, Span<float> pitches)
    {
        for (int i = 0; i < Half; i++)
        {
            _folded[i] = -Faded(sound, Count + Half - 1 - i) - Faded(sound, Count + Half + i);
            _folded[Half + i] = Faded(sound, i) - Faded(sound, Count - 1 - i);
        }

        Turn(_folded, pitches);

        static float Faded(ReadOnlySpan<float> sound, int at) => sound[at] * s_fade[at];
    }

    /// <summary>Adds a moment to what is there of the sound.</summary>
    public void PutTogether(ReadOnlySpan<float> pitches, Span<float> sound)
    {
        Turn(pitches, _folded);
        for (int i = 0; i < Half; i++)
        {
            sound[i] += _folded[Half + i] * s_fade[i];
            sound[Count - 1 - i] -= _folded[Half + i] * s_fade[Count - 1 - i];
            sound[Count + Half - 1 - i] -= _folded[i] * s_fade[Count + Half - 1 - i];
            sound[Count + Half + i] -= _folded[i] * s_fade[Count + Half + i];
        }
    }

    private static float[] Make(int count, Func<int, double> value) => [.. Enumerable.Range(0, count).Select(i => (float)value(i))];

    /// <summary>From samples to pitches, and by the same way back.</summary>
    private void Turn(ReadOnlySpan<float> from, Span<float> to)
    {
        for (int i = 0; i < Half; i++)
        {
            (float even, float odd) = (from[i * 2], from[Count - 1 - i * 2]);
            _real[i] = even * s_turnReal[i] - odd * s_turnImaginary[i];
            _imaginary[i] = even * s_turnImaginary[i] + odd * s_turnReal[i];
        }

        Transform(_real, _imaginary);
        float scale = MathF.Sqrt(2f / Count);
        for (int i = 0; i < Half; i++)
        {
            to[i * 2] = (_real[i] * s_turnReal[i] - _imaginary[i] * s_turnImaginary[i]) * scale;
            to[Count - 1 - i * 2] = -(_real[i] * s_turnImaginary[i] + _imaginary[i] * s_turnReal[i]) * scale;
        }
    }

    private static void Transform(Span<float> real, Span<float> imaginary)
    {
        Spectrogram.Order(real, imaginary);

        for (int length = 1; length < Half; length <<= 1)
        {
            int step = Half / 2 / length;
            for (int start = 0; start < Half; start += length * 2)
            {
                Span<float> firstReal = real.Slice(start, length), firstImaginary = imaginary.Slice(start, length);
                Span<float> otherReal = real.Slice(start + length, length), otherImaginary = imaginary.Slice(start + length, length);
                for (int i = 0; i < length; i++)
                {
                    (float waveReal, float waveImaginary) = (s_waveReal[i * step], s_waveImaginary[i * step]);
                    float turnedReal = otherReal[i] * waveReal - otherImaginary[i] * waveImaginary;
                    float turnedImaginary = otherReal[i] * waveImaginary + otherImaginary[i] * waveReal;
                    (otherReal[i], otherImaginary[i]) = (firstReal[i] - turnedReal, firstImaginary[i] - turnedImaginary);
                    (firstReal[i], firstImaginary[i]) = (firstReal[i] + turnedReal, firstImaginary[i] + turnedImaginary);
                }
            }
        }
    }
}
