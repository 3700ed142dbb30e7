/*
 * Fills a page in rows from left to right, and starts a new row below the tallest part of the last
 * one when a part no longer fits.
 */
namespace Corvane.ContentBuilder.Interface;

/// <summary>Finds places on a page, in lines from the top.</summary>
internal sealed class PagePacker(int width)
{
    private int _left, _top, _lineHeight;

    public int Height => _top + _lineHeight;

    public (int Left, int Top) Place(int partWidth, int partHeight)
    {
        if (_left + partWidth > width)
        {
            _top += _lineHeight;
            _left = _lineHeight = 0;
        }

        (int, int) place = (_left, _top);
        _left += partWidth;
        _lineHeight = Math.Max(_lineHeight, partHeight);
        return place;
    }
}
