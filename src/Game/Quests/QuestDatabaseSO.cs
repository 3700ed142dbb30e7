using Corvane.Engine.Content;

namespace Corvane.Game.Quests;

/// <summary>A list of quests, found by their ids.</summary>
public sealed class QuestDatabaseSO : Asset
{
    public List<QuestSO?> allQuests = [];

    /// <summary>Whether each leads to the next one. What isn't to be played yet ends the story.</summary>
    public bool isStory;

    private Dictionary<string, QuestSO>? _questLookup;

    public IReadOnlyList<QuestSO?> AllQuests => allQuests;

    public int Count => allQuests.Count;

    public QuestSO? GetQuestById(string? questId) =>
        string.IsNullOrEmpty(questId) ? null : (_questLookup ??= BuildLookup()).GetValueOrDefault(questId);

    public QuestSO? GetQuestByIndex(int index) => index < 0 || index >= Count ? null : allQuests[index];

    protected override void OnLoaded()
    {
        _questLookup = null;
        for (int i = 1; i < Count && isStory; i++)
        {
            if (allQuests[i - 1] is { } before)
            {
                before.FollowedBy = allQuests[i] is { comingSoon: false } next ? next.questId : "";
            }
        }
    }

    /// <summary>Of two quests with one id the first counts; the content check refuses the second.</summary>
    private Dictionary<string, QuestSO> BuildLookup()
    {
        var lookup = new Dictionary<string, QuestSO>(allQuests.Count);
        foreach (QuestSO? quest in allQuests)
        {
            if (!string.IsNullOrEmpty(quest?.questId))
            {
                lookup.TryAdd(quest.questId, quest);
            }
        }

        return lookup;
    }
}
