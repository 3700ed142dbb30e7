/*
 * Describes an old quest in full, with its texts, cutscenes and places. QuestDataMigrationUtility
 * carries over only questId, status and the objectives.
 */
namespace Corvane.Game.Save.Records;

/// <summary>A whole quest as the first version of the slot files kept it.</summary>
public sealed class SerializableQuestData
{
    /// <summary>
    /// A quest with a null or empty id is dropped by the migration.
    /// </summary>
    public string? questId;
    public string? title;
    public string? description;
    public bool openingCutscene;
    public bool endingCutscene;
    public string? cutsceneOpeningName;
    public string? cutsceneEndingName;
    public int questType;
    public int status;
    /// <summary>
    /// The migration reads null as no objectives and skips null entries.
    /// </summary>
    public List<SerializableQuestObjective?>? objectives = [];
    public SerializableQuestReward? reward;
    public int questLocation;
    public string? nextQuestId;
    public string? questObject;
    public int primaryQuestObjectPhysicalScene;
    public string? primaryQuestObjectPhysicalSceneName;
    public bool forceCombatMode;
    public bool startQuestAfterCutscene;
    public string? requiredCharacterAssetPath;
    public int requiredCharacterArea;
    public bool switchSceneAfterComplete;
    public string? targetSceneAssetPath;
}
