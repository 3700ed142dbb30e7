using System.Diagnostics;
using System.Runtime;
using Corvane.Engine;

namespace Corvane.Desktop;

/// <summary>
/// The hundreds of megabytes that loading leaves behind. They are given back where nobody minds a tenth of a second: with the
/// first picture of a place, which takes long anyway, after many photographs, and while a menu hides the world. What gathers
/// while the player walks through the town is collected beside the game.
/// </summary>
internal sealed unsafe class Leftovers
{
    private const long Enough = 16L << 20, Few = 12L << 20;
    private const double RestSeconds = 2.0;

    /// <summary>
    /// What libraries have freed takes more than a picture's time to give back, and what each picture needs for a moment lies
    /// there too and comes back at once. So it happens while the player walks only when so much more has gathered.
    /// </summary>
    private const long MuchMore = 48L << 20;
    private const double LookSeconds = 15.0;

    /// <summary>A menu has opened and stands still after so many pictures.</summary>
    private const int Opening = 12;

    /// <summary>Linux keeps what libraries have freed until it is told to let go.</summary>
    private static readonly delegate* unmanaged<nint, int> s_trim = (delegate* unmanaged<nint, int>)SystemLibrary.Find("libc.so.6", "malloc_trim");

    private long _allocated, _clearedAt = Stopwatch.GetTimestamp(), _lookedAt = Stopwatch.GetTimestamp(), _held;
    private int _covered;

    private bool IsDue => Stopwatch.GetElapsedTime(_clearedAt).TotalSeconds > RestSeconds && GC.GetTotalAllocatedBytes() - _allocated > Enough;

    /// <summary>
    /// Keeps large meshes and pictures from leaving holes that nothing else fills, and what every picture needs for a moment
    /// from going back to the system each time: that comes in smaller pieces. Each core would also get a store of its own,
    /// where what one has freed helps no other. Before the window opens.
    /// </summary>
    public static void AvoidHoles()
    {
        const int SizeOfItsOwn = -3, Large = 72 << 10, KeptAtEnd = -1, Picture = 32 << 20, MostStores = -8, Stores = 2;
        var set = (delegate* unmanaged<int, int, int>)SystemLibrary.Find("libc.so.6", "mallopt");
        if (set != null)
        {
            _ = set(SizeOfItsOwn, Large);
            _ = set(KeptAtEnd, Picture);
            _ = set(MostStores, Stores);
        }
    }

    public void Clear()
    {
        Collect();
        Trim();
    }

    /// <summary>Gives back what the game itself no longer needs, unless that is hardly anything.</summary>
    public void Collect()
    {
        if (GC.GetTotalAllocatedBytes() - _allocated < Few)
        {
            return;
        }

        long begun = Effort.Begin();
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        Effort.End(begun, "collecting garbage");
        Note();
    }

    /// <summary>For every picture that shows nothing of the world.</summary>
    public void ClearBehindMenu()
    {
        if (++_covered > Opening && IsDue)
        {
            Clear();
        }
    }

    /// <summary>For every picture of the world: holds up nobody, and gives back less.</summary>
    public void ClearBesideGame()
    {
        _covered = 0;
        if (IsDue)
        {
            long begun = Effort.Begin();
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false, compacting: false);
            Effort.End(begun, "beginning to collect garbage");
            Note();
        }

        if (Stopwatch.GetElapsedTime(_lookedAt).TotalSeconds > LookSeconds)
        {
            _lookedAt = Stopwatch.GetTimestamp();
            if (Environment.WorkingSet > _held + MuchMore)
            {
                Trim();
            }
        }
    }

    private void Trim()
    {
        if (s_trim != null)
        {
            long begun = Effort.Begin();
            _ = s_trim(0);
            Effort.End(begun, "giving back memory");
        }

        _held = Environment.WorkingSet;
    }

    private void Note() => (_allocated, _clearedAt) = (GC.GetTotalAllocatedBytes(), Stopwatch.GetTimestamp());
}
