/*
 * Keeps sound on disk as a head, a table of file positions and packed blocks, and reads it back
 * from any frame. Write lets SoundPacker make the blocks and fills in head and table last. The
 * constructor checks both and sizes the buffers. After that, Read finds the block in which a frame
 * lies, has Unpack decode it unless it is the one already held, and copies from it.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Corvane.Engine.Sound;

/// <summary>
/// The game's own sound files: 16-bit samples in packed blocks, an eighth of the size and open at any place. One reader
/// belongs to one thread at a time.
/// </summary>
public sealed class SoundFile : IDisposable
{
    public const string Ending = ".sound";

    private const int HeadSize = 20;
    private const uint Signature = 0x3353_5643; // "CVS3"
    private const int MostChannels = 2;

    private readonly SafeFileHandle _file;
    /// <summary>
    /// Where each block starts, and last the end of the file. Three blocks make four entries, so
    /// the first block starts at 20 + 4 * 4 = 36.
    /// </summary>
    private readonly int[] _places;
    private readonly SoundBlock _reader = new();
    private readonly short[] _block;
    private readonly byte[] _packed;
    /// <summary>
    /// The block whose samples lie in _block; -1 matches none, so the first read unpacks.
    /// </summary>
    private int _unpacked = -1;

    /// <exception cref="InvalidDataException">It is no such file, or not whole.</exception>
    public SoundFile(string path)
    {
        Path = path;
        _file = File.OpenHandle(path);
        try
        {
            Span<byte> head = stackalloc byte[HeadSize];
            // Whatever a file shorter than the head doesn't fill stays 0.
            head.Clear();
            RandomAccess.Read(_file, head, 0);
            Rate = BinaryPrimitives.ReadInt32LittleEndian(head[4..]);
            Channels = BinaryPrimitives.ReadInt32LittleEndian(head[8..]);
            Frames = BinaryPrimitives.ReadInt64LittleEndian(head[12..]);
            long length = RandomAccess.GetLength(_file);
            // The last test must come before the table is allocated. The table alone takes four
            // bytes for each block, so a whole file has more bytes than blocks, and a wrong frame
            // count can't ask for a table out of proportion to the file.
            if (BinaryPrimitives.ReadUInt32LittleEndian(head) != Signature || Rate < 8000 || Channels is < 1 or > MostChannels || Frames < 0 || Frames / SoundBlock.Frames > length)
            {
                throw new InvalidDataException($"{path} is no sound file.");
            }

            _places = new int[(Frames + SoundBlock.Frames - 1) / SoundBlock.Frames + 1];
            RandomAccess.Read(_file, MemoryMarshal.AsBytes(_places.AsSpan()), HeadSize);
            // A file that was cut short fails here. Without frames the table has just this one
            // entry, 20 + 4 = 24.
            if (_places[^1] != length)
            {
                throw new InvalidDataException($"{path} is not whole.");
            }

            int largest = 0;
            for (int block = 0; block < _places.Length - 1; block++)
            {
                int size = _places[block + 1] - _places[block];
                _ = size >= 0 && size <= SoundBlock.Frames * Channels * 8 ? size : throw new InvalidDataException($"{path} is damaged.");
                // Unpack fetches a block and the one behind it in one read, so the buffer must
                // hold the largest such pair.
                largest = Math.Max(largest, EndOf(block) - _places[block]);
            }

            _packed = new byte[largest];
        }
        catch
        {
            // When the constructor throws, no caller gets an object to dispose, so the handle is
            // closed here.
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
        // Leaves room for head and table, since the positions are known only once the blocks are
        // packed. If packing breaks off, the signature is still missing and the constructor
        // refuses the file.
        file.Position = places[0] = HeadSize + places.Length * sizeof(int);
        int block = 0;
        foreach (byte[] packed in new SoundPacker(samples, channels).Blocks())
        {
            file.Write(packed);
            places[++block] = (int)file.Position;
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
            // Goes to the end of the block, of the sound or of the span, whichever comes first.
            // The span must hold whole frames.
            int count = (int)Math.Min(Math.Min(SoundBlock.Frames - within, Frames - frame), samples.Length / Channels);
            _block.AsSpan(within * Channels, count * Channels).CopyTo(samples);
            samples = samples[(count * Channels)..];
            frame += count;
        }
    }

    public void Dispose() => _file.Dispose();

    /// <summary>Where the block behind it ends, which it needs too.</summary>
    private int EndOf(int block) => _places[Math.Min(block + 2, _places.Length - 1)];

    /// <summary>
    /// The packer gives only the last block a closing moment of its own; the others need the first
    /// moment of the next block, so the reader gets the bytes of both.
    /// </summary>
    private void Unpack(int block)
    {
        int size = _places[block + 1] - _places[block];
        ReadOnlySpan<byte> got = _packed.AsSpan(0, RandomAccess.Read(_file, _packed.AsSpan(0, EndOf(block) - _places[block]), _places[block]));
        int count = (int)Math.Min(SoundBlock.Frames, Frames - (long)block * SoundBlock.Frames);
        // The read may bring fewer bytes than asked for; this keeps both slices within what came.
        size = Math.Min(size, got.Length);
        _reader.Read(got[..size], got[size..], Channels, _block.AsSpan(0, count * Channels));
        _unpacked = block;
    }
}
