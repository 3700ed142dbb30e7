/*
 * Encodes choices as a number inside an ever narrower interval, with _low as its lower end and
 * _range as its width. Next and Plain narrow it as the reader does, and Spread sends finished top
 * bytes through Shift. ToArray pushes out the rest, so it comes once, after the last choice.
 */
namespace Corvane.Engine.Sound;

/// <summary>Writes choices in less than a bit each: the likelier one is, the less it takes.</summary>
internal struct ChoiceWriter() : IChoices
{
    private readonly List<byte> _bytes = [];
    private ulong _low;
    private uint _range = uint.MaxValue;
    private byte _held;
    private int _waiting = 1;

    public bool Next(ref ushort no, bool choice)
    {
        uint bound = (_range >> ChoiceReader.Precision) * no;
        if (choice)
        {
            _low += bound;
            _range -= bound;
        }
        else
        {
            _range = bound;
        }

        ChoiceReader.Learn(ref no, choice);
        Spread();
        return choice;
    }

    public uint Plain(uint choices, int count)
    {
        for (int i = count - 1; i >= 0; i--)
        {
            _range >>= 1;
            _low += (choices >> i & 1) != 0 ? _range : 0;
            Spread();
        }

        return choices;
    }

    public byte[] ToArray()
    {
        for (int i = 0; i < 5; i++)
        {
            Shift();
        }

        // Past the end zeros are read.
        int end = _bytes.Count;
        while (end > 1 && _bytes[end - 1] == 0)
        {
            end--;
        }

        // The first byte is only the empty _held from the start, which the reader doesn't expect.
        return [.. _bytes[1..end]];
    }

    private void Spread()
    {
        while (_range < 1u << 24)
        {
            _range <<= 8;
            Shift();
        }
    }

    private void Shift()
    {
        // A later carry could still run through bytes of 0xFF, so these are only counted. With
        // 0x12 held and _waiting at 3, a carry writes 0x13, 0x00, 0x00.
        if (_low is < 0xFF000000 or > uint.MaxValue)
        {
            for (byte carry = (byte)(_low >> 32); _waiting > 0; _waiting--, _held = 0xFF)
            {
                _bytes.Add((byte)(_held + carry));
            }

            _held = (byte)(_low >> 24);
        }

        _waiting++;
        _low = (uint)_low << 8;
    }
}
