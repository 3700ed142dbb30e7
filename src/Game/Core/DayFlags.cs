/*
 * Keeps a set of weekdays in seven bits; Weekdays is 1+2+4+8+16 = 31.
 */
namespace Corvane.Game.Core;

/// <summary>A set of weekdays.</summary>
[Flags]
public enum DayFlags
{
    None = 0,
    Monday = 1,
    Tuesday = 2,
    Wednesday = 4,
    Thursday = 8,
    Friday = 16,
    Saturday = 32,
    Sunday = 64,
    Weekdays = 31,
    Weekend = 96,
    AllDays = 127,
}
