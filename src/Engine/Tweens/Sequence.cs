namespace Corvane.Engine;

/// <summary>Movements, pauses and calls in an order of time, as exact at any frame rate.</summary>
public sealed class Sequence : Tween
{
    private readonly List<Step> _steps = [];
    private readonly List<float> _moments = [];
    private float _end;
    private float _lastStart;
    private bool _isReady;

    private readonly record struct Step(float Start, Tween? Tween, Action? Call)
    {
        public float End => Start + (Tween?.Length ?? 0f);
    }

    internal Sequence(object? target) => Target = target;

    internal override float PassLength => _end;

    /// <summary>Adds a movement after everything so far.</summary>
    public Sequence Append(Tween tween) => Add(_end, tween);

    /// <summary>Adds a movement that begins with the one appended last; after a pause, at the pause's end.</summary>
    public Sequence Join(Tween tween) => Add(_lastStart, tween, false);

    /// <summary>Adds a movement at a time of its own.</summary>
    public Sequence Insert(float seconds, Tween tween) => Add(seconds, tween, false);

    public Sequence Wait(float seconds)
    {
        _end += MathF.Max(0f, seconds);
        _lastStart = _end;
        return this;
    }

    /// <summary>Adds a call after everything so far.</summary>
    public Sequence Call(Action call) => Call(_end, call);

    public Sequence Call(float seconds, Action call)
    {
        _steps.Add(new Step(seconds, null, call));
        _end = MathF.Max(_end, seconds);
        return this;
    }

    /// <summary>The movements in it, for those who look for a target.</summary>
    internal void Collect(object target, List<Tween> into)
    {
        foreach (Step step in _steps)
        {
            if (step.Tween is Sequence inner)
            {
                inner.Collect(target, into);
            }
            else if (step.Tween is { IsRunning: true } tween && Tweens.IsOf(tween, target))
            {
                into.Add(tween);
            }
        }
    }

    internal void Collect(string property, object target, List<Tween> into)
    {
        foreach (Step step in _steps)
        {
            if (step.Tween is Sequence inner)
            {
                inner.Collect(property, target, into);
            }
            else if (step.Tween is { IsRunning: true, HasBegun: true } tween && tween.Property == property && ReferenceEquals(tween.Target, target))
            {
                into.Add(tween);
            }
        }
    }

    /// <summary>The first target, which decides whose time counts.</summary>
    internal object? FirstTarget
    {
        get
        {
            foreach (Step step in _steps)
            {
                if ((step.Tween is Sequence inner ? inner.FirstTarget : step.Tween?.Target) is { } target)
                {
                    return target;
                }
            }

            return null;
        }
    }

    protected override void Begin()
    {
        if (_isReady)
        {
            return;
        }

        _isReady = true;

        // Stable: what was added first comes first among equals.
        List<Step> ordered = [.. _steps.OrderBy(step => step.Start)];
        _steps.Clear();
        _steps.AddRange(ordered);
        foreach (Step step in _steps)
        {
            _moments.Add(step.Start);
            if (float.IsFinite(step.End))
            {
                _moments.Add(step.End);
            }
        }

        _moments.Sort();
    }

    protected override void Run(float from, float to)
    {
        if (to < from)
        {
            // Backwards, the last movement of a value has to give way to the one before it.
            for (int i = _steps.Count - 1; i >= 0; i--)
            {
                Step step = _steps[i];
                if (step.Tween is { IsKilled: false } tween && step.Start < from && step.End >= to)
                {
                    tween.Show(Math.Clamp(to - step.Start, 0f, tween.Length));
                }
            }

            return;
        }

        if (from == 0f)
        {
            foreach (Step step in _steps)
            {
                if (step.Tween is { IsKilled: false } tween)
                {
                    tween.Rewind();
                }
            }
        }

        // From moment to moment, so that calls and ends come in their order however long the frame was.
        float at = from;
        foreach (float moment in _moments)
        {
            if (moment > at && moment <= to && IsRunning)
            {
                PlayAll(at, moment);
                at = moment;
            }
        }

        if (from == 0f)
        {
            PlayAll(-1f, 0f);
        }

        if (to > at && IsRunning)
        {
            PlayAll(at, to);
        }
    }

    protected override void Leave()
    {
        foreach (Step step in _steps)
        {
            step.Tween?.Kill();
        }
    }

    private Sequence Add(float start, Tween tween, bool isAppended = true)
    {
        tween.Room.Own(tween, this);
        _steps.Add(new Step(start, tween, null));
        if (isAppended)
        {
            _lastStart = start;
        }

        if (float.IsFinite(tween.Length))
        {
            _end = MathF.Max(_end, start + tween.Length);
        }

        return this;
    }

    private void PlayAll(float from, float to)
    {
        for (int i = 0; i < _steps.Count && IsRunning; i++)
        {
            Step step = _steps[i];
            if (step.Call != null)
            {
                if (step.Start > from && step.Start <= to)
                {
                    Room.Tell(step.Call, this);
                }
            }
            else if (step.Start < to || (step.Start == to && step.Tween!.Length <= 0f))
            {
                Play(step, to);
            }
        }
    }

    private static void Play(Step step, float to)
    {
        if (step.Tween is { IsKilled: false } tween && to >= step.Start)
        {
            tween.Seek(Math.Min(to - step.Start, tween.Length));
        }
    }
}
