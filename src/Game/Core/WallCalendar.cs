using System.Globalization;

namespace Corvane.Game.Core;

/// <summary>
/// What comes once a day by the calendar on the wall comes with a later day than ever before in that game: whoever sets his
/// computer's clock back has had that day.
/// </summary>
public static class WallCalendar
{
    private const string Format = "yyyy-MM-dd";

    /// <summary>A day as saved games keep it.</summary>
    public static string Write(DateTime day) => day.ToString(Format, CultureInfo.InvariantCulture);

    /// <summary>When the next day begins after the latest one that a saved game has seen; at once for a day that can't be read.</summary>
    public static DateTime After(string? latest) =>
        DateTime.TryParseExact(latest, Format, CultureInfo.InvariantCulture, DateTimeStyles.None, out DateTime day) && day < DateTime.MaxValue.Date ? day.AddDays(1) : DateTime.MinValue;
}
