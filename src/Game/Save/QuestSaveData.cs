namespace Corvane.Game.Save;

/// <summary>A running quest, as slots keep it.</summary>
public sealed class ActiveQuestSaveData
{
    public string questId = "";
    public List<QuestObjectiveProgress> objectiveProgress = [];
}

public sealed class QuestObjectiveProgress
{
    public string objectiveId = "";
    public int current;
    public bool isCompleted;
    public bool hasWatched;
    public bool hasReached;
    public bool hasSpokenTo;
}

/// <summary>A quest's progress as daily quests keep it.</summary>
public sealed class QuestProgressData
{
    public string questId = "";
    public int status;
    public ObjectiveProgressData[] objectiveProgress = [];
}

public sealed class ObjectiveProgressData
{
    public string objectiveId = "";
    public int currentAmount;
    public bool isCompleted;
}
