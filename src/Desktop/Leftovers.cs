using System.Diagnostics;
using System.Runtime;
using Corvane.Desktop.Drawing;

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
    /// What libraries have freed takes a third of a picture's time to give back, so that it happens seldom while the player
    /// walks. Without a graphics card everything that is drawn gathers there too, up to 50 MB in that time.
    /// </summary>
    private const double TrimSeconds = 20.0, TrimSecondsWithoutCard = 8.0;

    /// <summary>A menu has opened and stands still after so many pictures.</summary>
    private const int Opening = 12;

    /// <summary>Linux keeps what libraries have freed until it is told to let go.</summary>
    private static readonly delegate* unmanaged<nint, int> s_trim = (delegate* unmanaged<nint, int>)SystemLibrary.Find("libc.so.6", "malloc_trim");

    private long _allocated, _clearedAt = Stopwatch.GetTimestamp(), _trimmedAt = Stopwatch.GetTimestamp();
    private int _covered;

    private bool IsDue => Stopwatch.GetElapsedTime(_clearedAt).TotalSeconds > RestSeconds && GC.GetTotalAllocatedBytes() - _allocated > Enough;

    /// <summary>
    /// Keeps large pictures on their way to the graphics card from leaving holes that nothing else fills, and what every
    /// picture needs for a moment from going back to the system each time. Each core would also get a store of its own, where
    /// what one has freed helps no other. Before the window opens.
    /// </summary>
    public static void AvoidHoles()
    {
        const int SizeOfItsOwn = -3, Large = 1 << 20, KeptAtEnd = -1, Picture = 32 << 20, MostStores = -8, Stores = 2;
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

        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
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
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false, compacting: false);
            Note();
            if (Stopwatch.GetElapsedTime(_trimmedAt).TotalSeconds > (Card.Pictures == 1 ? TrimSecondsWithoutCard : TrimSeconds))
            {
                Trim();
            }
        }
    }

    private void Trim()
    {
        _trimmedAt = Stopwatch.GetTimestamp();
        if (s_trim != null)
        {
            _ = s_trim(0);
        }
    }

    private void Note() => (_allocated, _clearedAt) = (GC.GetTotalAllocatedBytes(), Stopwatch.GetTimestamp());
}
