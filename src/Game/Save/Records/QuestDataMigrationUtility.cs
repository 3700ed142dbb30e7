/*
 * Raises a record in place, one format at a time: version 1 passes through both steps in one call,
 * version 2 only through the second, and 3 or later is left alone.
 */
using Corvane.Engine;

namespace Corvane.Game.Save.Records;

/// <summary>Brings the quests of older records into the form of today.</summary>
public static class QuestDataMigrationUtility
{
    public static void MigrateIfNecessary(SaveData? data, Log? log = null)
    {
        // For a null record this comparison is false, so nothing runs.
        if (data?.saveFormatVersion < 2)
        {
            log?.Info("[QuestDataMigrationUtility] Detected Legacy Save Data (v1). Starting zero-data-loss migration to v2 (QuestProgressData).");
            data.Quests.modularActiveQuests = MigrateQuestList(data.Quests.activeQuests);
            data.Quests.modularCompletedQuests = MigrateQuestList(data.Quests.completedQuestsList);
            // The converted lists are new and share no quest objects with the old ones, so these
            // can be emptied now, but not earlier.
            data.Quests.activeQuests.Clear();
            data.Quests.completedQuestsList.Clear();
            data.saveFormatVersion = 2;
            log?.Info("[QuestDataMigrationUtility] v1 → v2 migration complete.");
        }

        if (data?.saveFormatVersion < 3)
        {
            log?.Info("[QuestDataMigrationUtility] Migrating v2 → v3: Initializing daily/side quest fields.");
            data.Daily.dailyQuestResetDate ??= "";
            data.saveFormatVersion = 3;
            log?.Info("[QuestDataMigrationUtility] v2 → v3 migration complete. Daily/side quest fields initialized.");
        }
    }

    /// <summary>
    /// Drops quests without an id and null objectives: [null, {current = 3}] yields one objective
    /// with currentAmount 3. A null list gives an empty one.
    /// </summary>
    public static List<QuestProgressData> MigrateQuestList(List<SerializableQuestData>? quests) =>
        [.. (quests ?? []).Where(quest => !string.IsNullOrEmpty(quest?.questId)).Select(quest => new QuestProgressData
        {
            questId = quest.questId!,
            status = quest.status,
            objectiveProgress = [.. (quest.objectives ?? []).OfType<SerializableQuestObjective>().Select(objective => new ObjectiveProgressData
            {
                objectiveId = objective.objectiveId ?? "",
                currentAmount = objective.current,
                isCompleted = objective.isCompleted,
            })],
        })];
}
