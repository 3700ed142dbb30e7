namespace Corvane.Desktop.Drawing;

/// <summary>
/// A computer without a graphics card first sorts everything that is drawn into a picture and then paints it, with most of
/// its cores idle until then. Asking for what is drawn so far lets them begin. A graphics card has nothing to gain.
/// </summary>
internal sealed class EarlyStart
{
    /// <summary>
    /// So many new triangles are worth the first interruption, and each time so many times more the next one. What lies in
    /// front is drawn first and takes the longest to paint; and the driver keeps the memory of each part until much later.
    /// </summary>
    private const int Enough = 3_000, Growth = 3;

    /// <summary>The first pictures tell who paints: no card leaves so much work to the processor, in milliseconds of all cores.</summary>
    private const int Pictures = 10;
    private const double Painting = 30.0;

    private TimeSpan _before, _least = TimeSpan.MaxValue;
    private int _measured, _enough;
    private long _triangles;

    public void BeginPicture()
    {
        (_triangles, _enough) = (Card.Triangles, Enough);
        if (_measured < Pictures)
        {
            _before = Environment.CpuUsage.TotalTime;
        }
    }

    /// <summary>Lets the painting begin if enough has been drawn since it last did.</summary>
    public void Consider()
    {
        if (_measured < Pictures || _least.TotalMilliseconds < Painting || Card.Triangles - _triangles < _enough)
        {
            return;
        }

        (_triangles, _enough) = (Card.Triangles, _enough * Growth);
        Card.Begin();
    }

    public void EndPicture()
    {
        if (_measured < Pictures)
        {
            // Waits until the picture is there.
            Card.Finish();
            TimeSpan work = Environment.CpuUsage.TotalTime - _before;
            _least = work < _least ? work : _least;
            _measured++;
        }
    }
}
