/*
 * Holds the state of one routine: its stack of iterators, what it waits for and whether it is
 * done. RoutineRunner reads and changes that state; the handle itself only passes Stop on. A
 * handle can be used again through Begin once it has ended.
 */
using System.Collections;

namespace Corvane.Engine;

/// <summary>A handle to something that happens step by step. Harmless once it has ended.</summary>
public sealed class Routine : IOperation
{
    /// <summary>
    /// Shared answer to a refused start, and the filler for list entries whose handle moved on. It
    /// is done from birth, so Stop never reaches its null Runner.
    /// </summary>
    internal static readonly Routine Ended = new();

    private Routine()
    {
        IsDone = true;
        Runner = null!;
    }

    internal Routine(RoutineRunner runner, int id, object? owner, IEnumerator steps)
    {
        Runner = runner;
        Owner = owner;
        Begin(id, steps);
    }

    public int Id { get; private set; }

    public bool IsDone { get; internal set; }

    public bool IsRunning => !IsDone;

    internal RoutineRunner Runner { get; }

    internal object? Owner { get; }

    /// <summary>The iterators that run inside each other, the innermost on top.</summary>
    internal Stack<IEnumerator> Steps { get; } = new(2);

    internal WaitKind Waiting { get; set; }

    internal double WakeAt { get; set; }

    internal Func<bool>? Condition { get; set; }

    internal IOperation? Operation { get; set; }

    internal Task? Task { get; set; }

    internal long LastFrame { get; set; }

    /// <summary>
    /// True while Step is at work on it; Stop then leaves the disposing to Step.
    /// </summary>
    internal bool IsStepping { get; set; }

    internal void Begin(int id, IEnumerator steps)
    {
        Id = id;
        IsDone = false;
        Waiting = WaitKind.Frame;
        Steps.Push(steps);
    }

    public void Stop()
    {
        if (!IsDone)
        {
            Runner.Stop(this);
        }
    }
}
