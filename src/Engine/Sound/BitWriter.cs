/*
 * Packs numbers lowest bit first and moves whole bytes to the list at once, so fewer than 8 bits
 * wait between calls.
 */
namespace Corvane.Engine.Sound;

/// <summary>Writes numbers of any width one behind the other.</summary>
internal sealed class BitWriter
{
    private readonly List<byte> _bytes = [];
    private ulong _waiting;
    private int _count;

    public void Write(uint value, int width)
    {
        // The value must fit its width, or its upper bits mix into the next number.
        _waiting |= (ulong)value << _count;
        _count += width;
        while (_count >= 8)
        {
            _bytes.Add((byte)_waiting);
            _waiting >>= 8;
            _count -= 8;
        }
    }

    public byte[] ToArray()
    {
        if (_count > 0)
        {
            Write(0, 8 - _count);
        }

        return [.. _bytes];
    }
}
