using Corvane.Engine.Content;

namespace Corvane.Game.Quests;

/// <summary>A list of quests, found by their ids.</summary>
public sealed class QuestDatabaseSO : Asset, IChecked
{
    public List<QuestSO?> allQuests = [];

    private Dictionary<string, QuestSO>? _questLookup;

    public IReadOnlyList<QuestSO?> AllQuests => allQuests;

    public int Count => allQuests.Count;

    public QuestSO? GetQuestById(string? questId) =>
        string.IsNullOrEmpty(questId) ? null : (_questLookup ??= BuildLookup()).GetValueOrDefault(questId);

    public QuestSO? GetQuestByIndex(int index) => index < 0 || index >= Count ? null : allQuests[index];

    public void Check(IContentCheck check)
    {
        foreach (QuestSO quest in allQuests.OfType<QuestSO>())
        {
            if (quest.nextQuestId.Length > 0 && GetQuestById(quest.nextQuestId) == null)
            {
                check.Mistake($"{quest.questId} leads to '{quest.nextQuestId}', which is not in this list");
            }
        }
    }

    protected override void OnLoaded() => _questLookup = null;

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
