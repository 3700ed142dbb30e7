using System.Globalization;

namespace Corvane.Game.Save.Records;

/// <summary>What belongs to the day of the save.</summary>
public sealed class SaveModule_Daily
{
    public string? saveTimestamp = DateTime.UtcNow.ToString(SaveData.TimestampFormat, CultureInfo.InvariantCulture);
    public string? dailyQuestResetDate = "";
    public List<string> activeDailyQuestIds = [];
    public List<QuestProgressData> dailyQuestProgress = [];
    public int dailyRerollsUsed;
    public int dailyTokens;
    public List<string> previousDayDailyIds = [];
    public int dailyCompletionCount;

    /// <summary>The id of each daily quest as often as it was done, up to three times; the next time is another one.</summary>
    public List<string> doneDailyIds = [];

    /// <summary>The day of the calendar on the wall that has paid its bonus.</summary>
    public string dailyBonusDate = "";

    /// <summary>The day of the calendar on the wall to which the friendly matches belong.</summary>
    public string sparringDate = "";
    public int sparringMatches;

    /// <summary>The last present from the fridge that this game was paid.</summary>
    public string present = "";

    /// <summary>The last day of the game's own calendar on which the player took up a challenge in the street, and how many.</summary>
    public int challengeDay;
    public int challenges;

    /// <summary>The last day of the game's own calendar whose paper was paid.</summary>
    public int examDay;

    /// <summary>The day of the calendar on the wall on which a paper was paid last, and on how many of the game's days.</summary>
    public string examDate = "";
    public int examDays;

    /// <summary>The last of those days on which the player learnt something from whoever trains in the street.</summary>
    public int trainingDay;

    /// <summary>The last of those days on which the till paid, and what it paid then.</summary>
    public int tillDay;
    public int tillWage;

    /// <summary>The day of the calendar on the wall on which the till paid last, and on how many of the game's days.</summary>
    public string tillDate = "";
    public int tillDays;

    /// <summary>The day of the calendar on the wall whose purse for the title of the ring is gone.</summary>
    public string titleDate = "";
}
