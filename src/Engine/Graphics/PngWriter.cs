/*
 * Turns raw pixels into a PNG with 8 bits a channel, in three chunks: IHDR, IDAT and IEND. Write
 * packs the rows in memory first, because a chunk's length goes out before its data, and Chunk
 * closes each one with a checksum. PngRows reads these pictures back from fixed offsets, so the
 * chunk order, the single IDAT and the row filter can only change in both classes together.
 */
using System.Buffers.Binary;
using System.IO.Compression;

namespace Corvane.Engine.Graphics;

/// <summary>Writes pictures as PNG files, upper row first.</summary>
public static class PngWriter
{
    private static readonly uint[] Remainders = MakeRemainders();

    /// <param name="channels">Bytes a pixel: 1 grey, 3 red, green and blue, 4 with alpha.</param>
    public static void Write(Stream to, int width, int height, int channels, ReadOnlySpan<byte> pixels)
    {
        if (channels is not (1 or 3 or 4) || width <= 0 || height <= 0 || pixels.Length != width * height * channels)
        {
            throw new ArgumentException($"{pixels.Length} bytes are no picture of {width} × {height} pixels with {channels} channels.");
        }

        to.Write([0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A]);
        Span<byte> header = stackalloc byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, width);
        BinaryPrimitives.WriteInt32BigEndian(header[4..], height);
        header[8] = 8;
        header[9] = channels switch { 1 => 0, 3 => 2, _ => 6 };
        Chunk(to, "IHDR"u8, header);

        var packed = new MemoryStream();
        // The stream below stays open for reading the result, but the block must end before that,
        // as disposing writes the last packed bytes.
        using (var zip = new ZLibStream(packed, CompressionLevel.Fastest, true))
        {
            // Every row is stored as its difference to the one above, which packs far better.
            int stride = width * channels;
            var row = new byte[stride + 1];
            row[0] = 2;
            for (int y = 0; y < height; y++)
            {
                ReadOnlySpan<byte> own = pixels.Slice(y * stride, stride);
                for (int i = 0; i < stride; i++)
                {
                    // Wraps round at 256: 10 below 250 is stored as 16, and 250 + 16 gives 10
                    // again. The first row counts zeros as the row above.
                    row[i + 1] = (byte)(own[i] - (y > 0 ? pixels[(y - 1) * stride + i] : 0));
                }

                zip.Write(row);
            }
        }

        // The buffer is usually longer than what was written to it, so it is cut to the length.
        Chunk(to, "IDAT"u8, packed.GetBuffer().AsSpan(0, (int)packed.Length));
        Chunk(to, "IEND"u8, []);
    }

    private static void Chunk(Stream to, ReadOnlySpan<byte> name, ReadOnlySpan<byte> data)
    {
        Span<byte> number = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(number, data.Length);
        to.Write(number);
        to.Write(name);
        to.Write(data);
        // Covers name and data, but not the length.
        uint sum = Sum(Sum(0xFFFF_FFFF, name), data) ^ 0xFFFF_FFFF;
        BinaryPrimitives.WriteUInt32BigEndian(number, sum);
        to.Write(number);
    }

    private static uint Sum(uint sum, ReadOnlySpan<byte> data)
    {
        foreach (byte part in data)
        {
            sum = Remainders[(sum ^ part) & 255] ^ (sum >> 8);
        }

        return sum;
    }

    private static uint[] MakeRemainders()
    {
        var table = new uint[256];
        for (uint i = 0; i < 256; i++)
        {
            uint value = i;
            for (int bit = 0; bit < 8; bit++)
            {
                // Entry 128 shifts down to 1 in seven steps, and the eighth makes it 0xEDB8_8320.
                value = (value & 1) != 0 ? 0xEDB8_8320 ^ (value >> 1) : value >> 1;
            }

            table[i] = value;
        }

        return table;
    }
}
