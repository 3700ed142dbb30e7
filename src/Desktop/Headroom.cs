using System.Runtime.InteropServices;
using Corvane.Desktop.Drawing;
using Corvane.Engine;

namespace Corvane.Desktop;

/// <summary>
/// Memory ahead of the pictures. Where there is no graphics card the driver needs more of it for each one the more there is to
/// see, and where a crowd comes into view at once, getting it page by page would take as long as painting. So some more than
/// the fullest picture has needed so far is always there, and another core gets it. The same goes for the pictures
/// of people who come in.
/// </summary>
internal static unsafe class Headroom
{
    /// <summary>The pieces are a little larger than those the driver asks for, or they would fill gaps that are none for it.</summary>
    private const int Ahead = 8 << 20, Piece = 66 << 10;

    /// <summary>Somebody's whole picture, with all its smaller sizes, and the one for a few steps away.</summary>
    private const int Whole = 11 << 19, Half = 11 << 17;

    /// <summary>In such steps: while the system gets more at once, nobody else may ask it for any.</summary>
    private const int Step = 64 << 10;

    private static readonly nint[] s_pieces = new nint[Ahead / Piece];

    /// <summary>The steps that have memory behind their addresses, and those that wait for it.</summary>
    private static readonly HashSet<nint> s_there = [];

    private static readonly List<nint> s_missing = [];

    /// <summary>To be called when the driver holds the most: before the picture is finished.</summary>
    public static void Keep()
    {
        if (!SystemLibrary.CanAdvise || Card.Pictures > 1)
        {
            return;
        }

        long begun = Effort.Begin();
        Try(Whole);
        Try(Half);
        for (int i = 0; i < s_pieces.Length; i++)
        {
            s_pieces[i] = (nint)NativeMemory.Alloc(Piece);
            Note(s_pieces[i], Piece);
        }

        for (int i = s_pieces.Length - 1; i >= 0; i--)
        {
            NativeMemory.Free((void*)s_pieces[i]);
        }

        if (s_missing.Count > 0)
        {
            Get([.. s_missing]);
            s_missing.Clear();
        }

        Effort.End(begun, "getting memory ahead");
    }

    /// <summary>After memory was given back.</summary>
    public static void Forget() => s_there.Clear();

    /// <summary>Finds where the next large piece will lie.</summary>
    private static void Try(int size)
    {
        nint piece = Leftovers.TakeAmongSmall(size);
        Note(piece, size);
        NativeMemory.Free((void*)piece);
    }

    private static void Note(nint piece, int size)
    {
        for (nint step = piece / Step; step <= (piece + size - 1) / Step; step++)
        {
            if (s_there.Add(step))
            {
                s_missing.Add(step);
            }
        }
    }

    /// <summary>Lets another core get it. Whoever already uses a part of it notices nothing.</summary>
    private static void Get(nint[] steps) => Task.Run(() =>
    {
        const int NowAndWritable = 23;
        foreach (nint step in steps)
        {
            SystemLibrary.Advise(step * Step, Step, NowAndWritable);
        }
    });
}
