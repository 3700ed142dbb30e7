using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Economy;

/// <summary>
/// What can be earned again and again comes out of a purse, and the purse gets empty. Work fills it for each day of the game, but
/// nobody gets rich by going to bed: it does so three times, until the calendar on the wall shows another day, too.
/// </summary>
public sealed class Purses(SaveSystemManager saves, TimeManager time, Calendar calendar)
{
    /// <summary>The most that a day at the till pays, and for how many of the game's days there are wages.</summary>
    public const int DailyWage = 1_000, PaidDays = 3;

    /// <summary>What the till still pays on this day of the game.</summary>
    public int WageLeft => Record is { } record && time.CurrentDay <= record.tillDay ? Math.Max(0, DailyWage - record.tillWage) : HasPaidDays ? 0 : DailyWage;

    /// <summary>Whether also tomorrow brings nothing at the till, as long as it is the same day on the wall.</summary>
    public bool HasPaidDays => Record is { } record && IsUsedUp(record.tillDate, record.tillDays);

    /// <summary>Whether there is still a purse for the title of the ring, by the calendar on the wall.</summary>
    public bool HasTitle => IsNewDay(Record?.titleDate);

    private SaveModule_Daily? Record => saves.GetSaveData()?.Daily;

    /// <param name="day">The one on which the shift began.</param>
    /// <param name="wage">All that this day has paid.</param>
    public void NoteWage(int day, int wage)
    {
        if (Record is not { } record || (day != record.tillDay && (wage == 0 || HasPaidDays)))
        {
            return;
        }

        if (day != record.tillDay)
        {
            CountDay(ref record.tillDate, ref record.tillDays);
        }

        (record.tillDay, record.tillWage) = (day, wage);
    }

    /// <summary>A paper a day is paid.</summary>
    /// <returns>Whether this one is.</returns>
    public bool TakePaper()
    {
        if (Record is not { } record || time.CurrentDay <= record.examDay || IsUsedUp(record.examDate, record.examDays))
        {
            return false;
        }

        record.examDay = time.CurrentDay;
        CountDay(ref record.examDate, ref record.examDays);
        return true;
    }

    public void TakeTitle()
    {
        if (Record is { } record)
        {
            record.titleDate = WallCalendar.With(record.titleDate, calendar.LocalNow);
        }
    }

    private void CountDay(ref string date, ref int days) => (days, date) = IsNewDay(date) ? (1, WallCalendar.With(date, calendar.LocalNow)) : (days + 1, date);

    private bool IsUsedUp(string date, int days) => !IsNewDay(date) && days >= PaidDays;

    private bool IsNewDay(string? had) => calendar.LocalNow >= WallCalendar.Next(had, calendar.LocalNow);
}
