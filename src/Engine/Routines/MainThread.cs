using System.Collections.Concurrent;

namespace Corvane.Engine;

/// <summary>Brings asynchronous code back to the main thread, in order of completion.</summary>
public sealed class MainThread(Log log) : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Call, object? State)> _calls = [];
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public override void Post(SendOrPostCallback d, object? state) => _calls.Enqueue((d, state));

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (Environment.CurrentManagedThreadId == _thread)
        {
            d(state);
            return;
        }

        // A task of its own carries a failure back to whoever asked.
        var call = new Task(() => d(state));
        Post(static waiting => ((Task)waiting!).RunSynchronously(), call);
        call.GetAwaiter().GetResult();
    }

    public override SynchronizationContext CreateCopy() => this;

    internal void RunPosted()
    {
        // Only what waits now: a continuation that posts again takes its turn in the next frame.
        for (int count = _calls.Count; count > 0 && _calls.TryDequeue(out (SendOrPostCallback Call, object? State) next); count--)
        {
            long begun = Effort.Begin();
            try
            {
                next.Call(next.State);
            }
            catch (Exception failure)
            {
                log.Error($"[MainThread] Asynchronous code failed: {failure}");
            }

            if (begun != 0L)
            {
                Effort.End(begun, "posted", next.State?.ToString() ?? "");
            }
        }
    }
}
