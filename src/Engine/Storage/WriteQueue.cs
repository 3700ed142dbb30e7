using System.Diagnostics;

namespace Corvane.Engine.Storage;

/// <summary>Carries out writes behind the game's back, in the order they were asked for.</summary>
/// <param name="countWait">Given by a game that waits for each write; hears since when it has waited.</param>
internal sealed class WriteQueue(Action<long>? countWait)
{
    private readonly Lock _gate = new();
    private Task _last = Task.CompletedTask;

    public bool IsBusy => !_last.IsCompleted;

    /// <summary>The task fails when the write does; the writes after it go on.</summary>
    public Task Add(Action write)
    {
        if (countWait != null)
        {
            long asked = Stopwatch.GetTimestamp();
            try
            {
                write();
                return Task.CompletedTask;
            }
            catch (Exception failure)
            {
                return Task.FromException(failure);
            }
            finally
            {
                countWait(asked);
            }
        }

        lock (_gate)
        {
            Task next = _last.ContinueWith(_ => write(), CancellationToken.None, TaskContinuationOptions.None, TaskScheduler.Default);
            _last = next.ContinueWith(static done => _ = done.Exception, TaskScheduler.Default);
            return next;
        }
    }

    /// <summary>Waits for everything asked for so far.</summary>
    public void Drain() => _last.Wait();
}
