using Corvane.Game.Core;

namespace Corvane.Game.Quests;

/// <summary>Everything that the rest of the game asks of quests and tells them.</summary>
public interface IQuestService
{
    event Action<RuntimeQuest>? QuestStarted;

    event Action<RuntimeQuest>? QuestAvailable;

    event Action<RuntimeQuest>? QuestCompleted;

    event Action<RuntimeQuest>? QuestFailed;

    /// <summary>With the ids of the quest and of its step.</summary>
    event Action<string, string>? OnObjectiveUpdated;

    event Action? OnQuestsLoadedFromSave;

    /// <summary>What is shown of the quests may have changed as a whole: their language, or their progress after a defeat.</summary>
    event Action? OnActiveQuestsReset;

    /// <summary>Steps under way begin again after a defeat. <see cref="OnActiveQuestsReset"/> follows.</summary>
    event Action? OnProgressReset;

    void Initialize();

    void TriggerOnQuestsLoadedFromSave();

    /// <summary>Drops everything and begins the story.</summary>
    void InitializeQuest();

    /// <summary>Offers the side quests of an area.</summary>
    void StartQuestsForArea(SpawnArea area);

    void StartQuest(string questId);

    bool IsQuestActive(string questId);

    bool IsQuestCompleted(string questId);

    void CompleteQuest(RuntimeQuest quest);

    /// <summary>Goes on with the story behind a finished quest.</summary>
    void StartNextQuest(RuntimeQuest? current);

    /// <summary>Ends a running quest as done, whatever its steps say.</summary>
    void CompleteQuestById(string questId);

    void FailQuest(RuntimeQuest quest);

    RuntimeQuest? GetQuest(string questId);

    /// <summary>The quest as it is written, be it in play or not.</summary>
    QuestSO? FindDefinition(string questId);

    void TryCompleteQuest(string questId);

    void UpdateObjectiveProgress(string questId, string objectiveId, int amount);

    void SetObjectiveCompleted(string questId, string objectiveId);

    void OnRunningRaceWon();

    void OnBoxingWon();

    void OnBoxingTournamentWon();

    void OnMusicWon();

    void OnSparringWon();

    void OnCashierShiftWon();

    void OnItemPurchased(string itemId);

    void OnGangFightWon();

    void OnAllyRecruited(string npcId);

    /// <param name="stage">The number of the relationship's stage.</param>
    void OnRelationshipStageReached(string npcId, int stage);

    void OnCutsceneWatched(string cutsceneId);

    IReadOnlyList<RuntimeQuest> GetAvailableQuests();

    /// <summary>A list of its own, which stays as it is while quests end.</summary>
    IReadOnlyList<RuntimeQuest> GetActiveQuests();

    IReadOnlyList<RuntimeQuest> GetCompletedQuests();

    IReadOnlyList<RuntimeQuest> GetFailedQuests();

    /// <summary>After a defeat: running quests repeat their step, and a story quest that failed begins again.</summary>
    void ResetAllActiveQuestProgress();

    void ClearAllQuests();

    void RegisterQuestFromSave(RuntimeQuest quest, QuestStatus status);

    bool IsSideQuestAvailable(string questId);

    void StartSideQuest(string questId);

    void RegisterDailyQuest(RuntimeQuest quest);

    void UnregisterDailyQuest(string questId);

    /// <summary>The days and hours that the quest waits for; nothing when it can go on now.</summary>
    string? GetTimeRequirementGateText(RuntimeQuest? quest);
}
