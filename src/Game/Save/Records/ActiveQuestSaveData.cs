namespace Corvane.Game.Save.Records;

/// <summary>A running quest, as slots keep it.</summary>
public sealed class ActiveQuestSaveData
{
    public string questId = "";
    public List<QuestObjectiveProgress> objectiveProgress = [];
}
