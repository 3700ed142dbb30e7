namespace Corvane.Engine;

/// <summary>The wall clock. Some days of the game end at local midnight, others by universal time; both come from here.</summary>
public sealed class Calendar
{
    /// <summary>When each deterministic game begins, so that it goes the same way whatever the day and hour.</summary>
    internal static readonly DateTimeOffset SomeMorning = new(2026, 1, 5, 8, 0, 0, TimeSpan.Zero);

    /// <summary>Tests set their own clock.</summary>
    public Func<DateTimeOffset> Source { get; set; } = static () => DateTimeOffset.Now;

    public DateTime LocalNow => Source().DateTime;

    public DateTime UtcNow => Source().UtcDateTime;
}
