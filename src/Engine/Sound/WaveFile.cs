/*
 * Stores 16-bit PCM samples as RIFF/WAVE files and reads them back, with the two sides of a stereo
 * frame next to each other. Reading takes two calls: ReadHead walks through the chunks until it
 * knows the format and the place of the samples, and ReadSamples uses that Head to fetch them in
 * one go. Nothing is kept between calls; each opens the file itself.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Sound;

/// <summary>Sound files with 16-bit samples.</summary>
public static class WaveFile
{
    private const int HeaderSize = 44;

    /// <summary>What a file's head says, and where its samples begin.</summary>
    public readonly record struct Head(int Rate, int Channels, long Frames, long Start);

    public static void Write(string path, int rate, int channels, ReadOnlySpan<short> samples)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        Span<byte> head = stackalloc byte[HeaderSize];
        int size = samples.Length * 2;
        "RIFF"u8.CopyTo(head);
        // RIFF counts what follows its own first 8 bytes: 1000 stereo frames are 4000 bytes of
        // samples, so 4036 stands here and 4000 in the data chunk.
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

    /// <exception cref="InvalidDataException">The file is no such sound file.</exception>
    public static Head ReadHead(string path)
    {
        using FileStream file = File.OpenRead(path);
        Span<byte> part = stackalloc byte[16];
        if (file.ReadAtLeast(part[..12], 12, false) < 12 || !part[..4].SequenceEqual("RIFF"u8) || !part[8..12].SequenceEqual("WAVE"u8))
        {
            throw new InvalidDataException($"{path} is no sound file.");
        }

        int rate = 0;
        int channels = 0;
        while (file.ReadAtLeast(part[..8], 8, false) == 8)
        {
            uint size = BinaryPrimitives.ReadUInt32LittleEndian(part[4..]);
            // Chunks begin at even places, so one of 5 bytes takes up 6. This is worked out before
            // the format is read, because that read moves the position.
            long next = file.Position + size + (size & 1);
            // A longer format chunk is fine: only its first 16 bytes are read, and the jump to the
            // next chunk passes over the rest.
            if (part[..4].SequenceEqual("fmt "u8) && size >= 16)
            {
                file.ReadExactly(part);
                channels = BinaryPrimitives.ReadInt16LittleEndian(part[2..]);
                rate = BinaryPrimitives.ReadInt32LittleEndian(part[4..]);
                if (BinaryPrimitives.ReadInt16LittleEndian(part) != 1 || BinaryPrimitives.ReadInt16LittleEndian(part[14..]) != 16 || channels is < 1 or > 2 || rate < 8000)
                {
                    throw new InvalidDataException($"{path} has no 16-bit samples in one or two channels.");
                }
            }
            else if (part[..4].SequenceEqual("data"u8) && channels > 0)
            {
                // The smaller size wins, so a file that was cut off gives the frames it still has.
                // The division drops a broken last frame: 4002 bytes in stereo are 1000 frames.
                return new Head(rate, channels, Math.Min(size, file.Length - file.Position) / (channels * 2), file.Position);
            }

            file.Position = next;
        }

        throw new InvalidDataException($"{path} has no samples.");
    }

    public static short[] ReadSamples(string path, Head head)
    {
        short[] samples = new short[head.Frames * head.Channels];
        using FileStream file = File.OpenRead(path);
        file.Position = head.Start;
        // Raises when the file has become shorter since its head was read.
        file.ReadExactly(MemoryMarshal.AsBytes(samples.AsSpan()));
        return samples;
    }
}
