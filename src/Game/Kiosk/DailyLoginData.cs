using Corvane.Game.Core;

namespace Corvane.Game.Kiosk;

/// <summary>Where somebody is in his week of presents, as this computer keeps it.</summary>
public sealed class DailyLoginData
{
    public const int Days = 7;

    /// <summary>The day of the first present.</summary>
    public string WeekStartDate = "";

    /// <summary>1 to 7.</summary>
    public int CurrentDay = 1;

    public bool[] ClaimedDays = new bool[Days];

    /// <summary>The last days on which the fridge was opened.</summary>
    public string LastLoginDate = "";

    /// <summary>The day that has paid: after the last present of a week the first of the next one waits for another day.</summary>
    public string LastPresentDate = "";

    internal bool IsTaken => ClaimedDays[CurrentDay - 1];

    /// <summary>Names one present among all that there ever are.</summary>
    internal string Present => $"{LastLoginDate}/{CurrentDay}";

    /// <param name="had">The days on which the fridge was opened before.</param>
    internal static DailyLoginData Begin(DateTime today, string had = "") => new() { WeekStartDate = WallCalendar.Write(today), LastLoginDate = WallCalendar.With(had, today) };

    /// <summary>Whether it can have come about: all days before the current one are taken, and none after it.</summary>
    internal bool IsValid() => WallCalendar.IsRead(WeekStartDate) && WallCalendar.IsRead(LastLoginDate)
        && CurrentDay is >= 1 and <= Days && ClaimedDays.Length == Days && !ClaimedDays[Days - 1]
        && ClaimedDays.Index().All(day => day.Index == CurrentDay - 1 || day.Item == day.Index < CurrentDay - 1);

    /// <summary>After the last present the next week begins at once.</summary>
    internal void Take()
    {
        ClaimedDays[CurrentDay - 1] = true;
        LastPresentDate = LastLoginDate;
        if (CurrentDay == Days)
        {
            (WeekStartDate, CurrentDay, ClaimedDays) = (LastLoginDate, 1, new bool[Days]);
        }
    }
}
