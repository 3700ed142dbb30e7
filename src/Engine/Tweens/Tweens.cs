namespace Corvane.Engine;

/// <summary>All movements that run by themselves.</summary>
public sealed class Tweens
{
    private readonly Host _host;
    private readonly List<Tween> _running = [];
    private readonly List<SwayTween> _sways = [];
    private readonly List<Tween> _found = [];
    private List<Tween>? _older = [];

    internal Tweens(Host host)
    {
        _host = host;
        host.On(FrameStep.Tweens, Advance);
    }

    /// <summary>Decides how things shake, and nothing else, so that a fight goes the same way with and without it.</summary>
    internal Chance Chance { get; } = new(7);

    public int Count => _running.Count;

    /// <summary>Moves any value. The target and the property's name say which older movement it replaces.</summary>
    public ValueTween<T> Value<T>(object? target, string property, Func<T> get, Action<T> set, T end, float seconds, Func<T, T, float, T> mix) =>
        Start(new ValueTween<T>(target, property, get, set, end, seconds, mix));

    public ValueTween<float> Value(object? target, string property, Func<float> get, Action<float> set, float end, float seconds) =>
        Value(target, property, get, set, end, seconds, static (a, b, t) => a + (b - a) * t);

    /// <summary>Calls after some seconds, in the target's time.</summary>
    public Sequence Call(object? target, float seconds, Action call) => Start(new Sequence(target)).Wait(seconds).Call(call);

    /// <summary>Begins an order of movements. Whose time counts is decided by the target, else by what it moves first.</summary>
    public Sequence Sequence(object? target = null) => Start(new Sequence(target));

    /// <summary>Stops everything that moves a target, also inside sequences, whose other steps go on.</summary>
    public void Kill(object target) => ForEach(target, static tween => tween.Kill());

    /// <summary>Brings everything that moves a target to its end.</summary>
    public void Finish(object target) => ForEach(target, static tween => tween.Finish());

    internal static bool IsOf(Tween tween, object target) =>
        ReferenceEquals(tween.Target, target)
        || (tween.Target is Component component && (ReferenceEquals(component.Object, target) || ReferenceEquals(component.Transform, target)))
        || (tween.Target is Transform transform && ReferenceEquals(transform.Object, target));

    /// <summary>One that has only just ended still stands in the list.</summary>
    internal void StartAgain(Tween tween)
    {
        tween.CreatedInFrame = _host.Time.FrameNumber;
        if (!_running.Contains(tween))
        {
            _running.Add(tween);
        }
    }

    internal T Start<T>(T tween) where T : Tween
    {
        tween.Room = this;
        tween.CreatedInFrame = _host.Time.FrameNumber;
        _running.Add(tween);
        return tween;
    }

    /// <summary>Lets a sequence move a tween from now on.</summary>
    internal void Own(Tween tween, Sequence by)
    {
        tween.Within = by;
        _running.Remove(tween);
    }

    /// <summary>Ends older movements of the value that a tween begins to move just now.</summary>
    internal void TakeOver(Tween next)
    {
        if (next.Target == null || next.Property.Length == 0)
        {
            return;
        }

        // Whoever hears of an end may begin something that takes over in turn.
        List<Tween> older = _older ?? [];
        _older = null;
        foreach (Tween tween in _running)
        {
            if (tween is Sequence sequence)
            {
                sequence.Collect(next.Property, next.Target, older);
            }
            else if (tween is { IsRunning: true, HasBegun: true } && tween.Property == next.Property && ReferenceEquals(tween.Target, next.Target))
            {
                older.Add(tween);
            }
        }

        foreach (Tween tween in older)
        {
            if (tween != next)
            {
                tween.Kill();
            }
        }

        older.Clear();
        _older = older;
    }

    internal void Add(SwayTween sway)
    {
        if (!_sways.Contains(sway))
        {
            _sways.Add(sway);
        }
    }

    internal void Remove(SwayTween sway)
    {
        if (_sways.Remove(sway))
        {
            Sum(sway.Moved);
        }
    }

    internal void Tell(Action? listeners, Tween tween)
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener();
            }
            catch (Exception failure)
            {
                _host.Log.Error($"[Tweens] What follows a movement of {tween.Target ?? "nothing"} failed: {failure}");
            }
        }
    }

    private void Advance()
    {
        int count = _running.Count;
        for (int i = 0; i < count; i++)
        {
            Tween tween = _running[i];
            if (!tween.IsRunning || tween.CreatedInFrame == _host.Time.FrameNumber)
            {
                continue;
            }

            object? target = tween is Sequence sequence ? sequence.Target ?? sequence.FirstTarget : tween.Target;
            if (IsGone(target))
            {
                tween.Kill();
                continue;
            }

            tween.Advance(IsUnscaled(tween.Clock, target) ? _host.Time.UnscaledFrameTime : _host.Time.FrameTime);
        }

        _running.RemoveAll(static tween => !tween.IsRunning);
        foreach (SwayTween sway in _sways)
        {
            Sum(sway.Moved);
        }
    }

    private void Sum(Transform moved)
    {
        Sway? sum = null;
        foreach (SwayTween sway in _sways)
        {
            if (sway.Moved == moved)
            {
                sum = (sum ?? default) + sway.Now;
            }
        }

        moved.Sway = sum;
    }

    private static bool IsGone(object? target) => target is IMortal { IsDestroyed: true } or Transform { Object.IsDestroyed: true };

    private static bool IsUnscaled(TweenClock clock, object? target)
    {
        if (clock != TweenClock.ByPlace)
        {
            return clock == TweenClock.Unscaled;
        }

        Transform? at = target switch
        {
            Transform transform => transform,
            Component component => component.Transform,
            SceneObject thing => thing.Transform,
            _ => null,
        };
        for (; at != null; at = at.Parent)
        {
            if (at is Interface.Rectangle { Canvas: { } canvas })
            {
                return !canvas.IsInWorld;
            }
        }

        return false;
    }

    private void ForEach(object target, Action<Tween> act)
    {
        _found.Clear();
        foreach (Tween tween in _running)
        {
            if (tween is { IsRunning: true } && IsOf(tween, target))
            {
                _found.Add(tween);
            }
            else if (tween is Sequence sequence)
            {
                sequence.Collect(target, _found);
            }
        }

        foreach (Tween tween in _found.ToArray())
        {
            act(tween);
        }
    }
}
