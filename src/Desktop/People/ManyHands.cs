namespace Corvane.Desktop.People;

/// <summary>Does pieces of work on all cores at once, again and again, without using memory.</summary>
/// <param name="work">Does the piece with the given number.</param>
internal sealed class ManyHands(Action<int> work) : IThreadPoolWorkItem
{
    /// <summary>No piece has so high a number: whoever comes after the end finds nothing to do.</summary>
    private const int Over = int.MaxValue / 2;

    private int _next = Over, _count, _done;

    /// <summary>Returns when all pieces are done.</summary>
    public void Do(int count)
    {
        _count = count;
        _done = 0;
        Volatile.Write(ref _next, 0);
        for (int hands = Math.Min(count, Environment.ProcessorCount); hands > 1; hands--)
        {
            ThreadPool.UnsafeQueueUserWorkItem(this, false);
        }

        Execute();
        var wait = new SpinWait();
        while (Volatile.Read(ref _done) < count)
        {
            wait.SpinOnce(-1);
        }

        Volatile.Write(ref _next, Over);
    }

    public void Execute()
    {
        for (int piece; (piece = Interlocked.Increment(ref _next) - 1) < Volatile.Read(ref _count);)
        {
            work(piece);
            Interlocked.Increment(ref _done);
        }
    }
}
