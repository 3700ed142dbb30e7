namespace Corvane.Game.Quests;

/// <summary>
/// What the others hear of quests, in the order in which they subscribed: one that fails keeps nothing from the rest. And
/// which quest the player follows.
/// </summary>
public sealed partial class QuestManager
{
    private string _trackedQuestId = "", _urgentQuestId = "";

    public event Action<RuntimeQuest>? QuestStarted;

    public event Action<RuntimeQuest>? QuestAvailable;

    public event Action<RuntimeQuest>? QuestCompleted;

    public event Action<RuntimeQuest>? QuestFailed;

    /// <summary>With the ids of the quest and of its step.</summary>
    public event Action<string, string>? OnObjectiveUpdated;

    /// <summary>A step says something else than before, and is as far as it was.</summary>
    public event Action? StepReworded;

    public event Action? OnQuestsLoadedFromSave;

    /// <summary>What is shown of the quests may have changed as a whole: their language, or their progress after a defeat.</summary>
    public event Action? OnActiveQuestsReset;

    /// <summary>Steps under way begin again after a defeat. <see cref="OnActiveQuestsReset"/> follows.</summary>
    public event Action? OnProgressReset;

    public event Action? OnTrackedQuestChanged;

    /// <summary>The scene is over after which the quest's fight begins at once.</summary>
    public event Action<RuntimeQuest>? OnFightDue;

    /// <param name="task">What brings the player nearer to the step now, a key of table "Quest"; nothing for the step's own text.</param>
    internal void Reword(QuestObjective step, string task)
    {
        if (step.Task != task)
        {
            step.Task = task;
            step.UpdateLocalization(Host.Texts);
            Tell(StepReworded);
        }
    }

    /// <summary>What the followed quest waits for has changed.</summary>
    internal void TellWaiting() => Tell(StepReworded);

    public void SetTrackedQuest(string? questId)
    {
        (_trackedQuestId, _urgentQuestId) = (questId ?? "", "");
        if (_saves.GetSaveData()?.Quests is { } record)
        {
            record.followedQuestId = _trackedQuestId;
        }

        Tell(OnTrackedQuestChanged);
    }

    /// <summary>As long as this quest is under way it goes before what the player follows, unless he chooses again. Afterwards he follows that again.</summary>
    internal void FollowMeanwhile(string questId)
    {
        _urgentQuestId = questId;
        Tell(OnTrackedQuestChanged);
    }

    public bool IsTrackedQuest(string questId) => _trackedQuestId.Length > 0 && _trackedQuestId == questId;

    /// <summary>The quest that display and arrow serve: the one that the player follows, else the first of the weightiest type. While that waits for its hour, somebody who waits for the player goes before it, and what he has promised. What is followed and can't be taken on now is followed again later.</summary>
    public RuntimeQuest? GetPriorityActiveQuest()
    {
        if (_urgentQuestId.Length > 0 && FindActive(_urgentQuestId) is { } urgent && !(urgent.questType == QuestType.Side && IsWaiting(urgent)))
        {
            return urgent;
        }

        if (_trackedQuestId.Length > 0 && (FindActive(_trackedQuestId) ?? Find(_available, _trackedQuestId) ?? Find(_appointments, _trackedQuestId)) is { } tracked
            && (tracked.status != QuestStatus.Available || IsThere(tracked)))
        {
            return tracked;
        }

        RuntimeQuest? first = null;
        foreach (RuntimeQuest quest in _active)
        {
            if (first == null || quest.questType < first.questType)
            {
                first = quest;
            }
        }

        return first is { questType: not QuestType.Daily } && !IsWaiting(first) ? first : AppointmentNow() ?? PromisedNow() ?? first;
    }

    /// <summary>Whether it may begin by itself where the player comes by: one of today's waits until he follows it.</summary>
    internal bool MayBegin(string questId) => GetQuest(questId) is not { questType: QuestType.Daily } quest || GetPriorityActiveQuest() == quest;

    private void Tell(Action? listeners) => Tell(listeners, static listener => listener());

    private void Tell(Action<RuntimeQuest>? listeners, RuntimeQuest quest) => Tell(listeners, listener => listener(quest));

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
                Log.Error($"[QuestManager] {listener.Method.DeclaringType?.Name}.{listener.Method.Name} failed: {failure}");
            }
        }
    }
}
