using System.Collections;

namespace Corvane.Engine;

/// <summary>
/// Something that one owner does again and again, one at a time, like a blow or a gesture. Steps and handle are kept, so that
/// after the first time it costs no memory. What the steps need to know stands in the owner's fields.
/// </summary>
public sealed class RepeatedRoutine(Component owner, Func<IEnumerable> steps)
{
    private IEnumerable? _steps;
    private Routine? _routine;

    public bool IsRunning => _routine is { IsRunning: true };

    /// <summary>Begins anew; what still runs of the last time ends first.</summary>
    public void Start()
    {
        _routine?.Stop();
        _steps ??= steps();
        _routine = owner.Host.Routines.RunAgain(_routine, owner, _steps);
    }

    public void Stop() => _routine?.Stop();
}
