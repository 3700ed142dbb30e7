/*
 * Writes 16-bit PCM samples as a WAV file whose length needn't be known beforehand. The
 * constructor reserves room for the header, Add appends interleaved samples, and Dispose goes back
 * to fill in the sizes. Until Dispose has run, the header is all zeros and players can't read the
 * file.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Sound;

/// <summary>A sound file that any player opens, written piece by piece.</summary>
public sealed class WaveFile : IDisposable
{
    public const int HeaderSize = 44;

    private readonly FileStream _file;
    private readonly int _rate, _channels;

    public WaveFile(string path, int rate, int channels)
    {
        (_rate, _channels) = (rate, channels);
        // The full path comes first, because a bare file name has an empty folder part, which
        // CreateDirectory refuses.
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        _file = File.Create(path);
        _file.Write(new byte[HeaderSize]);
    }

    public static void Write(string path, int rate, int channels, ReadOnlySpan<short> samples)
    {
        using var file = new WaveFile(path, rate, channels);
        file.Add(samples);
    }

    public void Add(ReadOnlySpan<short> samples) => _file.Write(MemoryMarshal.AsBytes(samples));

    /// <summary>Only now the head can tell how long it is.</summary>
    public void Dispose()
    {
        Span<byte> head = stackalloc byte[HeaderSize];
        // The cap keeps the sum below within 32 bits.
        uint size = (uint)Math.Min(uint.MaxValue - HeaderSize, _file.Length - HeaderSize);
        "RIFF"u8.CopyTo(head);
        // Counts everything after these first 8 bytes: 192000 bytes of sound give 192036.
        BinaryPrimitives.WriteUInt32LittleEndian(head[4..], size + HeaderSize - 8);
        "WAVEfmt "u8.CopyTo(head[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], 16);
        BinaryPrimitives.WriteInt16LittleEndian(head[20..], 1);
        BinaryPrimitives.WriteInt16LittleEndian(head[22..], (short)_channels);
        BinaryPrimitives.WriteInt32LittleEndian(head[24..], _rate);
        // Bytes a second: 48000 frames in stereo make 192000.
        BinaryPrimitives.WriteInt32LittleEndian(head[28..], _rate * _channels * 2);
        BinaryPrimitives.WriteInt16LittleEndian(head[32..], (short)(_channels * 2));
        BinaryPrimitives.WriteInt16LittleEndian(head[34..], 16);
        "data"u8.CopyTo(head[36..]);
        BinaryPrimitives.WriteUInt32LittleEndian(head[40..], size);
        _file.Position = 0;
        _file.Write(head);
        _file.Dispose();
    }
}
