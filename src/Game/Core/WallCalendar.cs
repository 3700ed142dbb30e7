using System.Globalization;

namespace Corvane.Game.Core;

/// <summary>
/// What comes once a day by the calendar on the wall comes once with each of its days. Whoever sets his computer's clock back has had
/// that day; and a clock that was ahead for a while has used up only what it showed.
/// </summary>
public static class WallCalendar
{
    private const string Format = "yyyy-MM-dd";

    /// <summary>So many days are remembered. Of what lies before them it counts as had, unless that is so long ago that they were a mistake.</summary>
    private const int Remembers = 8, Mistaken = 14;

    /// <summary>A day as saved games keep it.</summary>
    public static string Write(DateTime day) => day.ToString(Format, CultureInfo.InvariantCulture);

    /// <summary>Whether a saved game has any day there.</summary>
    public static bool IsRead(string? had) => Read(had).Count > 0;

    /// <param name="had">The days that somebody has had, as saved games keep them: the last one last.</param>
    public static bool Has(string? had, DateTime day) => Read(had).Contains(day.Date);

    /// <summary>When the next day begins that he hasn't had; that has come already if this one is new.</summary>
    public static DateTime Next(string? had, DateTime now)
    {
        List<DateTime> days = Read(had);
        DateTime next = now.Date;
        while (days.Contains(next) || (days.Count > 0 && next < days.Min() && next.AddDays(Mistaken) >= days.Min()))
        {
            next = next.AddDays(1);
        }

        return next;
    }

    /// <summary>The same days with this one, if it was new.</summary>
    public static string With(string? had, DateTime now) =>
        Next(had, now) > now ? had! : string.Join(' ', Read(had).TakeLast(Remembers - 1).Append(now.Date).Select(Write));

    private static List<DateTime> Read(string? had)
    {
        var days = new List<DateTime>();
        foreach (string word in (had ?? "").Split(' '))
        {
            if (DateTime.TryParseExact(word, Format, CultureInfo.InvariantCulture, DateTimeStyles.None, out DateTime day))
            {
                days.Add(day);
            }
        }

        return days;
    }
}
