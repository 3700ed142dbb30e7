using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Quests;

/// <summary>
/// Stands before the quests: there are none until their manager comes. Its listeners hear everything in the order in
/// which they subscribed, and one that fails keeps nothing from the others. It also knows which quest the player follows.
/// </summary>
public sealed class QuestRegistry(Log log) : IQuestService
{
    private IQuestService? _implementation;
    private string _trackedQuestId = "";

    public event Action<RuntimeQuest>? QuestStarted;

    public event Action<RuntimeQuest>? QuestAvailable;

    public event Action<RuntimeQuest>? QuestCompleted;

    public event Action<RuntimeQuest>? QuestFailed;

    public event Action<string, string>? OnObjectiveUpdated;

    public event Action? OnQuestsLoadedFromSave;

    public event Action? OnActiveQuestsReset;

    public event Action? OnProgressReset;

    public event Action? OnTrackedQuestChanged;

    public void RegisterImplementation(IQuestService service)
    {
        _implementation = service;
        service.QuestStarted += quest => Tell(QuestStarted, listener => listener(quest));
        service.QuestAvailable += quest => Tell(QuestAvailable, listener => listener(quest));
        service.QuestCompleted += quest => Tell(QuestCompleted, listener => listener(quest));
        service.QuestFailed += quest => Tell(QuestFailed, listener => listener(quest));
        service.OnObjectiveUpdated += (questId, objectiveId) => Tell(OnObjectiveUpdated, listener => listener(questId, objectiveId));
        service.OnQuestsLoadedFromSave += () => Tell(OnQuestsLoadedFromSave, static listener => listener());
        service.OnActiveQuestsReset += () => Tell(OnActiveQuestsReset, static listener => listener());
        service.OnProgressReset += () => Tell(OnProgressReset, static listener => listener());
    }

    public void SetTrackedQuest(string? questId)
    {
        _trackedQuestId = questId ?? "";
        Tell(OnTrackedQuestChanged, static listener => listener());
    }

    public bool IsTrackedQuest(string questId) => _trackedQuestId.Length > 0 && _trackedQuestId == questId;

    /// <summary>The quest that display and arrow serve: the one that the player follows, else the first of the weightiest type.</summary>
    public RuntimeQuest? GetPriorityActiveQuest()
    {
        IReadOnlyList<RuntimeQuest> active = GetActiveQuests();
        if (_trackedQuestId.Length > 0 && (Find(active) ?? Find(GetAvailableQuests())) is { } tracked)
        {
            return tracked;
        }

        RuntimeQuest? first = null;
        for (int i = 0; i < active.Count; i++)
        {
            if (first == null || active[i].questType < first.questType)
            {
                first = active[i];
            }
        }

        return first;
    }

    public void Initialize() => _implementation?.Initialize();

    public void TriggerOnQuestsLoadedFromSave() => _implementation?.TriggerOnQuestsLoadedFromSave();

    public void InitializeQuest()
    {
        _trackedQuestId = "";
        _implementation?.InitializeQuest();
    }

    public void StartQuestsForArea(SpawnArea area) => _implementation?.StartQuestsForArea(area);

    public void StartQuest(string questId) => _implementation?.StartQuest(questId);

    public bool IsQuestActive(string questId) => _implementation?.IsQuestActive(questId) ?? false;

    public bool IsQuestCompleted(string questId) => _implementation?.IsQuestCompleted(questId) ?? false;

    public void CompleteQuest(RuntimeQuest quest) => _implementation?.CompleteQuest(quest);

    public void StartNextQuest(RuntimeQuest? current) => _implementation?.StartNextQuest(current);

    public void CompleteQuestById(string questId) => _implementation?.CompleteQuestById(questId);

    public void FailQuest(RuntimeQuest quest) => _implementation?.FailQuest(quest);

    public RuntimeQuest? GetQuest(string questId) => _implementation?.GetQuest(questId);

    public QuestSO? FindDefinition(string questId) => _implementation?.FindDefinition(questId);

    public void TryCompleteQuest(string questId) => _implementation?.TryCompleteQuest(questId);

    public void UpdateObjectiveProgress(string questId, string objectiveId, int amount) => _implementation?.UpdateObjectiveProgress(questId, objectiveId, amount);

    public void SetObjectiveCompleted(string questId, string objectiveId) => _implementation?.SetObjectiveCompleted(questId, objectiveId);

    public void OnRunningRaceWon() => _implementation?.OnRunningRaceWon();

    public void OnBoxingWon() => _implementation?.OnBoxingWon();

    public void OnBoxingTournamentWon() => _implementation?.OnBoxingTournamentWon();

    public void OnMusicWon() => _implementation?.OnMusicWon();

    public void OnSparringWon() => _implementation?.OnSparringWon();

    public void OnCashierShiftWon() => _implementation?.OnCashierShiftWon();

    public void OnItemPurchased(string itemId) => _implementation?.OnItemPurchased(itemId);

    public void OnGangFightWon() => _implementation?.OnGangFightWon();

    public void OnAllyRecruited(string npcId) => _implementation?.OnAllyRecruited(npcId);

    public void OnRelationshipStageReached(string npcId, int stage) => _implementation?.OnRelationshipStageReached(npcId, stage);

    public void OnCostumeEquipped(string itemId) => _implementation?.OnCostumeEquipped(itemId);

    public void OnCutsceneWatched(string cutsceneId) => _implementation?.OnCutsceneWatched(cutsceneId);

    public IReadOnlyList<RuntimeQuest> GetAvailableQuests() => _implementation?.GetAvailableQuests() ?? [];

    public IReadOnlyList<RuntimeQuest> GetActiveQuests() => _implementation?.GetActiveQuests() ?? [];

    public IReadOnlyList<RuntimeQuest> GetCompletedQuests() => _implementation?.GetCompletedQuests() ?? [];

    public IReadOnlyList<RuntimeQuest> GetFailedQuests() => _implementation?.GetFailedQuests() ?? [];

    public void ResetAllActiveQuestProgress() => _implementation?.ResetAllActiveQuestProgress();

    public void ClearAllQuests()
    {
        _trackedQuestId = "";
        _implementation?.ClearAllQuests();
    }

    public void RegisterQuestFromSave(RuntimeQuest quest, QuestStatus status) => _implementation?.RegisterQuestFromSave(quest, status);

    public bool IsSideQuestAvailable(string questId) => _implementation?.IsSideQuestAvailable(questId) ?? false;

    public void StartSideQuest(string questId) => _implementation?.StartSideQuest(questId);

    public void RegisterDailyQuest(RuntimeQuest quest) => _implementation?.RegisterDailyQuest(quest);

    public void UnregisterDailyQuest(string questId) => _implementation?.UnregisterDailyQuest(questId);

    public string? GetTimeRequirementGateText(RuntimeQuest? quest) => _implementation?.GetTimeRequirementGateText(quest);

    private RuntimeQuest? Find(IReadOnlyList<RuntimeQuest> quests)
    {
        for (int i = 0; i < quests.Count; i++)
        {
            if (quests[i].questId == _trackedQuestId)
            {
                return quests[i];
            }
        }

        return null;
    }

    private void Tell<T>(T? listeners, Action<T> call) where T : Delegate
    {
        foreach (T listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                call(listener);
            }
            catch (Exception failure)
            {
                log.Error($"[QuestRegistry] {listener.Method.DeclaringType?.Name}.{listener.Method.Name} failed: {failure}");
            }
        }
    }
}
