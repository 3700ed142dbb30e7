namespace Corvane.Engine;

/// <summary>A movement that runs by itself. It dies with its target; being switched off doesn't stop it.</summary>
public abstract class Tween
{
    private const double Rounding = 1e-6;

    private Action? _completed;
    private Action? _ended;
    private int _loops = 1;
    private bool _goesBack;
    private float _delay;
    private double _time;

    internal Tweens Room { get; set; } = null!;

    /// <summary>What it moves; it can be found by this.</summary>
    public object? Target { get; protected init; }

    /// <summary>Which of the target's values it moves; a newer movement of the same one takes over.</summary>
    internal string Property { get; init; } = "";

    public bool IsRunning { get; private set; } = true;

    internal long CreatedInFrame { get; set; }

    internal Sequence? Within { get; set; }

    internal TweenClock Clock { get; private set; }

    /// <summary>Whether it has moved something already.</summary>
    internal bool HasBegun { get; private protected set; }

    /// <summary>The length of one pass, without delay.</summary>
    internal abstract float PassLength { get; }

    internal float Length => _delay + (_loops < 0 ? float.PositiveInfinity : PassLength * _loops);

    protected EaseKind EaseKind { get; private set; } = EaseKind.OutQuad;

    public Tween WithEase(EaseKind ease)
    {
        EaseKind = ease;
        return this;
    }

    /// <summary>Waits before it begins; its start value is read after that.</summary>
    public Tween After(float seconds)
    {
        _delay = MathF.Max(0f, seconds);
        return this;
    }

    /// <summary>Runs several times, below 0 without end; on request every second time backwards.</summary>
    public Tween Repeat(int times, bool backAndForth = false)
    {
        _loops = times == 0 ? 1 : times;
        _goesBack = backAndForth;
        return this;
    }

    public Tween By(TweenClock clock)
    {
        Clock = clock;
        return this;
    }

    /// <summary>Called when it reached its end, also by <see cref="Finish"/>.</summary>
    public Tween Then(Action completed)
    {
        _completed += completed;
        return this;
    }

    /// <summary>Called when it ends in any way.</summary>
    public Tween Finally(Action ended)
    {
        _ended += ended;
        return this;
    }

    /// <summary>Stops it where it stands.</summary>
    public void Kill() => End(false);

    /// <summary>Makes the same movement once more, from where things are now, without a new tween. What still runs of it stops first.</summary>
    public void Again()
    {
        Kill();
        Rewind();
        IsKilled = HasBegun = false;
        Room.StartAgain(this);
    }

    /// <summary>Jumps to the end and completes it. One without end just stops.</summary>
    public void Finish()
    {
        if (!IsRunning)
        {
            return;
        }

        if (_loops < 0)
        {
            End(false);
            return;
        }

        Seek(Length);
    }

    /// <summary>Goes on by some seconds; what is left over is lost, because nobody follows it.</summary>
    internal void Advance(float seconds) => Seek(_time + seconds);

    /// <summary>Goes to a time since its start, delay included.</summary>
    internal void Seek(double time)
    {
        if (!IsRunning)
        {
            return;
        }

        double before = _time;
        _time = time;
        if (time < _delay && before <= _delay)
        {
            return;
        }

        if (!HasBegun)
        {
            HasBegun = true;
            Room.TakeOver(this);
            Begin();
        }

        float pass = PassLength;
        double from = Math.Max(0.0, before - _delay);
        double to = time - _delay;
        if (_loops > 0 && to >= (double)pass * _loops - Rounding)
        {
            // Frames that add up to just below the end still reach what happens there.
            to = Math.Max(to, (double)pass * _loops);
        }

        if (pass <= 0f)
        {
            Run(0f, 0f);
            if (IsRunning)
            {
                End(true);
            }

            return;
        }

        // Each pass is played to its end, so that nothing in it is left out in a long frame.
        int first = Math.Max(0, (int)(from / pass));
        int last = (int)(to / pass);
        if (_loops > 0)
        {
            first = Math.Min(first, _loops - 1);
            last = Math.Min(last, _loops - 1);
        }

        for (int i = first; i <= last && IsRunning; i++)
        {
            float start = i == first ? Math.Min(pass, (float)(from - i * (double)pass)) : 0f;
            float end = i == last ? (float)Math.Min(pass, to - i * (double)pass) : pass;
            bool isBack = _goesBack && i % 2 == 1;
            Run(isBack ? pass - start : start, isBack ? pass - end : end);
        }

        if (IsRunning && _loops > 0 && to >= (double)pass * _loops)
        {
            End(true);
        }
    }

    /// <summary>Puts everything as it was at a time, and tells nobody.</summary>
    internal void Show(float time)
    {
        if (HasBegun)
        {
            float pass = PassLength;
            float at = MathF.Max(0f, time - _delay);
            Run(pass, pass > 0f && at < Length - _delay ? at % pass : pass);
        }
    }

    /// <summary>Reads where it starts.</summary>
    protected abstract void Begin();

    /// <summary>Plays from one time of a pass to another; backwards when the second is smaller.</summary>
    protected abstract void Run(float from, float to);

    /// <summary>Clears up whatever way it ended.</summary>
    protected virtual void Leave() { }

    /// <summary>Makes a step of a sequence ready for its next round.</summary>
    internal void Rewind()
    {
        _time = 0.0;
        IsRunning = true;
    }

    internal bool IsKilled { get; private set; }

    private void End(bool isComplete)
    {
        if (!IsRunning)
        {
            return;
        }

        IsRunning = false;
        IsKilled = !isComplete;
        Leave();
        if (isComplete)
        {
            Room.Tell(_completed, this);
        }

        Room.Tell(_ended, this);
    }
}
