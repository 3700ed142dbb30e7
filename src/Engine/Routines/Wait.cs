namespace Corvane.Engine;

/// <summary>
/// What a routine yields to come back later. Nothing at all waits for the next frame; another iterator runs within the
/// same step; a routine, an operation or a task is waited for. A wait can be kept and yielded again, which costs no memory.
/// </summary>
public class Wait
{
    /// <summary>Until all late steps of this frame are through, with or without a picture.</summary>
    public static readonly Wait EndOfFrame = new(WaitKind.EndOfFrame);

    /// <summary>Until after the next fixed step.</summary>
    public static readonly Wait FixedStep = new(WaitKind.FixedStep);

    private protected Wait(WaitKind kind, double seconds = 0.0, Func<bool>? condition = null)
    {
        Kind = kind;
        Length = seconds;
        Condition = condition;
    }

    internal WaitKind Kind { get; }

    internal virtual double Length { get; }

    internal Func<bool>? Condition { get; }

    /// <summary>Game time; like every wait at least one frame.</summary>
    public static Wait Seconds(float seconds) => new(WaitKind.Seconds, seconds);

    /// <summary>Time that goes on while the game is paused.</summary>
    public static Wait UnscaledSeconds(float seconds) => new(WaitKind.UnscaledSeconds, seconds);

    public static Wait Until(Func<bool> condition) => new(WaitKind.Condition, 0.0, condition);
}
