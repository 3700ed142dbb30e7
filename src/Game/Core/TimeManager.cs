using Corvane.Engine;
using Corvane.Game.Quests;

namespace Corvane.Game.Core;

/// <summary>
/// The game's clock: ten game seconds a real one, so a day lasts 144 minutes. It stands still while somebody pauses it.
/// </summary>
public sealed class TimeManager : Component
{
    private const string DialoguePauseSource = "Dialogue";

    private static readonly float[] s_representativeHours = [8f, 13f, 18f, 22f];

    /// <summary>The night ends on the next day.</summary>
    private static readonly double[] s_periodEnds = [5.0, 12.0, 17.0, 20.0, 29.0];

    /// <summary>The quest that starts the clock, with this step or with its end; empty lets it run from the start.</summary>
    public string requiredQuestId = "";
    public string requiredObjectiveId = "";

    public GameDebugConfig? debugConfig;

    /// <summary>Game seconds in a real second.</summary>
    public float timeScale = 10f;

    private readonly HashSet<string> _pauseSources = [];

    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private TestSwitches _switches = null!;

    /// <summary>Single precision would lose a tenth of each small frame late in the evening.</summary>
    private double _hour = 8.0;
    private int _lastNotifiedDay = -1;
    private bool _debugTimeApplied;

    public event Action<TimeOfDay>? OnTimeOfDayChanged;

    public event Action<int>? OnDayChanged;

    public float CurrentTime => (float)_hour;

    public int CurrentDay { get; private set; } = 1;

    public TimeOfDay CurrentTimeOfDay { get; private set; }

    /// <summary>Until the next part of the day begins, if the clock runs.</summary>
    public float HoursLeft => IsTimeEnabled ? (float)(Array.Find(s_periodEnds, end => _hour < end) - _hour) : float.PositiveInfinity;

    public bool IsAm => _hour < 12.0;

    public bool IsTimeEnabled { get; private set; }

    public bool IsTimePaused => _pauseSources.Count > 0;

    public static float GetRepresentativeHour(TimeOfDay period) =>
        (int)period is > 0 and < 4 ? s_representativeHours[(int)period] : s_representativeHours[0];

    public string GetTimeOfDayString() => CurrentTimeOfDay.ToString();

    public string GetFormattedTime() => Format(_hour);

    /// <summary>An hour as every clock of the game shows it.</summary>
    public static string Format(double hour) => $"{(int)hour:00}:{(int)(hour % 1.0 * 60.0):00}";

    /// <summary>An earlier hour than now lies on the next day.</summary>
    public void SetTime(float hour)
    {
        int dayBefore = CurrentDay;
        hour = Math.Clamp(hour, 0f, 24f);
        if (hour < CurrentTime)
        {
            CurrentDay++;
        }

        _hour = hour;
        UpdateTimeOfDay();
        TellDay(dayBefore);
    }

    public void SetTimeOfDay(TimeOfDay period) => SetTime(GetRepresentativeHour(period));

    public void SetTimeAndDay(float hour, int day)
    {
        CurrentDay = Math.Max(1, day);
        _hour = Math.Clamp(hour, 0f, 24f);
        UpdateTimeOfDay();
    }

    /// <summary>Work takes its hours, however quickly it is played.</summary>
    public void Spend(double hours)
    {
        if (IsTimeEnabled)
        {
            Pass(hours);
        }
    }

    public void SetDialoguePaused(bool paused) => SetTimePaused(DialoguePauseSource, paused);

    public void SetTimePaused(string source, bool paused)
    {
        if (string.IsNullOrEmpty(source))
        {
            return;
        }

        if (paused)
        {
            _pauseSources.Add(source);
        }
        else
        {
            _pauseSources.Remove(source);
        }
    }

    protected override void OnStart()
    {
        InitializeTimeEnabledState();
        _quests.QuestStarted += WatchRequiredQuest;
        _quests.QuestCompleted += WatchRequiredQuest;
        _quests.OnQuestsLoadedFromSave += WatchRequiredQuest;
        _quests.OnObjectiveUpdated += WatchRequiredQuest;
    }

    protected override void OnDestroy()
    {
        _quests.QuestStarted -= WatchRequiredQuest;
        _quests.QuestCompleted -= WatchRequiredQuest;
        _quests.OnQuestsLoadedFromSave -= WatchRequiredQuest;
        _quests.OnObjectiveUpdated -= WatchRequiredQuest;
    }

    protected override void OnFrame()
    {
        if (!IsTimeEnabled || IsTimePaused || _game.CurrentScene is { IsMainMenu: true })
        {
            // Nobody grows a day older behind the title.
            return;
        }

        Pass(Time.FrameTime * (double)timeScale / 3600.0);
    }

    private void Pass(double hours)
    {
        int dayBefore = CurrentDay;
        _hour += hours;
        if (_hour >= 24.0)
        {
            _hour %= 24.0;
            CurrentDay++;
        }

        UpdateTimeOfDay();
        TellDay(dayBefore);
    }

    private void InitializeTimeEnabledState()
    {
        GameDebugConfig? debug = debugConfig ?? _switches.Config;
        if (debug is { debugTesting: true, debugTime: true } && !_debugTimeApplied)
        {
            _debugTimeApplied = true;
            SetTimeOfDay(debug.debugTimeOfDay);
            IsTimeEnabled = true;
        }

        WatchRequiredQuest();
    }

    private void WatchRequiredQuest(RuntimeQuest quest) => WatchRequiredQuest();

    private void WatchRequiredQuest(string questId, string objectiveId) => WatchRequiredQuest();

    /// <summary>Each game has its own story: in a new one the clock waits again.</summary>
    private void WatchRequiredQuest() =>
        IsTimeEnabled = _debugTimeApplied || requiredQuestId.Length == 0 || _quests.IsQuestCompleted(requiredQuestId)
            || _quests.GetQuest(requiredQuestId)?.GetObjective(requiredObjectiveId) is { isCompleted: true };

    private void UpdateTimeOfDay()
    {
        TimeOfDay period = _hour switch
        {
            >= 5.0 and < 12.0 => TimeOfDay.Morning,
            >= 12.0 and < 17.0 => TimeOfDay.Afternoon,
            >= 17.0 and < 20.0 => TimeOfDay.Evening,
            _ => TimeOfDay.Night,
        };
        bool changed = period != CurrentTimeOfDay;
        CurrentTimeOfDay = period;
        if (changed || CurrentDay != _lastNotifiedDay)
        {
            _lastNotifiedDay = CurrentDay;
            OnTimeOfDayChanged?.Invoke(period);
        }
    }

    private void TellDay(int dayBefore)
    {
        if (CurrentDay != dayBefore)
        {
            OnDayChanged?.Invoke(CurrentDay);
        }
    }
}
