/*
 * Unpacks numbers lowest bit first from a 64-bit store that Read and ReadOnes both top up through
 * Fill before they take anything. Fill leaves at least 32 bits, so a width of up to 32 is served
 * in one go.
 */
using System.Buffers.Binary;
using System.Numerics;

namespace Corvane.Engine.Sound;

/// <summary>Reads what a <see cref="BitWriter"/> wrote. Past the end it reads zeros.</summary>
internal ref struct BitReader(ReadOnlySpan<byte> bytes)
{
    private ReadOnlySpan<byte> _bytes = bytes;
    private ulong _waiting;
    private int _count;

    public uint Read(int width)
    {
        Fill();
        uint value = (uint)(_waiting & ((1UL << width) - 1));
        _waiting >>= width;
        _count -= width;
        return value;
    }

    /// <summary>Counts the ones before the next zero, up to a limit, and passes them.</summary>
    public int ReadOnes(int limit)
    {
        Fill();
        int ones = Math.Min(limit, BitOperations.TrailingZeroCount(~_waiting));
        // The closing zero is passed too, unless the limit ended the count. With 0111 waiting, a
        // limit of 5 gives 3 and passes 4 bits; a limit of 3 gives 3 and passes 3.
        int passed = ones < limit ? ones + 1 : ones;
        _waiting >>= passed;
        _count -= passed;
        return ones;
    }

    private void Fill()
    {
        if (_count > 32)
        {
            return;
        }

        if (_bytes.Length >= 4)
        {
            _waiting |= (ulong)BinaryPrimitives.ReadUInt32LittleEndian(_bytes) << _count;
            _bytes = _bytes[4..];
            _count += 32;
            return;
        }

        while (_count <= 56)
        {
            _waiting |= (_bytes.Length > 0 ? (ulong)_bytes[0] : 0UL) << _count;
            _bytes = _bytes.Length > 0 ? _bytes[1..] : _bytes;
            _count += 8;
        }
    }
}
