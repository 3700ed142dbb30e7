namespace Corvane.Desktop.People;

/// <summary>Does pieces of work on all cores at once, again and again, without using memory.</summary>
/// <param name="work">Does the piece with the given number.</param>
internal sealed class ManyHands(Action<int> work) : IThreadPoolWorkItem
{
    private int _count, _left, _done;

    /// <summary>Lets the other cores begin.</summary>
    public void Begin(int count)
    {
        (_count, _done) = (count, 0);
        Volatile.Write(ref _left, count);
        for (int hands = Math.Min(count, Environment.ProcessorCount); hands > 1; hands--)
        {
            ThreadPool.UnsafeQueueUserWorkItem(this, false);
        }
    }

    /// <summary>Helps them, and returns when all pieces are done.</summary>
    public void Finish()
    {
        Execute();
        var wait = new SpinWait();
        while (Volatile.Read(ref _done) < _count)
        {
            wait.SpinOnce(-1);
        }
    }

    /// <summary>Whoever comes too late finds nothing left, or helps with the next work.</summary>
    public void Execute()
    {
        for (int piece; (piece = Interlocked.Decrement(ref _left)) >= 0;)
        {
            work(piece);
            Interlocked.Increment(ref _done);
        }
    }
}
