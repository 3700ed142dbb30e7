/*
 * Keeps how far one objective of a QuestProgressData has come.
 */
namespace Corvane.Game.Save;

public sealed class ObjectiveProgressData
{
    public string objectiveId = "";
    public int currentAmount;
    public bool isCompleted;
}
