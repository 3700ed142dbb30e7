using System.Collections;

namespace Corvane.Engine;

/// <summary>One call that an owner sets for later again and again. Set anew, it forgets the time before.</summary>
public sealed class Alarm
{
    private readonly ChangingWait _wait = new();
    private readonly RepeatedRoutine _routine;
    private readonly Action _call;
    private float _seconds;

    public Alarm(Component owner, Action call)
    {
        _call = call;
        _routine = new RepeatedRoutine(owner, CallLater);
    }

    public bool IsSet => _routine.IsRunning;

    /// <summary>Calls after so many seconds of game time, unless the owner is gone by then.</summary>
    public void Set(float seconds)
    {
        _seconds = seconds;
        _routine.Start();
    }

    public void Clear() => _routine.Stop();

    private IEnumerable CallLater()
    {
        yield return _wait.For(_seconds);
        _call();
    }
}
