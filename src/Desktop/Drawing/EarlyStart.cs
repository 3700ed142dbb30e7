using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// A computer without a graphics card first sorts everything that is drawn into a picture and then paints it, with most of
/// its cores idle until then. Leaving the picture for a moment lets them begin. A graphics card has nothing to gain.
/// </summary>
internal sealed class EarlyStart : IDisposable
{
    /// <summary>So many new triangles are worth the interruption.</summary>
    private const int Enough = 6_000;

    /// <summary>The first pictures tell who paints: no card leaves so much work to the processor, in milliseconds of all cores.</summary>
    private const int Pictures = 10;
    private const double Painting = 30.0;

    private readonly Target _elsewhere = Target.OfColor(1, 1, false);
    private TimeSpan _before, _least = TimeSpan.MaxValue;
    private int _measured;
    private long _triangles;

    public void BeginPicture()
    {
        _triangles = Card.Triangles;
        if (_measured < Pictures)
        {
            _before = Environment.CpuUsage.TotalTime;
        }
    }

    /// <summary>Lets the painting begin if enough has been drawn since it last did.</summary>
    public void Consider(Target picture)
    {
        if (_measured < Pictures || _least.TotalMilliseconds < Painting || Card.Triangles - _triangles < Enough)
        {
            return;
        }

        // Without anything to do elsewhere it would not count as having left.
        _triangles = Card.Triangles;
        _elsewhere.Use();
        Rlgl.ClearScreenBuffers();
        picture.Use();
    }

    public unsafe void EndPicture()
    {
        if (_measured < Pictures)
        {
            // Waits until the picture is there.
            Raylib.MemFree(Rlgl.ReadScreenPixels(1, 1));
            TimeSpan work = Environment.CpuUsage.TotalTime - _before;
            _least = work < _least ? work : _least;
            _measured++;
        }
    }

    public void Dispose() => _elsewhere.Dispose();
}
