namespace Corvane.Game.Core;

/// <summary>Stands before the clock: 8:00 on day 1 while there is none. Who subscribes early is handed over when it comes.</summary>
public sealed class TimeRegistry : ITimeService
{
    private ITimeService? _activeTimeService;
    private Action<TimeOfDay>? _pendingOnTimeOfDayChanged;
    private Action<int>? _pendingOnDayChanged;

    public event Action<TimeOfDay>? OnTimeOfDayChanged
    {
        add
        {
            if (_activeTimeService == null)
            {
                _pendingOnTimeOfDayChanged += value;
            }
            else
            {
                _activeTimeService.OnTimeOfDayChanged += value;
            }
        }

        remove
        {
            if (_activeTimeService == null)
            {
                _pendingOnTimeOfDayChanged -= value;
            }
            else
            {
                _activeTimeService.OnTimeOfDayChanged -= value;
            }
        }
    }

    public event Action<int>? OnDayChanged
    {
        add
        {
            if (_activeTimeService == null)
            {
                _pendingOnDayChanged += value;
            }
            else
            {
                _activeTimeService.OnDayChanged += value;
            }
        }

        remove
        {
            if (_activeTimeService == null)
            {
                _pendingOnDayChanged -= value;
            }
            else
            {
                _activeTimeService.OnDayChanged -= value;
            }
        }
    }

    public float CurrentTime => _activeTimeService?.CurrentTime ?? 8f;

    public int CurrentDay => _activeTimeService?.CurrentDay ?? 1;

    public TimeOfDay CurrentTimeOfDay => _activeTimeService?.CurrentTimeOfDay ?? TimeOfDay.Morning;

    public bool IsAm => _activeTimeService?.IsAm ?? false;

    public bool IsTimeEnabled => _activeTimeService?.IsTimeEnabled ?? false;

    public void RegisterImplementation(ITimeService service)
    {
        _activeTimeService = service;
        service.OnTimeOfDayChanged += _pendingOnTimeOfDayChanged;
        _pendingOnTimeOfDayChanged = null;
        service.OnDayChanged += _pendingOnDayChanged;
        _pendingOnDayChanged = null;
    }

    public string GetTimeOfDayString() => _activeTimeService?.GetTimeOfDayString() ?? "Morning";

    public string GetFormattedTime() => _activeTimeService?.GetFormattedTime() ?? "08:00";

    public void SetTime(float hour) => _activeTimeService?.SetTime(hour);

    public void SetTimeAndDay(float hour, int day) => _activeTimeService?.SetTimeAndDay(hour, day);

    public void SetDialoguePaused(bool paused) => _activeTimeService?.SetDialoguePaused(paused);

    public void SetTimePaused(string source, bool paused) => _activeTimeService?.SetTimePaused(source, paused);
}
