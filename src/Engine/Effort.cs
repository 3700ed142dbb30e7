using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Corvane.Engine;

/// <summary>
/// What the thread that plays and draws spends its time with, for whoever looks for the cause of a long picture. While nobody
/// does, it costs a look at a switch.
/// </summary>
public static partial class Effort
{
    /// <summary>Shorter pieces of work hold up no picture.</summary>
    private const double LeastMilliseconds = 0.5;

    private static readonly Stopwatch s_clock = Stopwatch.StartNew();

    [ThreadStatic]
    private static List<Piece>? s_pieces;

    [ThreadStatic]
    private static double s_told;

    /// <summary>Milliseconds of work of this thread so far, whatever else the computer does; of the clock where the system doesn't tell.</summary>
    public static double Now
    {
        get
        {
            const int ThisThread = 3;
            return OperatingSystem.IsLinux() && ReadClock(ThisThread, out Moment moment) == 0
                ? moment.Seconds * 1e3 + moment.Nanoseconds / 1e6
                : s_clock.Elapsed.TotalMilliseconds;
        }
    }

    /// <summary>Pages of memory that this thread has got from the system so far; each holds up a picture a little. 0 where the system doesn't tell.</summary>
    public static long NewPages
    {
        get
        {
            const int ThisThread = 1, Got = 8, Values = 18;
            Span<long> usage = stackalloc long[Values];
            return OperatingSystem.IsLinux() && ReadUsage(ThisThread, ref usage[0]) == 0 ? usage[Got] : 0L;
        }
    }

    /// <summary>Notes from now on what this thread does.</summary>
    public static void Watch() => s_pieces ??= [];

    /// <summary>Begins a piece of work; to be given to <see cref="End"/>.</summary>
    public static long Begin() => s_pieces == null ? 0L : Stopwatch.GetTimestamp();

    /// <summary>Ends a piece of work. What was told of within it no longer belongs to it.</summary>
    /// <param name="begun">What <see cref="Begin"/> gave.</param>
    /// <param name="what">The kind of work.</param>
    /// <param name="whose">For which thing, shader or component.</param>
    public static void End(long begun, string what, string whose = "")
    {
        if (begun == 0L || s_pieces == null || Stopwatch.GetElapsedTime(begun).TotalMilliseconds is var elapsed && elapsed < LeastMilliseconds)
        {
            return;
        }

        // The clock goes on while other programs have the processor, this thread's own doesn't.
        double now = Now;
        s_pieces.Add(new Piece(what, whose, Math.Min(elapsed, now - s_told)));
        s_told = now;
    }

    /// <summary>Everything noted since the last time, the longest first.</summary>
    public static IReadOnlyList<Piece> Take()
    {
        s_told = Now;
        if (s_pieces is not { Count: > 0 } pieces)
        {
            return [];
        }

        List<Piece> taken = [.. pieces.GroupBy(static piece => (piece.What, piece.Whose)).Select(static same => new Piece(same.Key.What, same.Key.Whose, same.Sum(static piece => piece.Milliseconds), same.Count()))
            .OrderByDescending(static piece => piece.Milliseconds)];
        pieces.Clear();
        return taken;
    }

    [LibraryImport("libc.so.6", EntryPoint = "clock_gettime")]
    private static partial int ReadClock(int clock, out Moment moment);

    [LibraryImport("libc.so.6", EntryPoint = "getrusage")]
    private static partial int ReadUsage(int who, ref long usage);

    /// <summary>One piece of work, or several of the same kind.</summary>
    public readonly record struct Piece(string What, string Whose, double Milliseconds, int Times = 1);

    private struct Moment
    {
        public long Seconds, Nanoseconds;
    }
}
