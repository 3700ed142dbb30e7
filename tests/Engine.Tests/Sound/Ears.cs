using Corvane.Engine.Sound;

namespace Corvane.Engine.Tests.Sound;

/// <summary>Writes down all that a silent game would have played.</summary>
internal sealed class Ears
{
    private readonly List<float> _heard = [];

    public Ears(SoundMixer mixer) => mixer.Recorder = stereo => _heard.AddRange(stereo);

    public int Frames => _heard.Count / 2;

    public float Left(int frame) => _heard[frame * 2];

    public float Right(int frame) => _heard[frame * 2 + 1];

    public int FirstSound => _heard.FindIndex(value => value != 0f) / 2;

    /// <summary>The level of one side, 0 left and 1 right, over some frames in decibels.</summary>
    public double Level(int side, int from, int count)
    {
        double sum = 0;
        for (int i = from; i < from + count; i++)
        {
            sum += _heard[i * 2 + side] * (double)_heard[i * 2 + side];
        }

        return 10 * Math.Log10(sum / count + 1e-15);
    }

    /// <summary>The largest jump between neighbouring samples.</summary>
    public float LargestStep(int from, int count) =>
        Enumerable.Range(from + 1, count - 1).Max(i => Math.Max(Math.Abs(Left(i) - Left(i - 1)), Math.Abs(Right(i) - Right(i - 1))));

    public float Peak => _heard.Max(Math.Abs);

    /// <summary>A tone that begins at its loudest sample.</summary>
    public static MemoryClip Tone(float seconds, float frequency = 500f, float gain = 0.25f, int rate = SoundFormat.Rate)
    {
        short[] samples = new short[(int)(seconds * rate)];
        for (int i = 0; i < samples.Length; i++)
        {
            samples[i] = (short)(MathF.Cos(2f * MathF.PI * frequency * i / rate) * gain * 32767f);
        }

        return new MemoryClip("tone", rate, 1, samples);
    }
}
