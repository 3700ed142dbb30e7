using System.Globalization;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Town;

namespace Corvane.Game.Quests;

/// <summary>
/// Holds the quests that are offered, running and over. Its lists are never changed but replaced, so that whoever walks
/// one may end and start quests meanwhile.
/// </summary>
public sealed partial class QuestManager : Component
{
    /// <summary>The story begins with it.</summary>
    public QuestSO? firstQuest;
    public QuestDatabaseSO? questDatabase;
    public QuestDatabaseSO? sideQuestDatabase;

    private RuntimeQuest[] _available = [];
    private RuntimeQuest[] _active = [];

    /// <summary>Done and failed ones, in the order of their ends.</summary>
    private RuntimeQuest[] _over = [];
    private RuntimeQuest[] _completed = [];
    private RuntimeQuest[] _failed = [];

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private TestSwitches _switches = null!;

    /// <summary>The last chapter that the story has begun.</summary>
    public int CurrentChapter => _active.Concat(_over).Where(static quest => quest.isNewChapter)
        .Select(static quest => int.TryParse(quest.chapNumber, CultureInfo.InvariantCulture, out int number) ? number : 1).DefaultIfEmpty(1).Max();

    private TimeOfDay Now => _time.CurrentTimeOfDay;

    public void Initialize()
    {
        if (_active.Length == 0)
        {
            InitializeQuest();
        }

        DiscoverAvailableQuests();
    }

    /// <summary>Drops everything and begins the story.</summary>
    public void InitializeQuest()
    {
        ClearAllQuests();
        QuestSO? first = firstQuest;
        if (_switches.Config is { debugTesting: true, testQuest: { } test })
        {
            first = test;
            for (QuestSO? before = firstQuest; before != null && before != test && GetQuest(before.questId) == null; before = questDatabase?.GetQuestById(before.GetNextQuestId()))
            {
                KeepOver([.. _over, Make(before, QuestStatus.Completed)]);
            }
        }

        if (first != null)
        {
            Start(first);
        }
    }

    public void StartQuest(string questId)
    {
        if (FindDefinition(questId) is { } quest)
        {
            Start(quest);
        }
    }

    public bool IsQuestActive(string questId) => FindActive(questId) != null;

    public bool IsQuestCompleted(string questId) => GetQuest(questId)?.status == QuestStatus.Completed;

    /// <summary>Whether a running quest has something to do in this room now, or somebody waits there for the player.</summary>
    public bool LeadsInto(string room)
    {
        foreach (RuntimeQuest quest in _appointments)
        {
            if (!IsWaiting(quest) && quest.LeadsInto(room))
            {
                return true;
            }
        }

        foreach (RuntimeQuest quest in _active)
        {
            if (quest.LeadsInto(room))
            {
                return true;
            }
        }

        return false;
    }

    public RuntimeQuest? GetQuest(string questId) => Find(_active, questId) ?? Find(_available, questId) ?? Find(_over, questId) ?? Find(_appointments, questId);

    public IReadOnlyList<RuntimeQuest> GetAvailableQuests() => _available;

    /// <summary>A list of its own, which stays as it is while quests end.</summary>
    public IReadOnlyList<RuntimeQuest> GetActiveQuests() => _active;

    public QuestObjective? NextStepOf(RuntimeQuest quest) => quest.GetCurrentObjective(Now);

    /// <summary>Whether the story's next step is for the player alone.</summary>
    public bool IsAlone => Array.Exists(_active, quest => quest.questType == QuestType.Main && !IsWaiting(quest) && NextStepOf(quest) is { isAlone: true });

    public IReadOnlyList<RuntimeQuest> GetCompletedQuests() => _completed;

    public IReadOnlyList<RuntimeQuest> GetFailedQuests() => _failed;

    public void CompleteQuest(RuntimeQuest quest)
    {
        if (End(quest, QuestStatus.Completed))
        {
            ForgetBeaten(quest.questId);
            ApplyRequiredCharacter();
            Tell(QuestCompleted, quest);
            DiscoverAvailableQuests();
            _saves.SaveSoon();
        }
    }

    /// <summary>Ends a running quest as done, whatever its steps say.</summary>
    public void CompleteQuestById(string questId)
    {
        if (FindActive(questId) is { } quest)
        {
            foreach (QuestObjective objective in quest.objectives)
            {
                objective.Complete();
            }

            CompleteQuest(quest);
        }
    }

    public void TryCompleteQuest(string questId)
    {
        if (FindActive(questId) is { } quest && quest.CheckObjectives())
        {
            CompleteQuest(quest);
        }
    }

    /// <summary>The character that the quest asked for stays until another quest starts or ends, since a story quest goes on after the defeat.</summary>
    public void FailQuest(RuntimeQuest quest)
    {
        if (End(quest, QuestStatus.Failed))
        {
            Tell(QuestFailed, quest);
        }
    }

    /// <summary>Goes on with the story behind a finished quest.</summary>
    public void StartNextQuest(RuntimeQuest? current)
    {
        // What is done already, in whatever order, isn't done again.
        string? nextId = current?.nextQuestId;
        for (int i = 0; i < questDatabase?.Count && !string.IsNullOrEmpty(nextId) && IsQuestCompleted(nextId); i++)
        {
            nextId = questDatabase.GetQuestById(nextId)?.GetNextQuestId();
        }

        if (string.IsNullOrEmpty(nextId) || IsQuestCompleted(nextId))
        {
            return;
        }

        if (questDatabase?.GetQuestById(nextId) is { } next)
        {
            Start(next);
            _saves.SaveSoon();
        }
        else
        {
            Log.Warning($"[QuestManager] Could not find next quest with ID '{nextId}' in Database.");
        }
    }

    /// <summary>After a defeat: running quests repeat their fight, and a story quest that failed goes on with it.</summary>
    public void ResetAllActiveQuestProgress()
    {
        foreach (RuntimeQuest failed in _failed)
        {
            if (failed.questType == QuestType.Main)
            {
                KeepOver(Array.FindAll(_over, quest => quest != failed));
                failed.status = QuestStatus.Active;
                _active = [.. _active, failed];
            }
        }

        foreach (RuntimeQuest quest in _active)
        {
            quest.ResetProgress();
            quest.LetsPass = quest.questType == QuestType.Daily;
        }

        // Whoever has lost today's errand goes on with his own.
        _urgentQuestId = FindActive(_urgentQuestId) is { LetsPass: false } ? _urgentQuestId : "";

        ApplyRequiredCharacter();
        Tell(OnProgressReset);
        Tell(OnActiveQuestsReset);
    }

    /// <summary>Knows when a friend can be met who is nowhere now.</summary>
    internal Func<string, string?>? TellHoursOf { get; set; }

    /// <summary>The days and hours that the quest waits for; nothing when it can go on now.</summary>
    public string? GetTimeRequirementGateText(RuntimeQuest? quest)
    {
        if (quest == null)
        {
            return null;
        }

        QuestObjective? step = quest.GetCurrentObjective(Now);
        QuestSO.QuestTimeRequirement window = step?.timeRequirement ?? QuestSO.QuestTimeRequirement.AllTime;
        if (Weekdays.Matches(quest.dayRequirement, Weekdays.FromDayNumber(_time.CurrentDay)) && QuestSO.IsTimeIn(window, Now))
        {
            return (step == null ? null : HoursOfShutDoor(quest, step) is { } open ? open.ToString() : step.IsAboutFriend && !quest.IsAppointment ? TellHoursOf?.Invoke(step.npcId) : null) is { } label
                ? RuntimeQuest.BuildTimeGateText(label, Host.Texts) : null;
        }

        string? days = Weekdays.GetDisplayLabel(quest.dayRequirement, Host.Texts);
        string? hours = window == QuestSO.QuestTimeRequirement.AllTime ? null : RuntimeQuest.ResolveTimeLabel(window, Host.Texts);
        return RuntimeQuest.BuildTimeGateText(string.Join(", ", new[] { days, hours }.OfType<string>()), Host.Texts);
    }

    /// <summary>When one can get to a step again that lies behind a door which is closed now.</summary>
    private OpeningHours? HoursOfShutDoor(RuntimeQuest quest, QuestObjective step)
    {
        if (quest.GetSpawnOf(step.objectiveId) is not { } spawn || Host.Services.Resolve<QuestPlaces>() is not { } places
            || places.Find(spawn.near)?.Scene is not { } room || room == _game.CurrentScene?.sceneName)
        {
            return null;
        }

        OpeningHours hours = places.HoursOf(room);
        return hours.IsOpenAt(_time.CurrentTime) ? null : hours;
    }

    protected override void OnEnable()
    {
        _game.OnLoadingComplete += DiscoverAvailableQuests;
        _fighterBoard.OnRankChanged += Reopen;
        _gangBoard.OnGangRankChanged += Reopen;
        Host.Texts.LanguageChanged += Translate;
    }

    protected override void OnDisable()
    {
        _game.OnLoadingComplete -= DiscoverAvailableQuests;
        _fighterBoard.OnRankChanged -= Reopen;
        _gangBoard.OnGangRankChanged -= Reopen;
        Host.Texts.LanguageChanged -= Translate;
    }

    private RuntimeQuest? FindActive(string questId) => Find(_active, questId);

    /// <summary>Asked every frame by many.</summary>
    private static RuntimeQuest? Find(RuntimeQuest[] quests, string questId)
    {
        foreach (RuntimeQuest quest in quests)
        {
            if (quest.questId == questId)
            {
                return quest;
            }
        }

        return null;
    }

    /// <summary>The quest as it is written, be it in play or not.</summary>
    public QuestSO? FindDefinition(string questId) => questDatabase?.GetQuestById(questId) ?? sideQuestDatabase?.GetQuestById(questId) ?? FindTestQuest(questId);

    private RuntimeQuest Make(QuestSO definition, QuestStatus status)
    {
        RuntimeQuest quest = RuntimeQuest.FromDefinition(definition, Host.Texts);
        quest.status = status;
        return quest;
    }

    private void Start(QuestSO definition)
    {
        if (!IsQuestActive(definition.questId))
        {
            Begin(Make(definition, QuestStatus.Active));
        }
    }

    private void Begin(RuntimeQuest quest)
    {
        quest.status = QuestStatus.Active;
        _available = Array.FindAll(_available, offered => offered.questId != quest.questId);
        _active = [.. _active, quest];
        ApplyRequiredCharacter();
        Tell(QuestStarted, quest);
    }

    /// <summary>Takes a running quest to those that are over, in place of an earlier failure of it.</summary>
    private bool End(RuntimeQuest quest, QuestStatus status)
    {
        if (Array.IndexOf(_active, quest) < 0)
        {
            return false;
        }

        quest.status = status;
        _active = Array.FindAll(_active, other => other != quest);
        KeepOver([.. _over.Where(other => other.questId != quest.questId), quest]);
        return true;
    }

    /// <summary>Nobody can meet them again, unless another day brings the same quest anew.</summary>
    private void ForgetBeaten(string questId) => _saves.GetSaveData()?.Quests.beatenOpponents.RemoveAll(one => one.questId == questId);

    private void KeepOver(RuntimeQuest[] quests)
    {
        _over = quests;
        _completed = Array.FindAll(quests, quest => quest.status == QuestStatus.Completed);
        _failed = Array.FindAll(quests, quest => quest.status == QuestStatus.Failed);
    }

    /// <summary>Whether the story goes on with somebody at this hour.</summary>
    public bool IsNextInStory(string person, TimeOfDay now) => Array.Exists(_active, quest => quest.questType == QuestType.Main
        && quest.GetCurrentObjective(now) is { } step && quest.IsObjectiveActionable(step, now)
        && quest.additionalSpawns.Exists(spawn => spawn.person == person && spawn.IsGoal && spawn.tiedToObjectiveId == step.objectiveId));

    /// <summary>Whether the story wants to meet somebody: meanwhile nobody else can be him.</summary>
    public bool IsInStory(CharacterBaseStats who) => IsInStory(who.characterId);

    internal bool IsInStory(string person) => Array.Exists(_active, quest => quest.questType == QuestType.Main && quest.additionalSpawns.Exists(spawn => spawn.person == person));

    /// <summary>Whether a quest lets the player be somebody else than he chose.</summary>
    public bool LendsCharacter => Array.Exists(_active, static quest => quest.AsksForCharacter);

    /// <summary>Lets the latest quest decide that asks for a character. Without one, nobody goes on as somebody whom the story wants to meet.</summary>
    private void ApplyRequiredCharacter()
    {
        bool wasForced = _characters.HasQuestCharacterOverride();
        if (Array.FindLast(_active, static quest => quest.AsksForCharacter) is { } asking)
        {
            KeepUp(asking.requiredCharacter!);
            _characters.SetQuestCharacterOverride(asking.requiredCharacter, asking.requiredCharacterArea, asking.requiresCharacterEverywhere);
        }
        else if (_characters.GetPlayerSelectedCharacter() is { } own && IsInStory(own) && _characters.GetDefaultCharacter() is { } hero && !CharacterBaseStats.IsSame(own, hero))
        {
            KeepUp(hero);
            _characters.SetQuestCharacterOverride(hero, default, true);
        }
        else if (wasForced)
        {
            _characters.RemoveQuestCharacterOverride();
        }

        if (wasForced || _characters.HasQuestCharacterOverride())
        {
            _game.RefreshPlayerCharacterInPlace();
        }
    }

    /// <summary>Whoever is played for the length of a quest has trained as much as the player's own leader.</summary>
    private void KeepUp(CharacterBaseStats lent)
    {
        if (_characters.GetPlayerSelectedCharacter() is not { } own || CharacterBaseStats.IsSame(own, lent) || _saves.GetCharacterStats(own.characterId) is not { } led
            || _saves.GetCharacterStats(lent.characterId)?.currentLevel >= led.currentLevel)
        {
            return;
        }

        _saves.UpdateCharacterStats(new CharacterStatsData
        {
            characterId = lent.characterId,
            currentLevel = led.currentLevel,
            availableStatPoints = led.availableStatPoints,
            vitality = lent.initialVitality + led.vitality - own.initialVitality,
            strength = lent.initialStrength + led.strength - own.initialStrength,
            defense = lent.initialDefense + led.defense - own.initialDefense,
            dexterity = lent.initialDexterity + led.dexterity - own.initialDexterity,
            charm = lent.initialCharm + led.charm - own.initialCharm,
            combatMastery = lent.initialCombatMastery + led.combatMastery - own.initialCombatMastery,
        });
    }

    private void Translate(int language)
    {
        foreach (RuntimeQuest quest in _available.Concat(_active).Concat(_over))
        {
            quest.UpdateLocalization(Host.Texts);
        }

        Tell(OnActiveQuestsReset);
    }

    /// <summary>Asked every frame of a fight, like the lists above.</summary>
    private QuestSO? FindTestQuest(string questId)
    {
        if (_switches.Config is { } config)
        {
            foreach (QuestSO? quest in config.testQuests)
            {
                if (quest?.questId == questId)
                {
                    return quest;
                }
            }
        }

        return null;
    }
}
