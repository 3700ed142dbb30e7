namespace Corvane.Game.Save;

/// <summary>What belongs to the day of the save rather than to one of the five modules.</summary>
public sealed class SaveModule_Daily
{
    public string? saveTimestamp = "";
    public string? dailyQuestResetDate = "";
    public List<string>? activeDailyQuestIds = [];
    public List<QuestProgressData>? dailyQuestProgress = [];
    public int dailyRerollsUsed;
    public int dailyTokens;
    public List<string>? previousDayDailyIds = [];
    public int dailyCompletionCount;
}
