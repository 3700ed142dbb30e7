/*
 * Describes one step of an old quest, of which the migration keeps objectiveId, current and
 * isCompleted and leaves the rest behind.
 */
namespace Corvane.Game.Save.Records;

public sealed class SerializableQuestObjective
{
    /// <summary>
    /// Null becomes an empty id in the migration.
    /// </summary>
    public string? objectiveId;
    public string? locationName;
    public int type;
    public string? description;
    public string? targetType;
    public int current;
    public int required;
    public string? npcId;
    public string? npcName;
    public string? cutsceneId;
    public string? cutsceneName;
    public bool isCompleted;
    public bool hasWatched;
    public bool hasReached;
    public int requiredVehicleKind;
    public bool suppressEnemyEncounters;
    public bool hideDirectionIndicator;
    public bool hasSpokenTo;
}
