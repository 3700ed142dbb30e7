using System.Diagnostics;
using System.Runtime;
using System.Runtime.InteropServices;
using System.Text;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Raylib_cs;

namespace Corvane.Desktop;

/// <summary>
/// The hundreds of megabytes that loading leaves behind. They are given back where nobody minds a tenth of a second: with the
/// first picture of a place, which takes long anyway. What gathers while the player walks through the town or reads in a menu
/// is collected beside the game.
/// </summary>
internal sealed unsafe class Leftovers
{
    private const long Enough = 48L << 20, Few = 12L << 20;

    /// <summary>Even to begin holds up a picture for 20 ms. In a fight one sees that, so it waits for its end, unless that takes very long.</summary>
    private const long EnoughInFight = 256L << 20;

    /// <summary>What is new is sorted in small portions: all of it at once would cost a picture.</summary>
    private const long Portion = 8L << 20;

    private const double RestSeconds = 2.0;

    /// <summary>What the driver needs for a moment to draw a busy street without a graphics card, and the pieces it asks for.</summary>
    private const int Picture = 54 << 20, Piece = 64 << 10;

    /// <summary>The C library's name for the size from which a piece gets memory of its own from the system, and that size.</summary>
    private const int SizeOfItsOwn = -3, Large = 72 << 10;

    /// <summary>Linux keeps what libraries have freed until it is told to let go.</summary>
    private static readonly delegate* unmanaged<nint, int> s_trim = (delegate* unmanaged<nint, int>)SystemLibrary.Find("libc.so.6", "malloc_trim");

    private static readonly delegate* unmanaged<int, int, int> s_set = (delegate* unmanaged<int, int, int>)SystemLibrary.Find("libc.so.6", "mallopt");

    private static bool s_isStarting = true;

    private long _young, _allocated, _clearedAt = Stopwatch.GetTimestamp();

    /// <summary>Whether nobody minds some milliseconds more: behind a loading screen, and until the first place shows.</summary>
    public static bool IsCovered { private get => s_isStarting || field; set; }

    private bool IsDue(long enough) => Stopwatch.GetElapsedTime(_clearedAt).TotalSeconds > RestSeconds && GC.GetTotalAllocatedBytes() - _allocated > enough;

    /// <summary>
    /// Keeps large meshes and pictures from leaving holes that nothing else fills, and what every picture needs for a moment
    /// from going back to the system each time: that comes in smaller pieces. Each core would also get a store of its own,
    /// where what one has freed helps no other. Before the window opens.
    /// </summary>
    public static void AvoidHoles()
    {
        const int KeptAtEnd = -1, MostStores = -8, Stores = 2;
        if (s_set != null)
        {
            _ = s_set(SizeOfItsOwn, Large);
            _ = s_set(KeptAtEnd, 2 * Picture);
            _ = s_set(MostStores, Stores);
        }
    }

    /// <summary>A large piece from where the small ones lie: what is freed there stays ready for the next.</summary>
    public static nint TakeAmongSmall(int size)
    {
        if (s_set != null)
        {
            _ = s_set(SizeOfItsOwn, 2 * size);
        }

        var piece = (nint)NativeMemory.Alloc((nuint)size);
        if (s_set != null)
        {
            _ = s_set(SizeOfItsOwn, Large);
        }

        return piece;
    }

    /// <summary>
    /// Hands a shader over to the driver. That keeps each of them on some fifty sheets, and writes on half of them at most. Where
    /// memory was given back just before, the rest stays with the system.
    /// </summary>
    /// <returns>The shader's number; 0 or the drawing library's own where it doesn't compile.</returns>
    public static uint LoadShader(string vertex, string fragment)
    {
        if (IsCovered && s_trim != null)
        {
            _ = s_trim(0);
        }

        fixed (byte* first = Encoding.UTF8.GetBytes(vertex + "\0"))
        fixed (byte* second = Encoding.UTF8.GetBytes(fragment + "\0"))
        {
            return Rlgl.LoadShaderCode((sbyte*)first, (sbyte*)second);
        }
    }

    public void Clear()
    {
        Collect();
        Trim();
    }

    /// <summary>For the last picture that a loading screen hides: only now nobody holds what the place before had.</summary>
    public void ClearBeforeItShows()
    {
        CollectAll();
        Trim();
    }

    /// <summary>Gives back what the game itself no longer needs, unless that is hardly anything.</summary>
    public void Collect()
    {
        if (GC.GetTotalAllocatedBytes() - _allocated >= Few)
        {
            CollectAll();
        }
    }

    private void CollectAll()
    {
        long begun = Effort.Begin();
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        Effort.End(begun, "collecting garbage");
        Note();
    }

    /// <summary>For every other picture, of the world or of a menu: holds up nobody, and gives back less.</summary>
    public void ClearBesideGame(bool isFighting)
    {
        if (GC.GetTotalAllocatedBytes() - _young > Portion)
        {
            // With what outlived the portion before: left to gather, that would hold up the picture in which everything is collected.
            long begun = Effort.Begin();
            GC.Collect(1);
            Effort.End(begun, "collecting what is new");
            _young = GC.GetTotalAllocatedBytes();
        }
        else if (IsDue(isFighting ? EnoughInFight : Enough))
        {
            long begun = Effort.Begin();
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false, compacting: false);
            Effort.End(begun, "beginning to collect garbage");
            Note();
        }
    }

    /// <summary>
    /// Gives back what libraries have freed, and gets anew what the next pictures will ask for: page by page, while somebody
    /// walks, that would take half a picture's time again and again.
    /// </summary>
    private static void Trim()
    {
        s_isStarting = false;
        if (s_trim == null)
        {
            return;
        }

        long begun = Effort.Begin();
        _ = s_trim(0);
        Effort.End(begun, "giving back memory");
        if (Card.Pictures > 1)
        {
            return;
        }

        begun = Effort.Begin();
        nint[] pieces = new nint[Picture / Piece];
        for (int i = 0; i < pieces.Length; i++)
        {
            pieces[i] = (nint)NativeMemory.Alloc(Piece);
        }

        Parallel.ForEach(pieces, static piece => new Span<byte>((void*)piece, Piece).Clear());
        Array.ForEach(pieces, static piece => NativeMemory.Free((void*)piece));
        Headroom.Forget();
        Effort.End(begun, "getting memory for pictures");
    }

    private void Note() => (_allocated, _clearedAt) = (GC.GetTotalAllocatedBytes(), Stopwatch.GetTimestamp());
}
