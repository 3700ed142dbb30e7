using Corvane.Engine.Localisation;

namespace Corvane.Game.Core;

/// <summary>From the number of a day to its weekday, and from weekdays to words.</summary>
public static class Weekdays
{
    private static readonly DayFlags[] s_week =
        [DayFlags.Monday, DayFlags.Tuesday, DayFlags.Wednesday, DayFlags.Thursday, DayFlags.Friday, DayFlags.Saturday, DayFlags.Sunday];

    /// <summary>Day 1 is a Monday.</summary>
    public static DayFlags FromDayNumber(int day) => s_week[((day - 1) % 7 + 7) % 7];

    /// <summary>Whether today is among the wanted days; no wish fits every day.</summary>
    public static bool Matches(DayFlags requirement, DayFlags today) => requirement == DayFlags.None || (requirement & today) != 0;

    /// <summary>The days in words; nothing for none and for all.</summary>
    public static string? GetDisplayLabel(DayFlags days, Texts texts) => days switch
    {
        DayFlags.None or DayFlags.AllDays => null,
        DayFlags.Weekdays or DayFlags.Weekend => NameOf(days, texts),
        _ => string.Join(", ", s_week.Where(day => (days & day) != 0).Select(day => NameOf(day, texts))),
    };

    private static string NameOf(DayFlags day, Texts texts) => texts.Get("DAY_" + day.ToString().ToUpperInvariant(), fallback: day.ToString());
}
