/*
 * Mixes 32 looping channels, which Fill starts once; each OneSecond goes on where the last one
 * stopped.
 */
using BenchmarkDotNet.Attributes;
using Corvane.Engine.Sound;

namespace Corvane.Bench;

/// <summary>A second of sound with 32 sources, each at a pitch of its own. 50 ms would be 5 % of a core.</summary>
[MemoryDiagnoser]
public class SoundingStreet
{
    private readonly SoundMixer _mixer = new();
    /// <summary>
    /// A hundredth of a second for two channels, so 100 reads make up the second.
    /// </summary>
    private readonly float[] _block = new float[SoundFormat.Rate / 100 * 2];

    [GlobalSetup]
    public void Fill()
    {
        var samples = new short[SoundFormat.Rate * 2];
        for (int i = 0; i < samples.Length; i++)
        {
            // The peak of 3000 fits a short with room to spare.
            samples[i] = (short)(Math.Sin(i * 0.03) * 3000);
        }

        for (int i = 0; i < 32; i++)
        {
            SoundChannel channel = _mixer.MakeChannel();
            channel.Clip = new MemoryClip("tone", SoundFormat.Rate, 2, samples);
            // The clip is one second long and would run out during the measurement without this.
            channel.Loop = true;
            // Pitches run from 0.8 to about 1.2.
            channel.Pitch = 0.8f + i * 0.013f;
            channel.Play();
        }
    }

    [Benchmark]
    public void OneSecond()
    {
        for (int i = 0; i < 100; i++)
        {
            _mixer.Read(_block);
        }
    }
}
