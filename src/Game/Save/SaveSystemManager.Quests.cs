/*
 * Carries quests between the quest manager and a slot's record. UpdateQuestData fills the record
 * when a game is saved. ApplyQuestData goes the other way: it empties the manager, then registers
 * completed, failed and active quests through Register, which rebuilds each from its definition.
 * ResumeStory comes last, because it reads those lists from the manager to find the main quest to
 * go on with.
 */
using Corvane.Engine;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>The quests of a slot.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>Follows the story past quests that are done; a chain that runs in a circle ends.</summary>
    private const int LongestStory = 10_000;

    [Inject] private QuestManager _quests = null!;

    public void UpdateQuestData(int slot)
    {
        SaveData record = _slotSaveData[slot];

        // Daily quests have fields of their own.
        record.Quests.activeQuestsProgress = [.. _quests.GetActiveQuests().Where(quest => quest.questType != QuestType.Daily).Select(quest => quest.ToSave())];
        // Ids are enough here, since Register completes all steps of a completed quest. Active and
        // failed quests keep their progress.
        record.Quests.completedQuestIds = [.. _quests.GetCompletedQuests().Where(quest => quest.questType != QuestType.Daily).Select(quest => quest.questId)];
        record.Quests.failedQuestsProgress = [.. _quests.GetFailedQuests().Where(quest => quest.questType != QuestType.Daily).Select(quest => quest.ToSave())];
        // ApplyQuestData falls back to these older lists when the newer ones are empty. Left
        // filled, activeQuests would bring old quests back once the player has no active quest
        // left.
        record.Quests.activeQuests.Clear();
        record.Quests.completedQuestsList.Clear();
        // Without a daily quest manager in the world, the record keeps the daily values it had.
        World.Find<DailyQuestManager>()?.Store(record.Daily);
    }

    /// <summary>Listeners hear of it before the last game's quests go, and again when the slot's own are there.</summary>
    public void ApplyQuestData(int slot)
    {
        SaveData record = _slotSaveData[slot];
        _quests.TriggerOnQuestsLoadedFromSave();
        _quests.ClearAllQuests();
        // One entry in the newer list is enough for the older forms to be ignored; the two are not
        // merged.
        IEnumerable<string> completed = record.Quests.completedQuestIds.Count > 0
            ? record.Quests.completedQuestIds
            : FromOlder(record.Quests.completedQuestsList, record.Quests.modularCompletedQuests).Select(saved => saved.questId);
        foreach (string questId in completed)
        {
            Register(new ActiveQuestSaveData { questId = questId }, QuestStatus.Completed);
        }

        foreach (ActiveQuestSaveData saved in record.Quests.failedQuestsProgress)
        {
            Register(saved, QuestStatus.Failed);
        }

        // What a new day can bring depends on what is done.
        World.Find<DailyQuestManager>()?.Initialize(record.Daily);
        // Where both older forms hold the same quest, FromOlder keeps the entry from the whole
        // list, which comes first.
        List<ActiveQuestSaveData> active = record.Quests.activeQuestsProgress.Count > 0 ? record.Quests.activeQuestsProgress : FromOlder(record.Quests.activeQuests, record.Quests.modularActiveQuests);
        foreach (ActiveQuestSaveData saved in active)
        {
            Register(saved, QuestStatus.Active);
        }

        ResumeStory();
        _quests.TriggerOnQuestsLoadedFromSave();
    }

    /// <summary>
    /// The definition decides which steps a quest has, and the save only adds progress. A saved
    /// step that the definition lacks is passed over, and a step missing from the save stays as
    /// FromDefinition made it.
    /// </summary>
    private void Register(ActiveQuestSaveData saved, QuestStatus status, bool isLost = false)
    {
        if (_quests.FindDefinition(saved.questId) is not { } definition)
        {
            Log.Warning($"[SaveSystemManager] The saved quest '{saved.questId}' no longer exists.");
            return;
        }

        RuntimeQuest quest = RuntimeQuest.FromDefinition(definition, Host.Texts);
        foreach (QuestObjectiveProgress step in saved.objectiveProgress)
        {
            quest.GetObjective(step.objectiveId)?.Restore(step.current, step.isCompleted);
        }

        if (status == QuestStatus.Completed)
        {
            quest.objectives.ForEach(static step => step.Complete());
        }

        quest.PassNewSteps();
        // ResumeStory alone asks for this, when it takes up a failed main quest again. The reset
        // works on restored progress, so it has to follow the loop above.
        if (isLost)
        {
            quest.ResetProgress();
        }

        _quests.RegisterQuestFromSave(quest, status);
    }

    /// <summary>A slot always has a story to go on with: one that failed goes on with what was lost, else the next after the last that is done.</summary>
    private void ResumeStory()
    {
        IReadOnlyList<RuntimeQuest> active = _quests.GetActiveQuests();
        if (active.Any(quest => quest.questType == QuestType.Main))
        {
            return;
        }

        IReadOnlyList<RuntimeQuest> completed = _quests.GetCompletedQuests();
        // The main quest that failed last goes before the successor of the one completed last.
        RuntimeQuest? lost = _quests.GetFailedQuests().LastOrDefault(quest => quest.questType == QuestType.Main);
        string? next = lost?.questId ?? completed.LastOrDefault(quest => quest.questType == QuestType.Main)?.nextQuestId;
        // If q1 was completed last and leads to q2, which is done as well, next moves on to the
        // successor of q2. A missing definition makes next null, which ends the search.
        for (int step = 0; step < LongestStory && completed.Any(quest => quest.questId == next); step++)
        {
            next = _quests.FindDefinition(next!)?.GetNextQuestId();
        }

        // With nothing completed and no failed main quest, the story starts from its beginning. If
        // the chain has ended, or next is still a completed quest after going round in a circle,
        // no quest is activated.
        if (completed.Count == 0 && next == null)
        {
            _quests.InitializeQuest();
        }
        else if (!string.IsNullOrEmpty(next) && completed.All(quest => quest.questId != next))
        {
            Debug($"Resume: activating main quest '{next}'.");
            // The failed quest's progress is used only if next is still that quest. If it is also
            // among the completed ones, the loop has moved past it, and its successor starts with
            // an empty entry.
            Register(lost?.questId == next ? lost!.ToSave() : new ActiveQuestSaveData { questId = next }, QuestStatus.Active, lost?.questId == next);
        }
    }

    /// <summary>Slots of earlier versions kept quests in two other forms.</summary>
    private static List<ActiveQuestSaveData> FromOlder(List<SerializableQuestData> whole, List<QuestProgressData> modular) =>
        [.. QuestDataMigrationUtility.MigrateQuestList(whole).Concat(modular).DistinctBy(quest => quest.questId).Select(quest => new ActiveQuestSaveData
        {
            questId = quest.questId,
            objectiveProgress = [.. quest.objectiveProgress.Select(step => new QuestObjectiveProgress
            {
                objectiveId = step.objectiveId,
                current = step.currentAmount,
                isCompleted = step.isCompleted,
            })],
        })];
}
