using System.Diagnostics;
using System.Runtime;

namespace Corvane.Desktop;

/// <summary>
/// The hundreds of megabytes that loading leaves behind. They are given back where nobody minds a tenth of a second: with the
/// first picture of a place, which takes long anyway, after many photographs, and while a menu hides the world.
/// </summary>
internal sealed unsafe class Leftovers
{
    /// <summary>Linux keeps what libraries have freed, such as pictures on their way to the graphics card, until it is told to let go.</summary>
    private static readonly delegate* unmanaged<nint, int> s_trim = (delegate* unmanaged<nint, int>)SystemLibrary.Find("libc.so.6", "malloc_trim");

    private const long Enough = 48L << 20;
    private const double RestSeconds = 3.0;

    private long _allocated, _clearedAt = Stopwatch.GetTimestamp();

    public void Clear()
    {
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        if (s_trim != null)
        {
            _ = s_trim(0);
        }

        (_allocated, _clearedAt) = (GC.GetTotalAllocatedBytes(), Stopwatch.GetTimestamp());
    }

    /// <summary>For every picture that shows nothing of the world.</summary>
    public void ClearBehindMenu()
    {
        if (Stopwatch.GetElapsedTime(_clearedAt).TotalSeconds > RestSeconds && GC.GetTotalAllocatedBytes() - _allocated > Enough)
        {
            Clear();
        }
    }
}
