using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Corvane.Engine;

namespace Corvane.Desktop;

/// <summary>
/// Memory ahead of the pictures. Where there is no graphics card the driver needs more of it for each one the more there is to
/// see, and where a crowd comes into view at once, getting it page by page would take as long as painting. So some more than
/// the fullest picture has needed so far is always there, and another core gets it.
/// </summary>
internal static unsafe class Headroom
{
    /// <summary>The pieces are a little larger than those the driver asks for, or they would fill gaps that are none for it.</summary>
    private const int Ahead = 8 << 20, Piece = 66 << 10;

    /// <summary>In such steps: while the system gets more at once, nobody else may ask it for any.</summary>
    private const int Step = 256 << 10;

    private static readonly delegate* unmanaged<nint, nint, int, int> s_advise = (delegate* unmanaged<nint, nint, int, int>)SystemLibrary.Find("libc.so.6", "madvise");

    private static readonly nint[] s_pieces = new nint[Ahead / Piece];

    /// <summary>Up to here there is memory behind the addresses; 0 where nobody knows.</summary>
    private static nint s_end;

    /// <summary>To be called when the driver holds the most: before the picture is finished.</summary>
    public static void Keep()
    {
        if (s_advise == null || Card.Pictures > 1)
        {
            return;
        }

        long begun = Effort.Begin();
        nint end = 0;
        for (int i = 0; i < s_pieces.Length; i++)
        {
            s_pieces[i] = (nint)NativeMemory.Alloc(Piece);
            end = nint.Max(end, s_pieces[i] + Piece);
        }

        for (int i = s_pieces.Length - 1; i >= 0; i--)
        {
            NativeMemory.Free((void*)s_pieces[i]);
        }

        if (end > s_end)
        {
            Get(nint.Max(s_end, end - 2 * Ahead), end);
            s_end = end;
        }

        Effort.End(begun, "getting memory ahead");
    }

    /// <summary>After memory was given back.</summary>
    public static void Forget() => s_end = 0;

    /// <summary>Lets another core get it. Whoever already uses a part of it notices nothing.</summary>
    private static void Get(nint from, nint end) => Task.Run(() =>
    {
        const int NowAndWritable = 23;
        for (nint at = from / Environment.SystemPageSize * Environment.SystemPageSize; at < end && s_advise(at, nint.Min(Step, end - at), NowAndWritable) == 0; at += Step)
        {
        }
    });
}
