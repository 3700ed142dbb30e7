using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Quests;

/// <summary>What is offered on the way, what each day brings, and what a saved game brings back.</summary>
public sealed partial class QuestManager
{
    private const int MostSideQuests = 3;

    /// <summary>What is over so soon doesn't fill an evening: another one comes with it.</summary>
    private const int FewSteps = 2;

    /// <summary>Offers the side quests of an area: each day something new, and not all of it at once.</summary>
    public void StartQuestsForArea(SpawnArea area)
    {
        foreach (QuestSO definition in sideQuestDatabase?.AllQuests.OfType<QuestSO>() ?? [])
        {
            if (IsOffered(definition, area) && !Array.Exists(_available, quest => quest.questId == definition.questId) && HasItsDay(definition))
            {
                RuntimeQuest quest = Make(definition, QuestStatus.Available);
                _available = [.. _available, quest];
                Tell(QuestAvailable, quest);
            }
        }
    }

    private bool HasItsDay(QuestSO quest)
    {
        if (_saves.GetSaveData()?.Quests is not { } record || record.offeredQuestIds.Contains(quest.questId))
        {
            return true;
        }

        if (record.lastOfferDay == _time.CurrentDay)
        {
            return false;
        }

        record.offeredQuestIds.Add(quest.questId);
        if (quest.objectiveConfigs.Count > FewSteps)
        {
            record.lastOfferDay = _time.CurrentDay;
        }

        return true;
    }

    public bool IsSideQuestAvailable(string questId) =>
        sideQuestDatabase?.GetQuestById(questId) is { } quest && IsOffered(quest, _game.CurrentScene?.sceneArea);

    /// <summary>Whether somebody has time for one more.</summary>
    public bool MayPromise => _active.Count(static quest => quest.questType == QuestType.Side) < MostSideQuests;

    /// <summary>What hangs on a nail can wait until there is time for it; people can be asked what they want.</summary>
    public bool IsThere(RuntimeQuest offered) => (offered.questObject is { person.Length: > 0 } || MayPromise) && MayBecomeSomebodyElse(offered);

    /// <summary>Nobody turns into a friend in the middle of the story, nor hours before there is anything to do as her.</summary>
    private bool MayBecomeSomebodyElse(RuntimeQuest offered) => offered is not { questType: QuestType.Side, requiredCharacter: not null }
        || (QuestSO.IsTimeIn(offered.objectives[0].timeRequirement, Now)
            && !Array.Exists(_active, quest => quest.questType == QuestType.Main && !IsWaiting(quest) && quest.objectives.Exists(static step => step.isCompleted)));

    /// <summary>What he has promised last and can keep at this hour.</summary>
    private RuntimeQuest? PromisedNow()
    {
        for (int i = _active.Length - 1; i >= 0; i--)
        {
            if (_active[i] is { questType: QuestType.Side } quest && !IsWaiting(quest) && AreLeaderboardRankRequirementsMet(quest) && (NextStepOf(quest) is not { } step || HoursOfShutDoor(quest, step) == null))
            {
                return quest;
            }
        }

        return null;
    }

    public void StartSideQuest(string questId)
    {
        if (!MayPromise)
        {
            Log.Warning($"[QuestManager] Max active side quests reached ({MostSideQuests}).");
        }
        else if (Array.Find(_available, quest => quest.questId == questId) is { } offered)
        {
            Begin(offered);
        }
        else if (IsSideQuestAvailable(questId))
        {
            Start(sideQuestDatabase!.GetQuestById(questId)!);
        }
    }

    public void RegisterDailyQuest(RuntimeQuest quest)
    {
        if (!IsQuestActive(quest.questId))
        {
            Begin(quest);
        }
    }

    public void UnregisterDailyQuest(string questId)
    {
        if (FindActive(questId) is { questType: QuestType.Daily } quest)
        {
            _active = Array.FindAll(_active, other => other != quest);
            quest.status = QuestStatus.Failed;
            ForgetBeaten(questId);
            Tell(QuestFailed, quest);
        }
    }

    public void TriggerOnQuestsLoadedFromSave()
    {
        _trackedQuestId = _saves.GetSaveData()?.Quests.followedQuestId ?? _trackedQuestId;
        Tell(OnQuestsLoadedFromSave);
    }

    public void ClearAllQuests()
    {
        _trackedQuestId = _urgentQuestId = "";
        _available = [];
        _active = [];
        KeepOver([]);
    }

    public void RegisterQuestFromSave(RuntimeQuest quest, QuestStatus status)
    {
        quest.status = status;
        if (status == QuestStatus.Active && !IsQuestActive(quest.questId))
        {
            _active = [.. _active, quest];
            ApplyRequiredCharacter();
        }
        else if (status is QuestStatus.Completed or QuestStatus.Failed && Array.IndexOf(_over, quest) < 0)
        {
            KeepOver([.. _over, quest]);
        }
    }

    private void DiscoverAvailableQuests()
    {
        if (_game.CurrentScene is { IsMainMenu: false } scene)
        {
            StartQuestsForArea(scene.sceneArea);
        }
    }

    /// <summary>A failed side quest is offered again, a finished one never.</summary>
    private bool IsOffered(QuestSO quest, SpawnArea? area) =>
        quest is { questType: QuestType.Side, comingSoon: false }
        && !IsQuestActive(quest.questId) && !IsQuestCompleted(quest.questId)
        && (quest.unlockAfterQuestId.Length == 0 || IsQuestCompleted(quest.unlockAfterQuestId))
        && (quest.lockAfterQuestId.Length == 0 || !IsQuestCompleted(quest.lockAfterQuestId) || (quest.openAgainAfterQuestId.Length > 0 && IsQuestCompleted(quest.openAgainAfterQuestId)))
        && (quest.minPlayerLevel <= 0 || PlayerLevel >= quest.minPlayerLevel)
        && (quest.availableInAreas.Length == 0 || area == null || quest.availableInAreas.Contains(area.Value));

    private int PlayerLevel
    {
        get
        {
            SaveData? record = _saves.GetSaveData();
            string? played = _characters.GetPlayerSelectedCharacter()?.characterId ?? record?.Profile.currentCharacterId;
            return Math.Max(1, (_saves.GetCharacterStats(played ?? "") ?? record?.Profile.characterStats.Find(stats => stats.characterId == played))?.currentLevel ?? 1);
        }
    }
}
