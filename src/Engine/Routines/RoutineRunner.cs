/*
 * Keeps routines in one list and drives each as a stack of iterators. Step moves the top iterator,
 * pushes an iterator it yields, pops a finished one, and otherwise lets SetWait note what to wait
 * for. Frame steps those whose wait is over, Resume those that wait for a given moment. End only
 * marks a routine and counts it in _ended; Frame removes marked entries after its pass, so indices
 * stay valid while routines start and stop during it.
 */
using System.Collections;

namespace Corvane.Engine;

/// <summary>
/// Runs routines: the first step inside the start call, then at most one a frame, in order of starting.
/// A routine ends with its owner; a failure is logged and counts as ended for whoever waits.
/// </summary>
public sealed class RoutineRunner
{
    private readonly Host _host;
    private readonly List<Routine> _routines = [];
    /// <summary>
    /// Entries that are done but still listed. It must match the list, since RunningCount subtracts
    /// it and Frame only cleans up when it isn't zero.
    /// </summary>
    private int _ended;

    internal RoutineRunner(Host host) => _host = host;

    public int RunningCount => _routines.Count - _ended;

    /// <summary>Starts a routine that ends when its owner (a component, an object, or a plain service that stops it itself) goes.</summary>
    public Routine Run(object? owner, IEnumerator steps) => MayRun(owner, steps) ? Start(new Routine(this, _host.NextId(), owner, steps)) : Routine.Ended;

    /// <summary>Takes an owner's steps once more, with the handle of the last time if that one is through.</summary>
    internal Routine RunAgain(Routine? last, Component owner, IEnumerable steps)
    {
        IEnumerator anew = steps.GetEnumerator();
        if (!MayRun(owner, anew))
        {
            return Routine.Ended;
        }

        // A routine that restarts itself is still inside its own Step, which would take the
        // revived handle for its old run; so it gets a new handle.
        if (last is not { IsStepping: false } || last == Routine.Ended)
        {
            return Start(new Routine(this, _host.NextId(), owner, anew));
        }

        // It stands in the list until the end of the frame; its new turn comes after all others.
        int listed = _ended > 0 ? _routines.IndexOf(last) : -1;
        if (listed >= 0)
        {
            // The filler is done as well, so _ended stays right, and the handle doesn't stand in
            // the list twice.
            _routines[listed] = Routine.Ended;
        }

        last.Begin(_host.NextId(), anew);
        return Start(last);
    }

    /// <summary>Calls once after some seconds of game time.</summary>
    public Routine After(object? owner, float seconds, Action call) => Run(owner, CallAfter(seconds, call));

    /// <summary>Calls after the first delay and then again and again, at most once a frame.</summary>
    public Routine Repeat(object? owner, float first, float interval, Action call) => Run(owner, CallRepeatedly(first, interval, call));

    /// <summary>Ends all routines that this very owner started.</summary>
    public void StopAll(object owner)
    {
        // Stopping can run finally blocks that start more routines. Reading Count anew each time
        // includes those, where a foreach would throw.
        for (int i = 0; i < _routines.Count; i++)
        {
            if (ReferenceEquals(_routines[i].Owner, owner))
            {
                Stop(_routines[i]);
            }
        }
    }

    /// <summary>Ends all routines of an object and its components.</summary>
    internal void StopAllOf(SceneObject home)
    {
        for (int i = 0; i < _routines.Count; i++)
        {
            if (HomeOf(_routines[i].Owner) == home)
            {
                Stop(_routines[i]);
            }
        }
    }

    internal void StopEverything()
    {
        for (int i = 0; i < _routines.Count; i++)
        {
            Stop(_routines[i]);
        }
    }

    /// <summary>
    /// A routine may be stopped from within its own step. Its iterator is still executing then, so
    /// it is only marked here, and Step disposes it once MoveNext has returned.
    /// </summary>
    internal void Stop(Routine routine)
    {
        if (routine.IsDone)
        {
            return;
        }

        End(routine);
        if (!routine.IsStepping)
        {
            Dispose(routine);
        }
    }

    internal void Frame()
    {
        long frame = _host.Time.FrameNumber;
        // Routines started during the pass are appended behind this count; they already had their
        // first step in Start.
        int count = _routines.Count;
        for (int i = 0; i < count; i++)
        {
            Routine routine = _routines[i];
            // The frame number keeps a routine from a second step here: one that started or was
            // resumed in frame 10 and yields null goes on in frame 11.
            if (!routine.IsDone && routine.LastFrame != frame && IsDue(routine))
            {
                Step(routine);
            }
        }

        if (_ended > 0)
        {
            _routines.RemoveAll(static routine => routine.IsDone);
            _ended = 0;
        }
    }

    /// <summary>
    /// Wakes routines by moment instead of by IsDue. LastFrame isn't asked, so a routine that
    /// yields FixedStep each time steps at every such call, even with several in one frame.
    /// </summary>
    internal void Resume(WaitKind moment)
    {
        int count = _routines.Count;
        for (int i = 0; i < count; i++)
        {
            Routine routine = _routines[i];
            if (!routine.IsDone && routine.Waiting == moment)
            {
                Step(routine);
            }
        }
    }

    /// <summary>
    /// Without a home object, as with null or a plain service, an owner passes unless it is a
    /// destroyed IMortal; otherwise its object must be active and not destroyed. Refused steps are
    /// disposed here, because no routine takes them over.
    /// </summary>
    private bool MayRun(object? owner, IEnumerator steps)
    {
        if (owner is not IMortal { IsDestroyed: true } && HomeOf(owner) is null or { IsActive: true, IsDestroyed: false })
        {
            return true;
        }

        _host.Log.Error($"[Routines] {owner} is destroyed or inactive and can't start a routine.");
        (steps as IDisposable)?.Dispose();
        return false;
    }

    /// <summary>
    /// Counting and listing come before the first step, because the routine may end within it, and
    /// End lowers the home's count and expects a listed entry.
    /// </summary>
    private Routine Start(Routine routine)
    {
        if (HomeOf(routine.Owner) is { } home)
        {
            home.RoutineCount++;
        }

        _routines.Add(routine);
        Step(routine);
        return routine;
    }

    private static SceneObject? HomeOf(object? owner) => owner switch
    {
        Component component => component.Object,
        SceneObject thing => thing,
        _ => null,
    };

    private static IEnumerator CallAfter(float seconds, Action call)
    {
        yield return Wait.Seconds(seconds);
        call();
    }

    /// <summary>
    /// Due times advance from the planned time, not the actual one, so lateness doesn't add up.
    /// With calls due at 11, 11.5 and 12 and a frame that only comes at 12.2, the three calls
    /// happen in that frame and the next two. The yield stands before the check, so no call falls
    /// into the starting step.
    /// </summary>
    private IEnumerator CallRepeatedly(float first, float interval, Action call)
    {
        double next = _host.Time.Now + first;
        while (true)
        {
            do
            {
                yield return null;
            }
            while (_host.Time.Now < next);

            next += interval;
            call();
        }
    }

    /// <summary>
    /// FixedStep and EndOfFrame are never due here, since Resume wakes them. An Operation wait
    /// holds either an IOperation or a task.
    /// </summary>
    private bool IsDue(Routine routine) => routine.Waiting switch
    {
        WaitKind.Frame => true,
        WaitKind.Seconds => _host.Time.Now >= routine.WakeAt,
        WaitKind.UnscaledSeconds => _host.Time.UnscaledNow >= routine.WakeAt,
        WaitKind.Condition => Holds(routine),
        WaitKind.Operation => routine.Operation?.IsDone ?? routine.Task!.IsCompleted,
        _ => false,
    };

    /// <summary>
    /// Runs the condition outside Step, so a failure has to be logged, ended and disposed right
    /// here.
    /// </summary>
    private bool Holds(Routine routine)
    {
        try
        {
            return routine.Condition!();
        }
        catch (Exception failure)
        {
            Fail(routine, failure);
            Dispose(routine);
            return false;
        }
    }

    /// <summary>
    /// Goes on until something must be waited for or no iterator is left. If an outer iterator
    /// yields an inner one that finishes at once, the outer continues in the same step. After each
    /// move IsDone is asked again, because the routine may have stopped itself.
    /// </summary>
    private void Step(Routine routine)
    {
        routine.LastFrame = _host.Time.FrameNumber;
        routine.IsStepping = true;
        long begun = Effort.Begin();
        // Taken before moving, because the stack may be empty when the effort is recorded.
        object? steps = begun != 0L && routine.Steps.TryPeek(out IEnumerator? first) ? first : null;
        try
        {
            // Raises what made the task fail, as if the routine had done the work itself.
            routine.Task?.GetAwaiter().GetResult();
            while (!routine.IsDone)
            {
                if (!routine.Steps.TryPeek(out IEnumerator? top))
                {
                    End(routine);
                    break;
                }

                if (!top.MoveNext())
                {
                    (routine.Steps.Pop() as IDisposable)?.Dispose();
                    continue;
                }

                if (top.Current is IEnumerator nested)
                {
                    routine.Steps.Push(nested);
                    continue;
                }

                SetWait(routine, top.Current);
                break;
            }
        }
        catch (Exception failure)
        {
            Fail(routine, failure);
        }

        if (steps != null)
        {
            Effort.End(begun, "routine", steps.GetType().FullName!);
        }

        routine.IsStepping = false;
        if (routine.IsDone)
        {
            Dispose(routine);
        }
    }

    /// <summary>
    /// Forgets the former wait first; otherwise Step would ask an old task for its result again.
    /// Wake times count from now: a length of 2 yielded at 10 is due at 12. The length is read at
    /// this moment, so a kept wait may change between yields. An unknown value throws, which Step
    /// turns into a failure of the routine.
    /// </summary>
    private void SetWait(Routine routine, object? wait)
    {
        routine.Operation = null;
        routine.Task = null;
        routine.Condition = null;
        switch (wait)
        {
            case null:
                routine.Waiting = WaitKind.Frame;
                break;
            case Wait known:
                routine.Waiting = known.Kind;
                routine.Condition = known.Condition;
                routine.WakeAt = known.Length + (known.Kind == WaitKind.UnscaledSeconds ? _host.Time.UnscaledNow : _host.Time.Now);
                break;
            case IOperation operation:
                routine.Waiting = WaitKind.Operation;
                routine.Operation = operation;
                break;
            case Task task:
                routine.Waiting = WaitKind.Operation;
                routine.Task = task;
                break;
            default:
                throw new InvalidOperationException($"A routine can't wait for {wait.GetType().Name}.");
        }
    }

    private void Fail(Routine routine, Exception failure)
    {
        _host.Log.Error($"[Routines] A routine of {routine.Owner ?? "nobody"} failed: {failure}");
        // It may have stopped itself before throwing, and End must count it only once.
        if (!routine.IsDone)
        {
            End(routine);
        }
    }

    /// <summary>
    /// Must run once per run of a routine: it balances the count that Start raised and adds to
    /// _ended.
    /// </summary>
    private void End(Routine routine)
    {
        routine.IsDone = true;
        _ended++;
        if (HomeOf(routine.Owner) is { } home)
        {
            home.RoutineCount--;
        }
    }

    /// <summary>Runs the <c>finally</c> blocks that are still open, innermost first.</summary>
    private void Dispose(Routine routine)
    {
        // Each iterator leaves the stack before it is disposed, so a second call finds nothing,
        // and a failing finally block doesn't keep the outer ones from running.
        while (routine.Steps.TryPop(out IEnumerator? steps))
        {
            try
            {
                (steps as IDisposable)?.Dispose();
            }
            catch (Exception failure)
            {
                _host.Log.Error($"[Routines] Ending a routine of {routine.Owner ?? "nobody"} failed: {failure}");
            }
        }
    }
}
