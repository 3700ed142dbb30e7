using System.Buffers.Binary;
using System.IO.Compression;

namespace Corvane.Engine.Graphics;

/// <summary>Reads the rows of a picture that <see cref="PngWriter"/> wrote, one after the other, so that a large one never lies in memory as a whole.</summary>
public sealed class PngRows : IDisposable
{
    private const int Header = 41;

    private readonly ZLibStream _unpacked;
    private readonly byte[] _row, _change;

    public PngRows(Stream from)
    {
        Span<byte> header = stackalloc byte[Header];
        from.ReadExactly(header);
        (Width, Height) = (BinaryPrimitives.ReadInt32BigEndian(header[16..]), BinaryPrimitives.ReadInt32BigEndian(header[20..]));
        Channels = header[25] switch { 0 => 1, 2 => 3, 6 => 4, _ => 0 };
        if (!header[37..].SequenceEqual("IDAT"u8) || Channels == 0 || Width is <= 0 or > 1 << 16 || Height <= 0)
        {
            throw new InvalidDataException("This is no picture of the game's own.");
        }

        _unpacked = new ZLibStream(from, CompressionMode.Decompress);
        _row = new byte[Width * Channels];
        _change = new byte[_row.Length + 1];
    }

    public int Width { get; }

    public int Height { get; }

    /// <summary>Bytes a pixel.</summary>
    public int Channels { get; }

    /// <summary>The next row, until it is called again.</summary>
    public ReadOnlySpan<byte> Next()
    {
        _unpacked.ReadExactly(_change);
        for (int i = 0; i < _row.Length; i++)
        {
            _row[i] += _change[i + 1];
        }

        return _row;
    }

    public void Dispose() => _unpacked.Dispose();
}
