using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Sound;

/// <summary>Sound files that any player opens.</summary>
internal static class WaveFile
{
    private const int HeaderSize = 44;

    public static void Write(string path, int rate, int channels, ReadOnlySpan<short> samples)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        Span<byte> head = stackalloc byte[HeaderSize];
        int size = samples.Length * 2;
        "RIFF"u8.CopyTo(head);
        BinaryPrimitives.WriteInt32LittleEndian(head[4..], size + HeaderSize - 8);
        "WAVEfmt "u8.CopyTo(head[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], 16);
        BinaryPrimitives.WriteInt16LittleEndian(head[20..], 1);
        BinaryPrimitives.WriteInt16LittleEndian(head[22..], (short)channels);
        BinaryPrimitives.WriteInt32LittleEndian(head[24..], rate);
        BinaryPrimitives.WriteInt32LittleEndian(head[28..], rate * channels * 2);
        BinaryPrimitives.WriteInt16LittleEndian(head[32..], (short)(channels * 2));
        BinaryPrimitives.WriteInt16LittleEndian(head[34..], 16);
        "data"u8.CopyTo(head[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[40..], size);
        using FileStream file = File.Create(path);
        file.Write(head);
        file.Write(MemoryMarshal.AsBytes(samples));
    }
}
