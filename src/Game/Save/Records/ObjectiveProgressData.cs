/*
 * Holds one objective's state in QuestProgressData; MigrateQuestList fills it from older quests.
 */
namespace Corvane.Game.Save.Records;

public sealed class ObjectiveProgressData
{
    public string objectiveId = "";
    public int currentAmount;
    public bool isCompleted;
}
