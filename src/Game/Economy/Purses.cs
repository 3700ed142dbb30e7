using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Economy;

/// <summary>What can be earned again and again comes out of a purse, and the purse gets empty.</summary>
public sealed class Purses(SaveSystemManager saves, TimeManager time, Calendar calendar)
{
    /// <summary>The most that a day at the till pays, and on how many of the game's days, by the calendar on the wall.</summary>
    public const int DailyWage = 1_000, PaidDays = 3;

    /// <summary>What the till still pays on this day of the game.</summary>
    public int WageLeft => Record is not { } record || time.CurrentDay > record.tillDay ? HasPaidDays ? 0 : DailyWage : Math.Max(0, DailyWage - record.tillWage);

    /// <summary>Whether another day of the game brings nothing before the calendar on the wall shows another one, too.</summary>
    public bool HasPaidDays => Record is { } record && !IsNewDay(record.tillDate) && record.tillDays >= PaidDays;

    private SaveModule_Daily? Record => saves.GetSaveData()?.Daily;

    /// <param name="day">The one on which the shift began.</param>
    /// <param name="wage">All that this day has paid.</param>
    public void NoteWage(int day, int wage)
    {
        if (Record is not { } record || (day != record.tillDay && wage == 0))
        {
            return;
        }

        if (day != record.tillDay)
        {
            (record.tillDays, record.tillDate) = IsNewDay(record.tillDate) ? (1, WallCalendar.Write(calendar.LocalNow)) : (record.tillDays + 1, record.tillDate);
        }

        (record.tillDay, record.tillWage) = (day, wage);
    }

    /// <summary>Whether there is still a purse for the title of the ring, by the calendar on the wall.</summary>
    public bool HasTitle => IsNewDay(Record?.titleDate);

    public void TakeTitle() => Record?.titleDate = WallCalendar.Write(calendar.LocalNow);

    private bool IsNewDay(string? latest) => calendar.LocalNow >= WallCalendar.After(latest);
}
