namespace Corvane.Engine.Tests;

/// <summary>Tells what a piece of work leaves for the collector.</summary>
internal static class Allocation
{
    private const int Rounds = 5;

    /// <summary>The bytes that this thread allocates for <paramref name="work"/> once it runs. The runtime loads code whenever it likes, which costs a few thousand bytes once: what allocates in each of a few rounds is the work itself.</summary>
    public static long Of(Action work)
    {
        long least = long.MaxValue;
        for (int i = 0; i < Rounds && least > 0; i++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            work();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }

        return least;
    }
}
