namespace Corvane.Game.Core;

/// <summary>The game's own clock.</summary>
public interface ITimeService
{
    float CurrentTime { get; }

    int CurrentDay { get; }

    TimeOfDay CurrentTimeOfDay { get; }

    bool IsAm { get; }

    bool IsTimeEnabled { get; }

    event Action<TimeOfDay>? OnTimeOfDayChanged;

    event Action<int>? OnDayChanged;

    string GetTimeOfDayString();

    string GetFormattedTime();

    /// <summary>An earlier hour than now lies on the next day.</summary>
    void SetTime(float hour);

    void SetTimeAndDay(float hour, int day);

    void SetDialoguePaused(bool paused);

    void SetTimePaused(string source, bool paused);
}
