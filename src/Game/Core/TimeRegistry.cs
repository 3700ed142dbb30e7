/*
 * Passes clock reads and commands on to the registered ITimeService, and gives fixed answers while
 * none is registered. Listeners subscribe to the events of this object, not to those of the
 * service. Connect ties the service's events to the two Tell methods, which raise them again here,
 * and Disconnect unties the same two.
 */
namespace Corvane.Game.Core;

/// <summary>Stands before the clock: 8:00 on day 1 while there is none.</summary>
public sealed class TimeRegistry : Registry<ITimeService>, ITimeService
{
    public event Action<TimeOfDay>? OnTimeOfDayChanged;

    public event Action<int>? OnDayChanged;

    public float CurrentTime => Service?.CurrentTime ?? 8f;

    public int CurrentDay => Service?.CurrentDay ?? 1;

    public TimeOfDay CurrentTimeOfDay => Service?.CurrentTimeOfDay ?? TimeOfDay.Morning;

    public bool IsAm => Service?.IsAm ?? false;

    public bool IsTimeEnabled => Service?.IsTimeEnabled ?? false;

    public string GetTimeOfDayString() => Service?.GetTimeOfDayString() ?? "Morning";

    public string GetFormattedTime() => Service?.GetFormattedTime() ?? "08:00";

    /// <summary>
    /// Without a clock this and the other setters do nothing, and the value isn't kept for a clock
    /// that registers later.
    /// </summary>
    public void SetTime(float hour) => Service?.SetTime(hour);

    public void SetTimeAndDay(float hour, int day) => Service?.SetTimeAndDay(hour, day);

    public void SetDialoguePaused(bool paused) => Service?.SetDialoguePaused(paused);

    public void SetTimePaused(string source, bool paused) => Service?.SetTimePaused(source, paused);

    protected override void Connect(ITimeService service)
    {
        // Whatever is added here has to be removed in Disconnect, or a replaced clock would still
        // be heard.
        service.OnTimeOfDayChanged += TellTimeOfDay;
        service.OnDayChanged += TellDay;
    }

    protected override void Disconnect(ITimeService service)
    {
        service.OnTimeOfDayChanged -= TellTimeOfDay;
        service.OnDayChanged -= TellDay;
    }

    private void TellTimeOfDay(TimeOfDay timeOfDay) => OnTimeOfDayChanged?.Invoke(timeOfDay);

    private void TellDay(int day) => OnDayChanged?.Invoke(day);
}
