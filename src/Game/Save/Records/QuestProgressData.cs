namespace Corvane.Game.Save.Records;

/// <summary>A quest's progress as daily quests keep it.</summary>
public sealed class QuestProgressData
{
    public string questId = "";
    public int status;
    public ObjectiveProgressData[] objectiveProgress = [];
}
