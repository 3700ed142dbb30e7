using System.Runtime.InteropServices;

namespace Corvane.Desktop.Drawing;

/// <summary>Which parts of a long row of bytes are free. What is given back joins its free neighbours.</summary>
internal sealed class FreeRoom
{
    /// <summary>From the front to the back; no two touch.</summary>
    private readonly List<(int Start, int Length)> _gaps;
    private readonly int _start, _length;

    public FreeRoom(int start, int length)
    {
        (_start, _length) = (start, length);
        _gaps = [(start, length)];
    }

    /// <summary>Whether nobody has taken anything, or all of it is back.</summary>
    public bool IsWhole => _gaps is [var gap] && gap == (_start, _length);

    /// <summary>What nobody has taken, from the front to the back.</summary>
    public ReadOnlySpan<(int Start, int Length)> Gaps => CollectionsMarshal.AsSpan(_gaps);

    /// <summary>How many bytes nobody has taken.</summary>
    public int Left => _gaps.Sum(static gap => gap.Length);

    /// <summary>How long the smallest gap is that is large enough; nothing where there is none.</summary>
    public int? Fit(int length) => Find(length) is >= 0 and var best ? _gaps[best].Length : null;

    /// <summary>Takes from the smallest gap that is large enough, so that the large ones stay.</summary>
    /// <returns>Where it begins; −1 where there is no such gap.</returns>
    public int Take(int length)
    {
        int best = Find(length);
        if (best < 0)
        {
            return -1;
        }

        (int start, int all) = _gaps[best];
        if (all == length)
        {
            _gaps.RemoveAt(best);
        }
        else
        {
            _gaps[best] = (start + length, all - length);
        }

        return start;
    }

    /// <summary>Gives back exactly what was taken.</summary>
    public void Give(int start, int length)
    {
        int next = _gaps.BinarySearch((start, 0));
        next = next < 0 ? ~next : next;
        bool touchesNext = next < _gaps.Count && _gaps[next].Start == start + length;
        if (next > 0 && _gaps[next - 1] is var before && before.Start + before.Length == start)
        {
            CollectionsMarshal.AsSpan(_gaps)[next - 1].Length += length + (touchesNext ? _gaps[next].Length : 0);
            if (touchesNext)
            {
                _gaps.RemoveAt(next);
            }
        }
        else if (touchesNext)
        {
            _gaps[next] = (start, length + _gaps[next].Length);
        }
        else
        {
            _gaps.Insert(next, (start, length));
        }
    }

    private int Find(int length)
    {
        int best = -1;
        for (int i = 0; i < _gaps.Count; i++)
        {
            if (_gaps[i].Length >= length && (best < 0 || _gaps[i].Length < _gaps[best].Length))
            {
                best = i;
            }
        }

        return best;
    }
}
