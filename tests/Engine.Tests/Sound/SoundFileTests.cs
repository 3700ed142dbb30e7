/*
 * Checks that packing a sound into a file loses little, that reading a part, the whole or a
 * looping voice gives the same samples, and that damaged files are refused. Both tests write to
 * one temporary file that Dispose deletes. What ReadAll returns serves as the measure for the
 * other ways of reading.
 */
using Corvane.Engine.Sound;

namespace Corvane.Engine.Tests.Sound;

public sealed class SoundFileTests : IDisposable
{
    private readonly string _path = Path.GetTempFileName();

    public void Dispose() => File.Delete(_path);

    [Theory]
    [InlineData(2, 20000, 9000.0)]
    [InlineData(1, 4096, 300.0)]
    [InlineData(2, 1, 32767.0)]
    [InlineData(2, 9000, 1.0)]
    [InlineData(1, 5000, 0.0)]
    public void PackingIsNotHeard(int channels, int frames, double loud)
    {
        var random = new Random(5);
        short[] samples = new short[frames * channels];
        for (int i = 0; i < samples.Length; i++)
        {
            // The integer division comes first and gives the frame, so the channels share one
            // time; i % channels then shifts the first tone in the second channel.
            double time = i / channels / 48000.0;
            samples[i] = (short)(loud * (0.6 * Math.Sin(time * 2764 + i % channels) + 0.3 * Math.Sin(time * 9131) + 0.09 * (random.NextDouble() - 0.5)));
        }

        SoundFile.Write(_path, 48000, channels, samples);
        short[] heard = SoundFile.ReadAll(_path);

        double sound = samples.Sum(sample => (double)sample * sample);
        double noise = samples.Zip(heard).Sum(pair => Math.Pow(pair.First - pair.Second, 2));
        Assert.Equal(samples.Length, heard.Length);
        // Noise may hold 4 % of the sound's energy, which is 14 dB below it, plus 1 per sample.
        // Without that addition the silent case, whose sound is 0, would allow no rounding at all.
        Assert.True(noise <= sound * 0.04 + samples.Length, $"The noise lies only {10 * Math.Log10(sound / noise):0} dB below the sound.");
        Assert.True(frames < 4096 || new FileInfo(_path).Length < samples.Length * 2 * 0.25);

        // Any place is read as it was in the whole.
        using var file = new SoundFile(_path);
        short[] part = new short[Math.Min(frames, 300) * channels];
        // Reads at the end, in the middle and at the start; Max keeps the middle from going below
        // 0 in a sound of one frame.
        foreach (int start in new[] { frames - part.Length / channels, frames / 2 - 150, 0 }.Select(start => Math.Max(0, start)))
        {
            file.Read(start, part);
            Assert.Equal(heard.Skip(start * channels).Take(part.Length), part.Take(heard.Length - start * channels));
        }

        // Packed in memory it is the same, also for a voice that begins before the first frame, and goes round.
        PackedSound packed = PackedSound.Load(_path);
        Assert.Equal(heard, packed.ReadAll());
        IClipReader voice = packed.Open();
        float[] stereo = new float[600];
        // Reads 300 frames but advances by 297, so each read begins three frames before the last
        // one ended. At -1 the first frame expected is the sound's last, and a mono sound fills
        // both sides.
        for (int at = -1, round = frames + 700; at < round; at += 297)
        {
            Assert.True(voice.Read(at, stereo, true));
            Assert.Equal(Enumerable.Range(at, 300).SelectMany(frame => new[] { Sample(frame, 0), Sample(frame, channels - 1) }), stereo);
        }

        voice.Close();
        // Closing a second time must do no harm.
        voice.Close();

        float Sample(int frame, int side) => heard[(frame + frames) % frames * channels + side] / 32768f;
    }

    [Fact]
    public void DamagedFilesAreRefused()
    {
        SoundFile.Write(_path, 48000, 2, new short[30000]);
        byte[] whole = File.ReadAllBytes(_path);
        // One byte short, cut within the first 30 bytes, empty, and with its bits inverted.
        foreach (byte[] broken in new[] { whole[..^1], whole[..30], [], [.. whole.Select(value => (byte)~value)] })
        {
            File.WriteAllBytes(_path, broken);
            Assert.Throws<InvalidDataException>(() => SoundFile.ReadAll(_path));
        }
    }
}
