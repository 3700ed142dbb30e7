using System.Diagnostics;
using System.Runtime;

namespace Corvane.Desktop;

/// <summary>
/// The hundreds of megabytes that loading leaves behind. They are given back where nobody minds a tenth of a second: with the
/// first picture of a place, which takes long anyway, and while a menu hides the world.
/// </summary>
internal sealed class Leftovers
{
    private const long Enough = 48L << 20;
    private const double RestSeconds = 3.0;

    private long _allocated, _clearedAt = Stopwatch.GetTimestamp();

    public void Clear()
    {
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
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
