/*
 * Reads a start value when it begins and sets a mix of start and end on each run, eased by the
 * share of time. Older tweens of the same property are killed before Begin, so the start is where
 * they stopped.
 */
namespace Corvane.Engine;

/// <summary>Moves one value to another.</summary>
public sealed class ValueTween<T> : Tween
{
    private readonly Func<T> _get;
    private readonly Action<T> _set;
    private readonly Func<T, T, float, T> _mix;
    private readonly T _end;
    private readonly float _duration;
    private T _start = default!;
    /// <summary>
    /// Set by From only; without it, Again reads a new start.
    /// </summary>
    private bool _hasStart;

    internal ValueTween(object? target, string property, Func<T> get, Action<T> set, T end, float duration, Func<T, T, float, T> mix)
    {
        Target = target;
        Property = property;
        _get = get;
        _set = set;
        _end = end;
        _duration = MathF.Max(0f, duration);
        _mix = mix;
    }

    /// <summary>Begins at a value of its own, which is set at once.</summary>
    public ValueTween<T> From(T start)
    {
        _start = start;
        _hasStart = true;
        _set(start);
        return this;
    }

    internal override float PassLength => _duration;

    protected override void Begin()
    {
        if (!_hasStart)
        {
            _start = _get();
        }
    }

    protected override void Run(float from, float to)
    {
        float share = _duration <= 0f ? 1f : Ease.Apply(EaseKind, to / _duration);
        // Sets the end itself, as a mix in floats could just miss it.
        _set(share == 1f ? _end : _mix(_start, _end, share));
    }
}
