using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Corvane.Engine.Sound;

/// <summary>
/// The game's own sound files: 16-bit samples in packed blocks, a quarter of the size and open at any place. One reader
/// belongs to one thread at a time.
/// </summary>
public sealed class SoundFile : IDisposable
{
    public const string Ending = ".sound";

    private const int HeadSize = 20;
    private const uint Signature = 0x3253_5643; // "CVS2"
    private const int MostChannels = 2;

    private readonly SafeFileHandle _file;
    private readonly int[] _places;
    private readonly int[] _first = new int[SoundBlock.Frames];
    private readonly int[] _second = new int[SoundBlock.Frames];
    private readonly short[] _block;
    private readonly byte[] _packed;
    private int _unpacked = -1;

    /// <exception cref="InvalidDataException">It is no such file, or not whole.</exception>
    public SoundFile(string path)
    {
        Path = path;
        _file = File.OpenHandle(path);
        try
        {
            Span<byte> head = stackalloc byte[HeadSize];
            head.Clear();
            RandomAccess.Read(_file, head, 0);
            Rate = BinaryPrimitives.ReadInt32LittleEndian(head[4..]);
            Channels = BinaryPrimitives.ReadInt32LittleEndian(head[8..]);
            Frames = BinaryPrimitives.ReadInt64LittleEndian(head[12..]);
            long length = RandomAccess.GetLength(_file);
            if (BinaryPrimitives.ReadUInt32LittleEndian(head) != Signature || Rate < 8000 || Channels is < 1 or > MostChannels || Frames < 0 || Frames / SoundBlock.Frames > length)
            {
                throw new InvalidDataException($"{path} is no sound file.");
            }

            _places = new int[(Frames + SoundBlock.Frames - 1) / SoundBlock.Frames + 1];
            RandomAccess.Read(_file, MemoryMarshal.AsBytes(_places.AsSpan()), HeadSize);
            if (_places[^1] != length)
            {
                throw new InvalidDataException($"{path} is not whole.");
            }

            int largest = 0;
            for (int block = 0; block < _places.Length - 1; block++)
            {
                int size = _places[block + 1] - _places[block];
                largest = size >= 0 && size <= SoundBlock.Frames * Channels * 8 ? Math.Max(largest, size) : throw new InvalidDataException($"{path} is damaged.");
            }

            _packed = new byte[largest];
        }
        catch
        {
            _file.Dispose();
            throw;
        }

        _block = new short[SoundBlock.Frames * Channels];
    }

    public string Path { get; }

    public int Rate { get; }

    public int Channels { get; }

    public long Frames { get; }

    public static void Write(string path, int rate, int channels, ReadOnlySpan<short> samples)
    {
        int frames = samples.Length / channels;
        int[] places = new int[(frames + SoundBlock.Frames - 1) / SoundBlock.Frames + 1];
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
        using FileStream file = File.Create(path);
        file.Position = places[0] = HeadSize + places.Length * sizeof(int);
        int[] first = new int[SoundBlock.Frames];
        int[] second = new int[SoundBlock.Frames];
        for (int block = 0; block < places.Length - 1; block++)
        {
            int start = block * SoundBlock.Frames;
            int count = Math.Min(SoundBlock.Frames, frames - start);
            for (int i = 0; i < count; i++)
            {
                // Two sides are mostly alike, so their middle and their difference are smaller to store.
                int left = samples[(start + i) * channels];
                int right = samples[(start + i) * channels + channels - 1];
                second[i] = left - right;
                first[i] = channels == 1 ? left : right + (second[i] >> 1);
            }

            var bits = new BitWriter();
            int step = SoundBlock.Write(bits, first.AsSpan(0, count));
            if (channels == 2)
            {
                SoundBlock.Write(bits, second.AsSpan(0, count), step);
            }

            file.Write(bits.ToArray());
            places[block + 1] = (int)file.Position;
        }

        Span<byte> head = stackalloc byte[HeadSize];
        BinaryPrimitives.WriteUInt32LittleEndian(head, Signature);
        BinaryPrimitives.WriteInt32LittleEndian(head[4..], rate);
        BinaryPrimitives.WriteInt32LittleEndian(head[8..], channels);
        BinaryPrimitives.WriteInt64LittleEndian(head[12..], frames);
        file.Position = 0;
        file.Write(head);
        file.Write(MemoryMarshal.AsBytes(places.AsSpan()));
    }

    public static short[] ReadAll(string path)
    {
        using var file = new SoundFile(path);
        short[] samples = new short[file.Frames * file.Channels];
        file.Read(0, samples);
        return samples;
    }

    /// <summary>Fills interleaved samples from a frame on; what lies past the end is silent.</summary>
    public void Read(long frame, Span<short> samples)
    {
        while (samples.Length > 0)
        {
            int block = (int)(frame / SoundBlock.Frames);
            if (frame >= Frames)
            {
                samples.Clear();
                return;
            }

            if (block != _unpacked)
            {
                Unpack(block);
            }

            int within = (int)(frame % SoundBlock.Frames);
            int count = (int)Math.Min(Math.Min(SoundBlock.Frames - within, Frames - frame), samples.Length / Channels);
            _block.AsSpan(within * Channels, count * Channels).CopyTo(samples);
            samples = samples[(count * Channels)..];
            frame += count;
        }
    }

    public void Dispose() => _file.Dispose();

    private void Unpack(int block)
    {
        int got = RandomAccess.Read(_file, _packed.AsSpan(0, _places[block + 1] - _places[block]), _places[block]);
        var bits = new BitReader(_packed.AsSpan(0, got));
        int count = (int)Math.Min(SoundBlock.Frames, Frames - (long)block * SoundBlock.Frames);
        SoundBlock.Read(ref bits, _first.AsSpan(0, count));
        if (Channels == 1)
        {
            for (int i = 0; i < count; i++)
            {
                _block[i] = Limit(_first[i]);
            }
        }
        else
        {
            SoundBlock.Read(ref bits, _second.AsSpan(0, count));
            for (int i = 0; i < count; i++)
            {
                int right = _first[i] - (_second[i] >> 1);
                _block[i * 2] = Limit(right + _second[i]);
                _block[i * 2 + 1] = Limit(right);
            }
        }

        _unpacked = block;
    }

    private static short Limit(int value) => (short)Math.Clamp(value, short.MinValue, short.MaxValue);
}
