using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Daily;

/// <summary>
/// Draws a few small quests for each day of the game, and each day of the calendar, which begins at midnight UTC. What all of
/// them pay together comes once a calendar day, however often somebody goes to bed.
/// </summary>
public sealed class DailyQuestManager : Component
{
    /// <summary>What a sort that today has already is still worth in the draw.</summary>
    private const float RepeatedSort = 0.2f;

    /// <summary>What is still known from earlier days comes only seldom before what is new; so many days are remembered.</summary>
    private const float Known = 0.15f;
    private const int Remembers = 7;

    /// <summary>So many ways there are to play a quest: with other people, in other places.</summary>
    private const int Ways = 3;

    public DailyQuestPoolSO? dailyQuestPool;
    public DailyQuestConfig? config;

    private readonly List<RuntimeQuest> _activeDailyQuests = [];
    private List<string> _previousDayQuestIds = [];

    /// <summary>Each quest as often as it was done. After the third time it counts as done once or twice.</summary>
    private List<string> _done = [];
    private int _rerollsUsedToday;
    private string _lastResetDate = "";
    private DateTime _nextReset;

    /// <summary>Told when the screen is free again that tells of the last quest.</summary>
    private bool _isBonusNews;

    /// <summary>The calendar day that has paid its bonus.</summary>
    private string _bonusDate = "";
    private bool _isMorning;

    /// <summary>Whoever wants something today writes as soon as it is settled what that is.</summary>
    private bool _isToAsk;
    private RuntimeQuest? _thanks;

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private InventoryManager _inventory = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private PhoneMessageService _messages = null!;

    public event Action? OnDailyQuestsRefreshed;

    /// <summary>Today's quests, finished ones too.</summary>
    public IReadOnlyList<RuntimeQuest> ActiveDailyQuests => _activeDailyQuests;

    public int DailyCompletionCount { get; private set; }

    public int DailyTokens { get; set; }

    public int FreeRerollsRemaining => Math.Max(0, config!.freeRerollsPerDay - _rerollsUsedToday);

    public int TotalRerollsRemaining => Math.Max(0, config!.maxRerollsPerDay - _rerollsUsedToday);

    public int PaidRerollCost => config!.paidRerollCost;

    public TimeSpan TimeUntilReset => _nextReset - Host.Calendar.UtcNow;

    private int PlayerLevel
    {
        get
        {
            string played = _characters.GetPlayerSelectedCharacter()?.characterId ?? "";
            return Math.Max(1, _saves.GetCharacterStats(played)?.currentLevel ?? 1);
        }
    }

    /// <summary>Takes over the day of a slot, and begins a new one if that is past.</summary>
    public void Initialize(SaveModule_Daily record)
    {
        // A midnight that still waited for the end of a fight, and whoever wanted to say something, belong to the game before.
        (_isMorning, _isToAsk, _isBonusNews, _thanks) = (false, false, false, null);
        Restore(record);
        if (Host.Calendar.UtcNow >= WallCalendar.Next(_lastResetDate, Host.Calendar.UtcNow))
        {
            BeginDay();
        }
        else if (_activeDailyQuests.Count == 0)
        {
            Select();
        }

        _nextReset = WallCalendar.Next(_lastResetDate, Host.Calendar.UtcNow);
    }

    /// <summary>Writes the day into a slot's record.</summary>
    public void Store(SaveModule_Daily record)
    {
        record.dailyQuestResetDate = _lastResetDate;
        record.dailyRerollsUsed = _rerollsUsedToday;
        record.dailyCompletionCount = DailyCompletionCount;
        record.dailyTokens = DailyTokens;
        record.dailyBonusDate = _bonusDate;
        record.doneDailyIds = [.. _done];
        record.previousDayDailyIds = [.. _previousDayQuestIds];
        record.activeDailyQuestIds = [.. _activeDailyQuests.Select(quest => quest.questId)];
        record.dailyQuestProgress = [.. _activeDailyQuests.Select(quest => new QuestProgressData
        {
            questId = quest.questId,
            status = (int)quest.status,
            objectiveProgress = [.. quest.objectives.Select(step => new ObjectiveProgressData { objectiveId = step.objectiveId, currentAmount = step.current, isCompleted = step.isCompleted })],
        })];
    }

    /// <summary>Puts another quest in the place of one; the first of a day is free. Nothing is paid when none is left.</summary>
    public bool RerollDailyQuest(int index, MoneyManager? moneyService)
    {
        if (index < 0 || index >= _activeDailyQuests.Count || _activeDailyQuests[index].status == QuestStatus.Completed || TotalRerollsRemaining == 0)
        {
            return false;
        }

        List<DailyQuestEntry> candidates = Candidates();
        candidates.RemoveAll(entry => IsRecent(entry.quest!) || _activeDailyQuests.Exists(quest => quest.questId == entry.quest!.questId));
        if (Draw(candidates, []) is not { } entry
            || (FreeRerollsRemaining == 0 && moneyService?.SpendCurrency(CurrencyType.Diamond, config!.paidRerollCost) != true))
        {
            return false;
        }

        _quests.UnregisterDailyQuest(_activeDailyQuests[index].questId);
        _activeDailyQuests[index] = MakeAnew(entry.quest!);
        _rerollsUsedToday++;
        _quests.RegisterDailyQuest(_activeDailyQuests[index]);
        _saves.SaveGame();
        return true;
    }

    /// <summary>Puts a quest into today's first place, for those who try it out.</summary>
    /// <param name="turn">Which of its ways is played.</param>
    public void Bring(string questId, int turn)
    {
        if (dailyQuestPool?.Find(questId) is { } definition)
        {
            _activeDailyQuests.ForEach(quest => _quests.UnregisterDailyQuest(quest.questId));
            RuntimeQuest quest = MakeAnew(definition);
            quest.Turn = turn;
            _activeDailyQuests.RemoveAll(other => other.questId == questId);
            _activeDailyQuests.Insert(0, quest);
            _quests.RegisterDailyQuest(quest);
            _quests.SetTrackedQuest(questId);
        }
    }

    protected override void OnEnable()
    {
        _quests.QuestCompleted += OnQuestCompleted;
        _game.OnLoadingComplete += Weigh;
        _time.OnDayChanged += OnDayChanged;
        _time.OnTimeOfDayChanged += OnPeriod;
    }

    protected override void OnDisable()
    {
        _quests.QuestCompleted -= OnQuestCompleted;
        _game.OnLoadingComplete -= Weigh;
        _time.OnDayChanged -= OnDayChanged;
        _time.OnTimeOfDayChanged -= OnPeriod;
    }

    /// <summary>Midnight waits until nobody fights or talks.</summary>
    protected override void OnFrame()
    {
        if ((_isMorning || _isToAsk || _thanks != null) && !_game.IsInteractionLocked && !_fights.IsCombatModeEnabled && _game.CurrentScene is not { IsMainMenu: true })
        {
            if (_thanks is { } done)
            {
                _talks.SayFresh(done.TurnTalk, done.WhenInTurn("thanks"), days: SaidLately.LongRest);
                _thanks = null;
            }

            if (_isMorning)
            {
                Renew();
            }

            if (_isToAsk)
            {
                _isToAsk = false;
                _activeDailyQuests.ForEach(quest => _messages.Announce(quest));
            }
        }

        if (_isBonusNews && !_game.IsInteractionLocked)
        {
            _isBonusNews = false;
            _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("QUESTS_DAY_DONE", values: [config!.completionBonusGold, config.completionBonusTokens]));
        }

        if (_nextReset != default && Host.Calendar.UtcNow >= _nextReset && !_fights.IsCombatModeEnabled
            && !_game.IsInteractionLocked && _game.CurrentScene is not { IsMainMenu: true })
        {
            BeginDay();
            _nextReset = WallCalendar.Next(_lastResetDate, Host.Calendar.UtcNow);
            _saves.SaveSoon();
        }
    }

    private void OnDayChanged(int day) => _isMorning = true;

    private void OnPeriod(TimeOfDay period) => _isToAsk = period == TimeOfDay.Morning;

    /// <summary>The game's own days don't move those of the calendar.</summary>
    private void Renew()
    {
        _isMorning = false;
        BeginDay();
        _saves.SaveSoon();
    }

    private void Restore(SaveModule_Daily record)
    {
        _lastResetDate = record.dailyQuestResetDate ?? "";
        _rerollsUsedToday = record.dailyRerollsUsed;
        DailyCompletionCount = record.dailyCompletionCount;
        DailyTokens = record.dailyTokens;
        _bonusDate = record.dailyBonusDate;
        _done = [.. record.doneDailyIds];
        _previousDayQuestIds = [.. record.previousDayDailyIds];
        _activeDailyQuests.Clear();
        foreach (string questId in record.activeDailyQuestIds)
        {
            if (dailyQuestPool?.Find(questId) is not { comingSoon: false } definition)
            {
                continue;
            }

            RuntimeQuest quest = Make(definition);
            QuestProgressData? saved = record.dailyQuestProgress.Find(progress => progress.questId == questId);
            foreach (ObjectiveProgressData step in saved?.objectiveProgress ?? [])
            {
                quest.GetObjective(step.objectiveId)?.Restore(step.currentAmount, step.isCompleted);
            }

            _activeDailyQuests.Add(quest);
            if (saved?.status == (int)QuestStatus.Completed)
            {
                // Since then it counts as done once more.
                quest.status = QuestStatus.Completed;
                quest.Turn = Math.Max(1, quest.Turn - 1);
            }
            else
            {
                _quests.RegisterDailyQuest(quest);
            }
        }
    }

    private void BeginDay()
    {
        _activeDailyQuests.ForEach(quest => _quests.UnregisterDailyQuest(quest.questId));
        _previousDayQuestIds = [.. _activeDailyQuests.Select(quest => quest.questId).Concat(_previousDayQuestIds).Distinct().Take(config!.activeDailiesCount * Remembers)];

        _activeDailyQuests.Clear();
        DailyCompletionCount = 0;
        _rerollsUsedToday = 0;
        _lastResetDate = WallCalendar.With(_lastResetDate, Host.Calendar.UtcNow);
        Select();
        Log.Info($"[DailyQuestManager] Daily quests reset. Selected {_activeDailyQuests.Count} new dailies.");
    }

    private void Select()
    {
        // The last days' come again only where others don't fill the day: a shorter one could never earn its bonus.
        List<DailyQuestEntry> candidates = Candidates();
        List<DailyQuestEntry> yesterdays = candidates.FindAll(entry => IsRecent(entry.quest!));
        candidates.RemoveAll(yesterdays.Contains);
        var tags = new HashSet<string>();
        while (_activeDailyQuests.Count < config!.activeDailiesCount && (Draw(candidates, tags) ?? Draw(yesterdays, tags)) is { } entry)
        {
            candidates.RemoveAll(other => Collides(other.quest!, entry.quest!));
            yesterdays.RemoveAll(other => Collides(other.quest!, entry.quest!));
            tags.Add(entry.poolTag);
            RuntimeQuest quest = MakeAnew(entry.quest!);
            _activeDailyQuests.Add(quest);
            _quests.RegisterDailyQuest(quest);
        }

        OnDailyQuestsRefreshed?.Invoke();
    }

    /// <summary>Nobody has time for two errands on one day.</summary>
    private static bool Collides(QuestSO one, QuestSO other) =>
        one == other || one.additionalSpawns.Exists(spawn => spawn.person.Length > 0 && other.additionalSpawns.Exists(theirs => theirs.person == spawn.person));

    /// <summary>Nobody is asked to visit somebody whom he hasn't met.</summary>
    private List<DailyQuestEntry> Candidates() => dailyQuestPool?.GetEntriesForLevel(PlayerLevel)
        .FindAll(entry => entry.quest!.unlockAfterQuestId.Length == 0 || _quests.IsQuestCompleted(entry.quest.unlockAfterQuestId)) ?? [];

    private DailyQuestEntry? Draw(List<DailyQuestEntry> candidates, HashSet<string> drawnTags)
    {
        if (candidates.Count == 0)
        {
            return null;
        }

        float left = Host.Chance.Between(0f, candidates.Sum(Weight));
        return candidates.Find(entry => (left -= Weight(entry)) <= 0f) ?? candidates[^1];

        float Weight(DailyQuestEntry entry) =>
            entry.weight * (drawnTags.Contains(entry.poolTag) ? RepeatedSort : 1f) * (_previousDayQuestIds.Contains(entry.quest!.questId) ? Known : 1f);
    }

    private bool IsRecent(QuestSO quest) => _previousDayQuestIds.IndexOf(quest.questId) is >= 0 and var place && place < config!.activeDailiesCount * config.antiRepeatBufferDays;

    private RuntimeQuest MakeAnew(QuestSO definition)
    {
        RuntimeQuest quest = Make(definition);
        Hands.Forget(_saves, quest);
        return quest;
    }

    private RuntimeQuest Make(QuestSO definition)
    {
        RuntimeQuest quest = RuntimeQuest.FromDefinition(definition, Host.Texts);
        quest.status = QuestStatus.Active;
        quest.Turn = _talks.Find(quest.questId + RuntimeQuest.MoreTalk) == null ? 1 : 1 + _done.Count(quest.questId.Equals);
        foreach (QuestObjective step in quest.objectives)
        {
            if (step.type == ObjectiveType.KillEnemies)
            {
                step.required = (int)MathF.Ceiling(config!.GetDifficultyMultiplier(PlayerLevel) * step.required);
            }
        }

        if (quest.reward is { } reward)
        {
            reward.gold = (int)MathF.Round(config!.GetRewardMultiplier(PlayerLevel) * reward.gold);
        }

        Weigh(quest);
        return quest;
    }

    /// <summary>While a slot is read nobody stands there yet whose levels could be counted.</summary>
    private void Weigh() => _activeDailyQuests.ForEach(Weigh);

    /// <summary>What is written counts as a share of the player's present level. What has been paid stays as it was.</summary>
    private void Weigh(RuntimeQuest quest)
    {
        int weight = dailyQuestPool?.Find(quest.questId)?.reward?.experience ?? 0;
        if (quest.reward is { } reward && (quest.status != QuestStatus.Completed || reward.experience == weight))
        {
            reward.experience = ShareOfLevel(weight);
        }
    }

    private int ShareOfLevel(int weight) => config!.XpFromWeight(weight, _players.GetComponent<PlayerStats>()?.XPToNextLevel ?? 0f);

    private void OnQuestCompleted(RuntimeQuest quest)
    {
        if (_activeDailyQuests.Count == 0)
        {
            // The first ones come with the level that the story has brought.
            Select();
            return;
        }

        if (!_activeDailyQuests.Contains(quest))
        {
            return;
        }

        DailyCompletionCount++;
        _thanks = quest;
        NoteDone(quest.questId);
        HandOver(quest);
        if (DailyCompletionCount == config!.activeDailiesCount && _bonusDate != _lastResetDate)
        {
            GrantBonus();
        }
    }

    /// <summary>The third way is followed by the second again.</summary>
    private void NoteDone(string questId)
    {
        _done.Add(questId);
        if (_done.Count(questId.Equals) == Ways)
        {
            _done.Remove(questId);
            _done.Remove(questId);
        }
    }

    /// <summary>What somebody was asked to bring isn't his any more.</summary>
    private void HandOver(RuntimeQuest quest)
    {
        foreach (QuestObjective step in quest.objectives)
        {
            for (int i = 0; step.type == ObjectiveType.CollectItems && i < step.required && _inventory.Find(step.targetType) is { } thing && _inventory.GetOwnedItems().Contains(thing); i++)
            {
                _inventory.RemoveItem(thing);
            }
        }
    }

    private void GrantBonus()
    {
        _bonusDate = _lastResetDate;
        int experience = ShareOfLevel(config!.completionBonusXP);
        _players.GetComponent<PlayerStats>()?.GainXp(experience);
        _money.AddCurrency(CurrencyType.Gold, config.completionBonusGold);
        DailyTokens += config.completionBonusTokens;
        Log.Info($"[DailyQuestManager] Daily bonus earned! +{experience} XP, +{config.completionBonusGold} Gold, +{config.completionBonusTokens} Tokens. Total tokens: {DailyTokens}");
        _isBonusNews = true;
    }
}
