using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Daily;

/// <summary>Everything that a day can bring.</summary>
public sealed class DailyQuestPoolSO : Asset
{
    public List<DailyQuestEntry> entries = [];

    public List<DailyQuestEntry> GetEntriesForLevel(int playerLevel) => entries.FindAll(entry => entry.quest is { comingSoon: false }
        && entry.minPlayerLevel <= Math.Max(0, playerLevel) && (entry.maxPlayerLevel <= 0 || entry.maxPlayerLevel >= playerLevel));

    public QuestSO? Find(string questId) => entries.Find(entry => entry.quest?.questId == questId)?.quest;
}

public sealed class DailyQuestEntry
{
    [MustBeSet] public QuestSO? quest;

    /// <summary>What sort of quest it is; a day rarely brings two of one sort.</summary>
    public string poolTag = "combat";
    public float weight = 1f;
    public int minPlayerLevel;

    /// <summary>0 for no end.</summary>
    public int maxPlayerLevel;
}
