using System.Buffers;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Sound;

/// <summary>
/// A whole sound file in memory as it lies on the disk, an eighth of its samples' size. Each voice unpacks the block that it
/// plays.
/// </summary>
internal sealed class PackedSound
{
    /// <summary>Before the places of the blocks, which <see cref="SoundFile"/> writes behind its head.</summary>
    private const int HeadSize = 20;

    [ThreadStatic]
    private static SoundBlock? s_reader;

    private readonly byte[] _bytes;
    private readonly int _channels;
    private readonly long _frames;

    private PackedSound(byte[] bytes, int channels, long frames) => (_bytes, _channels, _frames) = (bytes, channels, frames);

    private int BlockCount => (int)((_frames + SoundBlock.Frames - 1) / SoundBlock.Frames);

    private ReadOnlySpan<int> Places => MemoryMarshal.Cast<byte, int>(_bytes.AsSpan(HeadSize, (BlockCount + 1) * sizeof(int)));

    /// <exception cref="InvalidDataException">It is no sound file, or not whole.</exception>
    public static PackedSound Load(string path)
    {
        // That also looks whether the file is sound.
        using var file = new SoundFile(path);
        return new PackedSound(File.ReadAllBytes(path), file.Channels, file.Frames);
    }

    /// <summary>All its interleaved samples.</summary>
    public short[] ReadAll()
    {
        short[] samples = new short[_frames * _channels], block = new short[SoundBlock.Frames * _channels];
        for (int i = 0; i < BlockCount; i++)
        {
            int count = Unpack(i, block) * _channels;
            block.AsSpan(0, count).CopyTo(samples.AsSpan(i * SoundBlock.Frames * _channels));
        }

        return samples;
    }

    /// <summary>Begins to read for one voice.</summary>
    public IClipReader Open() => new Reader(this);

    /// <summary>Writes the interleaved samples of a block, and tells how many frames it has.</summary>
    private int Unpack(int block, Span<short> samples)
    {
        ReadOnlySpan<int> places = Places;
        int from = places[block], end = places[block + 1], count = (int)Math.Min(SoundBlock.Frames, _frames - (long)block * SoundBlock.Frames);
        (s_reader ??= new SoundBlock()).Read(_bytes.AsSpan(from, end - from), _bytes.AsSpan(end, places[Math.Min(block + 2, BlockCount)] - end), _channels, samples[..(count * _channels)]);
        return count;
    }

    /// <summary>One voice reads forwards, and a little back at each turn: where two blocks meet it needs both.</summary>
    private sealed class Reader(PackedSound sound) : IClipReader
    {
        private short[]? _even, _odd;
        private int _evenNumber = -1, _oddNumber = -1;

        void IClipReader.ReadAhead(int frames) { }

        void IClipReader.Release() { }

        void IClipReader.Close()
        {
            GiveBack(ref _even);
            GiveBack(ref _odd);
            _evenNumber = _oddNumber = -1;

            static void GiveBack(ref short[]? block)
            {
                if (block != null)
                {
                    ArrayPool<short>.Shared.Return(block);
                    block = null;
                }
            }
        }

        bool IClipReader.Read(long frame, Span<float> stereo, bool loop)
        {
            const float Scale = 1f / 32768f;
            long frames = sound._frames;
            int channels = sound._channels;
            for (int done = 0, count = stereo.Length / 2; done < count;)
            {
                long at = frame + done;
                if (loop && frames > 0)
                {
                    at %= frames;
                    at = at < 0 ? at + frames : at;
                }

                if (at < 0 || at >= frames)
                {
                    int silent = at < 0 ? (int)Math.Min(count - done, -at) : count - done;
                    stereo.Slice(done * 2, silent * 2).Clear();
                    done += silent;
                    continue;
                }

                int within = (int)(at % SoundBlock.Frames), run = (int)Math.Min(Math.Min(count - done, SoundBlock.Frames - within), frames - at);
                ReadOnlySpan<short> samples = BlockAt((int)(at / SoundBlock.Frames)).AsSpan(within * channels, run * channels);
                Span<float> to = stereo.Slice(done * 2, run * 2);
                for (int i = 0; i < run; i++)
                {
                    to[i * 2] = samples[i * channels] * Scale;
                    to[i * 2 + 1] = samples[(i + 1) * channels - 1] * Scale;
                }

                done += run;
            }

            return true;
        }

        private short[] BlockAt(int number) => (number & 1) == 0 ? BlockAt(number, ref _even, ref _evenNumber) : BlockAt(number, ref _odd, ref _oddNumber);

        private short[] BlockAt(int number, ref short[]? block, ref int unpacked)
        {
            block ??= ArrayPool<short>.Shared.Rent(SoundBlock.Frames * 2);
            if (unpacked != number)
            {
                sound.Unpack(number, block);
                unpacked = number;
            }

            return block;
        }
    }
}
