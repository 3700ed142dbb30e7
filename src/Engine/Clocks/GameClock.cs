namespace Corvane.Engine;

/// <summary>
/// All clocks, and the one owner of the time scale. Pause, menus and hit-stops take named holds and release them;
/// the lowest hold times the slow motion is the scale. It reads changed at once; frame time follows in the next frame.
/// </summary>
public sealed class GameClock
{
    /// <summary>A longer frame counts as this long.</summary>
    public const float LongestFrame = 0.1f;

    /// <summary>Length of a fixed step at normal speed.</summary>
    public const float FixedStep = 0.02f;

    private readonly List<Hold> _holds = [];
    private float _slowMotion = 1f;
    private double _fixedDebt;

    private readonly record struct Hold(string Name, float Value, object? Owner, double Until, bool IsHitStop);

    /// <summary>Game time in seconds.</summary>
    public double Now { get; private set; }

    /// <summary>Seconds that go on while the game is paused; like frame time never more than 0.1 a frame.</summary>
    public double UnscaledNow { get; private set; }

    /// <summary>Seconds since the program started, however long a frame took.</summary>
    public double RealNow { get; private set; }

    /// <summary>How long this frame is in game time.</summary>
    public float FrameTime { get; private set; }

    public float UnscaledFrameTime { get; private set; }

    public long FrameNumber { get; private set; }

    /// <summary>How long one fixed step is in game time.</summary>
    public float FixedStepTime => FixedStep * Scale;

    public float Scale { get; private set; } = 1f;

    /// <summary>Whether a pause holds the game. Hit-stops don't count: a blow may freeze the picture and still ask for a close-up.</summary>
    public bool IsPaused { get; private set; }

    public float SlowMotion
    {
        get => _slowMotion;
        set
        {
            _slowMotion = float.IsFinite(value) ? Math.Max(0f, value) : 1f;
            Refresh();
        }
    }

    /// <summary>Holds the time scale down until it is released, or its owner is gone or inactive. Taking a name twice is one hold.</summary>
    public void TakeHold(string name, object? owner = null, float value = 0f) => Take(new Hold(name, value, owner, double.PositiveInfinity, false));

    /// <summary>A hit-stop: a hold that ends by itself after some real seconds.</summary>
    /// <remarks>Asked for again, it ends at the latest of the times.</remarks>
    public void Freeze(string name, float realSeconds, float value = 0f)
    {
        double until = IndexOf(name) is >= 0 and var at && _holds[at].IsHitStop ? _holds[at].Until : 0.0;
        Take(new Hold(name, value, null, Math.Max(until, RealNow + realSeconds), true));
    }

    public void ReleaseHold(string name)
    {
        if (IndexOf(name) is >= 0 and var at)
        {
            _holds.RemoveAt(at);
            Refresh();
        }
    }

    public bool HasHold(string name) => IndexOf(name) >= 0;

    /// <summary>Lets time run again, whoever held it: scene switches start clean.</summary>
    public void ClearHolds()
    {
        _holds.Clear();
        _slowMotion = 1f;
        Refresh();
    }

    internal void Advance(double realSeconds)
    {
        RealNow += realSeconds;
        FrameNumber++;
        bool ended = false;
        for (int i = _holds.Count - 1; i >= 0; i--)
        {
            Hold hold = _holds[i];
            if (hold.Until <= RealNow || HasLeft(hold.Owner))
            {
                _holds.RemoveAt(i);
                ended = true;
            }
        }

        if (ended)
        {
            Refresh();
        }

        UnscaledFrameTime = (float)Math.Clamp(realSeconds, 0.0, LongestFrame);
        FrameTime = UnscaledFrameTime * Scale;
        UnscaledNow += UnscaledFrameTime;
        Now += FrameTime;
        _fixedDebt = Scale > 0f ? Math.Min(_fixedDebt + UnscaledFrameTime, LongestFrame) : _fixedDebt;
    }

    /// <summary>Whether another fixed step is due in this frame; none is while time stands still.</summary>
    internal bool TakeFixedStep()
    {
        if (Scale <= 0f || _fixedDebt < FixedStep - 1e-9)
        {
            return false;
        }

        _fixedDebt -= FixedStep;
        return true;
    }

    /// <summary>How far the frame lies between the last two fixed steps, 0 to 1.</summary>
    public float FixedShare => (float)Math.Clamp(_fixedDebt / FixedStep, 0.0, 1.0);

    private static bool HasLeft(object? owner) => owner switch
    {
        null => false,
        Component component => component.IsDestroyed || !component.Object.IsActive,
        SceneObject thing => thing.IsDestroyed || !thing.IsActive,
        _ => false,
    };

    /// <summary>There is never more than one hold of a name.</summary>
    private int IndexOf(string name)
    {
        for (int i = 0; i < _holds.Count; i++)
        {
            if (_holds[i].Name == name)
            {
                return i;
            }
        }

        return -1;
    }

    private void Take(Hold taken)
    {
        int at = IndexOf(taken.Name);
        if (at >= 0)
        {
            _holds[at] = taken;
        }
        else
        {
            _holds.Add(taken);
        }

        Refresh();
    }

    private void Refresh()
    {
        float lowest = 1f;
        bool paused = false;
        foreach (Hold hold in _holds)
        {
            lowest = Math.Min(lowest, hold.Value);
            paused |= hold is { IsHitStop: false, Value: <= 0f };
        }

        Scale = lowest * _slowMotion;
        IsPaused = paused;
    }
}
