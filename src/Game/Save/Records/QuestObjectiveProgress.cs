/*
 * Holds one objective's count and flags for ActiveQuestSaveData, named by its objectiveId.
 */
namespace Corvane.Game.Save.Records;

public sealed class QuestObjectiveProgress
{
    public string objectiveId = "";
    public int current;
    public bool isCompleted;
    public bool hasWatched;
    public bool hasReached;
    public bool hasSpokenTo;
}
