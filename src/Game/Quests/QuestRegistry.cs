/*
 * Forwards quest calls to the current service and, while there is none, does nothing or answers
 * with null, false or an empty list. Connect subscribes to the service's events and passes each on
 * through Tell to the event of the same name here, so listeners can subscribe before any service
 * exists. The id of the followed quest is kept here and not in the service: SetTrackedQuest,
 * InitializeQuest and ClearAllQuests write it, IsTrackedQuest and GetPriorityActiveQuest read it.
 */
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Quests;

/// <summary>
/// Stands before the quests: there are none until their manager comes. Its listeners hear everything in the order in
/// which they subscribed, and one that fails keeps nothing from the others. It also knows which quest the player follows.
/// </summary>
public sealed class QuestRegistry(Log log) : Registry<IQuestService>, IQuestService
{
    /// <summary>
    /// Empty while no quest is followed. The id isn't checked against the quests, so it may name
    /// one that is neither active nor available; GetPriorityActiveQuest then chooses by type.
    /// </summary>
    private string _trackedQuestId = "";

    public event Action<RuntimeQuest>? QuestStarted;

    public event Action<RuntimeQuest>? QuestAvailable;

    public event Action<RuntimeQuest>? QuestCompleted;

    public event Action<RuntimeQuest>? QuestFailed;

    public event Action<string, string>? OnObjectiveUpdated;

    public event Action? OnQuestsLoadedFromSave;

    public event Action? OnActiveQuestsReset;

    public event Action? OnProgressReset;

    /// <summary>
    /// Raised by SetTrackedQuest, where the other events are passed on from the service.
    /// </summary>
    public event Action? OnTrackedQuestChanged;

    /// <summary>
    /// Null ends the following. The id is stored before the listeners are told, so one that asks
    /// IsTrackedQuest gets the new answer. They are told even when the id is the same as before.
    /// </summary>
    public void SetTrackedQuest(string? questId)
    {
        _trackedQuestId = questId ?? "";
        Tell(OnTrackedQuestChanged, static listener => listener());
    }

    /// <summary>
    /// The length check keeps an empty questId from matching while nothing is followed.
    /// </summary>
    public bool IsTrackedQuest(string questId) => _trackedQuestId.Length > 0 && _trackedQuestId == questId;

    /// <summary>The quest that display and arrow serve: the one that the player follows, else the first of the weightiest type.</summary>
    public RuntimeQuest? GetPriorityActiveQuest()
    {
        IReadOnlyList<RuntimeQuest> active = GetActiveQuests();
        // Active quests are searched before available ones, so a followed quest that is only on
        // offer still wins over every active one. An id found in neither list falls through to the
        // choice by type.
        if (_trackedQuestId.Length > 0 && (Find(active) ?? Find(GetAvailableQuests())) is { } tracked)
        {
            return tracked;
        }

        RuntimeQuest? first = null;
        for (int i = 0; i < active.Count; i++)
        {
            // A lower QuestType value weighs more, Main (0) before Side (1) before Daily (2), so
            // renumbering that enum changes the choice. The strict comparison keeps the earlier
            // quest on a tie: Side, Main, Main gives the second entry. With no active quest the
            // result is null.
            if (first == null || active[i].questType < first.questType)
            {
                first = active[i];
            }
        }

        return first;
    }

    public void Initialize() => Service?.Initialize();

    /// <summary>
    /// Raises nothing here itself: listeners of this class hear of it when the service raises its
    /// own OnQuestsLoadedFromSave, which Connect passes on.
    /// </summary>
    public void TriggerOnQuestsLoadedFromSave() => Service?.TriggerOnQuestsLoadedFromSave();

    public void InitializeQuest()
    {
        // Cleared before the service is called, so whatever it raises meanwhile finds no quest
        // followed, and cleared even without a service. OnTrackedQuestChanged isn't raised for it.
        _trackedQuestId = "";
        Service?.InitializeQuest();
    }

    public void StartQuestsForArea(SpawnArea area) => Service?.StartQuestsForArea(area);

    public void StartQuest(string questId) => Service?.StartQuest(questId);

    public bool IsQuestActive(string questId) => Service?.IsQuestActive(questId) ?? false;

    public bool IsQuestCompleted(string questId) => Service?.IsQuestCompleted(questId) ?? false;

    public void CompleteQuest(RuntimeQuest quest) => Service?.CompleteQuest(quest);

    public void StartNextQuest(RuntimeQuest? current) => Service?.StartNextQuest(current);

    public void CompleteQuestById(string questId) => Service?.CompleteQuestById(questId);

    public void FailQuest(RuntimeQuest quest) => Service?.FailQuest(quest);

    public RuntimeQuest? GetQuest(string questId) => Service?.GetQuest(questId);

    public QuestSO? FindDefinition(string questId) => Service?.FindDefinition(questId);

    public void TryCompleteQuest(string questId) => Service?.TryCompleteQuest(questId);

    public void UpdateObjectiveProgress(string questId, string objectiveId, int amount) => Service?.UpdateObjectiveProgress(questId, objectiveId, amount);

    public void SetObjectiveCompleted(string questId, string objectiveId) => Service?.SetObjectiveCompleted(questId, objectiveId);

    public void OnRunningRaceWon() => Service?.OnRunningRaceWon();

    public void OnBoxingWon() => Service?.OnBoxingWon();

    public void OnBoxingTournamentWon() => Service?.OnBoxingTournamentWon();

    public void OnMusicWon() => Service?.OnMusicWon();

    public void OnSparringWon() => Service?.OnSparringWon();

    public void OnCashierShiftWon() => Service?.OnCashierShiftWon();

    public void OnItemPurchased(string itemId) => Service?.OnItemPurchased(itemId);

    public void OnGangFightWon() => Service?.OnGangFightWon();

    public void OnAllyRecruited(string npcId) => Service?.OnAllyRecruited(npcId);

    public void OnRelationshipStageReached(string npcId, int stage) => Service?.OnRelationshipStageReached(npcId, stage);

    public void OnCutsceneWatched(string cutsceneId) => Service?.OnCutsceneWatched(cutsceneId);

    public IReadOnlyList<RuntimeQuest> GetAvailableQuests() => Service?.GetAvailableQuests() ?? [];

    /// <summary>
    /// An empty list stands in for a missing service, because GetPriorityActiveQuest counts the
    /// result without a null check.
    /// </summary>
    public IReadOnlyList<RuntimeQuest> GetActiveQuests() => Service?.GetActiveQuests() ?? [];

    public IReadOnlyList<RuntimeQuest> GetCompletedQuests() => Service?.GetCompletedQuests() ?? [];

    public IReadOnlyList<RuntimeQuest> GetFailedQuests() => Service?.GetFailedQuests() ?? [];

    public void ResetAllActiveQuestProgress() => Service?.ResetAllActiveQuestProgress();

    public void ClearAllQuests()
    {
        // As in InitializeQuest, the id goes first and without OnTrackedQuestChanged.
        _trackedQuestId = "";
        Service?.ClearAllQuests();
    }

    public void RegisterQuestFromSave(RuntimeQuest quest, QuestStatus status) => Service?.RegisterQuestFromSave(quest, status);

    public bool IsSideQuestAvailable(string questId) => Service?.IsSideQuestAvailable(questId) ?? false;

    public void StartSideQuest(string questId) => Service?.StartSideQuest(questId);

    public void RegisterDailyQuest(RuntimeQuest quest) => Service?.RegisterDailyQuest(quest);

    public void UnregisterDailyQuest(string questId) => Service?.UnregisterDailyQuest(questId);

    public string? GetTimeRequirementGateText(RuntimeQuest? quest) => Service?.GetTimeRequirementGateText(quest);

    /// <summary>
    /// The handlers read this class's events when the service raises its own, so whoever subscribes
    /// after Connect is heard too. Each call adds another set of handlers: the same service
    /// connected twice would tell every listener twice.
    /// </summary>
    protected override void Connect(IQuestService service)
    {
        service.QuestStarted += quest => Tell(QuestStarted, listener => listener(quest));
        service.QuestAvailable += quest => Tell(QuestAvailable, listener => listener(quest));
        service.QuestCompleted += quest => Tell(QuestCompleted, listener => listener(quest));
        service.QuestFailed += quest => Tell(QuestFailed, listener => listener(quest));
        service.OnObjectiveUpdated += (questId, objectiveId) => Tell(OnObjectiveUpdated, listener => listener(questId, objectiveId));
        service.OnQuestsLoadedFromSave += () => Tell(OnQuestsLoadedFromSave, static listener => listener());
        service.OnActiveQuestsReset += () => Tell(OnActiveQuestsReset, static listener => listener());
        service.OnProgressReset += () => Tell(OnProgressReset, static listener => listener());
    }

    /// <summary>
    /// Looks for the followed id and takes the first match. GetPriorityActiveQuest calls it only
    /// when that id isn't empty.
    /// </summary>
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
        // Calling the event directly would end at the first listener that throws, so each is
        // called on its own, in the order of subscription. An event without listeners is null and
        // gives an empty loop. Whoever subscribes or leaves during the loop changes only the next
        // call, since delegates are immutable.
        foreach (T listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                call(listener);
            }
            catch (Exception failure)
            {
                // Names the listener that failed, since the service that raised the event never
                // sees the exception.
                log.Error($"[QuestRegistry] {listener.Method.DeclaringType?.Name}.{listener.Method.Name} failed: {failure}");
            }
        }
    }
}
