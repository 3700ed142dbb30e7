/*
 * Decodes choices by narrowing an interval: _range is its width and _place is where the data lies
 * within it. Next and Plain split the interval, keep the side that holds _place, and let Spread
 * widen it with further bytes. Calls must follow the order of the writer's, with the same starting
 * odds, because both sides learn alike.
 */
namespace Corvane.Engine.Sound;

/// <summary>Reads what a <see cref="ChoiceWriter"/> wrote. Past the end it reads zeros.</summary>
internal ref struct ChoiceReader : IChoices
{
    /// <summary>How finely it is told how likely something is, and how quickly that is learned.</summary>
    public const int Precision = 12, Learning = 5;

    private ReadOnlySpan<byte> _bytes;
    private uint _range = uint.MaxValue, _place;

    public ChoiceReader(ReadOnlySpan<byte> bytes)
    {
        _bytes = bytes;
        for (int i = 0; i < 4; i++)
        {
            Take();
        }
    }

    /// <summary>
    /// Moves the odds of a no by 1/32 of the way to what happened: from 2048, a yes gives 1984 and
    /// a no 2112.
    /// </summary>
    public static void Learn(ref ushort no, bool choice) => no = (ushort)(choice ? no - (no >> Learning) : no + ((1 << Precision) - no >> Learning));

    public bool Next(ref ushort no, bool choice)
    {
        uint bound = (_range >> Precision) * no;
        bool isYes = _place >= bound;
        if (isYes)
        {
            _place -= bound;
            _range -= bound;
        }
        else
        {
            _range = bound;
        }

        Learn(ref no, isYes);
        Spread();
        return isYes;
    }

    public uint Plain(uint choices, int count)
    {
        uint read = 0;
        for (int i = 0; i < count; i++)
        {
            _range >>= 1;
            bool isYes = _place >= _range;
            _place -= isYes ? _range : 0;
            read = read << 1 | (isYes ? 1u : 0u);
            Spread();
        }

        return read;
    }

    private void Spread()
    {
        // At least 24 bits of range are kept, so the shift by Precision in Next leaves something
        // to split.
        while (_range < 1u << 24)
        {
            _range <<= 8;
            Take();
        }
    }

    private void Take()
    {
        _place = _place << 8 | (_bytes.Length > 0 ? _bytes[0] : 0u);
        _bytes = _bytes.Length > 0 ? _bytes[1..] : _bytes;
    }
}
