using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Friends.Phone;

/// <summary>The phone's inbox: friends write when the player stays away, or ask him out; he answers warmly or coolly.</summary>
public sealed class PhoneMessageService : Component
{
    private const string TextKey = "PhoneMessagesData", PlayerName = "Kamu", WhenAwake = "wake";

    /// <summary>So long anybody remembers what he has read.</summary>
    private const int DaysToForget = 7;

    /// <summary>So many write at a time who only offer something; the others do it later.</summary>
    private const int MostOffers = 2;

    private static readonly Serializer s_serializer = new();

    [Authored] private PhoneContactsSO? _roster = null;
    [Authored] private int _inviteExpiryDays = 2;
    [Authored] private int _maxMessagesPerDay = 1;

    /// <summary>Who writes as soon as there is a phone to write to, and the quest that brings it.</summary>
    [Authored] private List<FirstMessage> _firstMessages = [];
    [Authored] private string _phoneQuestId = "";

    private readonly List<InboxMessage> _messages = [];
    private readonly Dictionary<string, int> _lastTalkedDay = [];
    private readonly Dictionary<string, int> _lastInviteRollDay = [];
    private readonly HashSet<string> _warnedNoKeys = [];
    private int _nextMessageId = 1;
    private int _lastProcessedDay;
    private int _messageBudgetDay = -1;
    private int _messagesSentToday;

    [Inject] private TimeManager _time = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    public sealed class FirstMessage
    {
        public NPCDataSO? friend;
        public string locKey = "";
    }

    public event Action<InboxMessage>? OnMessageReceived;

    public event Action? OnInboxChanged;

    /// <summary>The player has said yes to somebody who wants to go out with him.</summary>
    public event Action<string>? OnInviteAccepted;

    /// <summary>Whether there is a phone to write to.</summary>
    public bool HasPhone => _phoneQuestId.Length == 0 || _quests.IsQuestCompleted(_phoneQuestId);

    private int Today => _time.CurrentDay;

    public void Initialize()
    {
        Load();
        _time.OnTimeOfDayChanged += OnPeriod;
        _quests.QuestCompleted += Welcome;

        // One slot's messages never get into another.
        _saves.OnReloadFromSave += Reload;
    }

    public IReadOnlyList<InboxMessage> GetInbox() => _messages;

    public int UnreadCount() => _messages.Count(static message => IsUnread(message));

    public int UnreadCountFor(string characterId) => _messages.Count(message => IsUnread(message) && message.characterId == characterId);

    public InboxMessage? FindMessage(int id) => _messages.Find(message => message.id == id);

    public List<InboxMessage> GetConversation(string characterId) => [.. _messages.Where(message => message.characterId == characterId).OrderBy(message => message.id)];

    /// <summary>Everybody with whom there are messages, the newest first.</summary>
    public List<string> GetConversationNpcIds() =>
        [.. _messages.Where(message => message.characterId.Length > 0).GroupBy(message => message.characterId).OrderByDescending(group => group.Max(message => message.id)).Select(group => group.Key)];

    public InboxMessage? GetLatestNpcMessage(string characterId) => _messages.Where(message => !message.fromPlayer && message.characterId == characterId).MaxBy(message => message.id);

    /// <summary>What he waits for an answer to. A later message doesn't take back an invitation; what else he wrote is past once the two have gone on.</summary>
    public InboxMessage? GetAwaitedMessage(string characterId) => _messages.Where(message => message.characterId == characterId && IsAwaited(message)).MaxBy(message => message.id);

    /// <summary>What stands last in a conversation: what waits for an answer, else what was said last.</summary>
    public InboxMessage? GetLastLine(string characterId) => GetAwaitedMessage(characterId) ?? GetConversation(characterId).LastOrDefault();

    public bool CanReply(string characterId) => GetAwaitedMessage(characterId) != null;

    public void MarkRead(int id)
    {
        if (FindMessage(id) is { state: MessageState.Unread } message)
        {
            message.state = MessageState.Read;
            Store();
            OnInboxChanged?.Invoke();
        }
    }

    public void MarkConversationRead(string characterId)
    {
        bool hasChanged = false;
        foreach (InboxMessage message in _messages)
        {
            if (IsUnread(message) && message.characterId == characterId)
            {
                message.state = MessageState.Read;
                hasChanged = true;
            }
        }

        if (hasChanged)
        {
            Store();
            OnInboxChanged?.Invoke();
        }
    }

    /// <param name="choiceIndex">0 for the cool answer, 1 for the warm one.</param>
    public void Reply(int id, int choiceIndex, string replyKey = "")
    {
        if (FindMessage(id) is not { } answered)
        {
            return;
        }

        _relationships.IncreaseRelationshipLevel(answered.characterId, choiceIndex != 0 ? _relationships.Growth.warmReply : _relationships.Growth.coolReply, true);
        answered.state = MessageState.Replied;
        MarkTalkedNow(answered.characterId);
        _messages.Add(new InboxMessage
        {
            id = _nextMessageId++,
            characterId = answered.characterId,
            characterName = PlayerName,
            type = answered.type,
            locKey = replyKey.Length > 0 ? replyKey : answered.locKey + (choiceIndex != 0 ? "_warm" : "_cool"),
            dayReceived = Today,
            state = MessageState.Read,
            fromPlayer = true,
        });
        Store();
        OnInboxChanged?.Invoke();
        if (answered.type == MessageType.Invite && choiceIndex != 0)
        {
            OnInviteAccepted?.Invoke(answered.characterId);
        }
    }

    /// <summary>Somebody tells once where he waits, if there is a phone to tell it to.</summary>
    /// <param name="mayRepeat">Whether it is worth writing again once nobody remembers the last time. Whoever still waits for a yes doesn't.</param>
    public void Invite(NPCDataSO friend, string locKey, bool mayRepeat = false)
    {
        string id = friend.relationShipData?.characterId ?? friend.npcId;
        if (HasPhone
            && (mayRepeat ? !IsAwaited(id, MessageType.Invite) && !_messages.Exists(message => message.locKey == locKey && Today - message.dayReceived < DaysToForget) : !WasWritten(locKey)))
        {
            Send(friend, id, MessageType.Meeting, [locKey]);
            Store();
        }
    }

    /// <summary>Whether that is among the messages already.</summary>
    public bool WasWritten(string locKey) => _messages.Exists(message => message.locKey == locKey);

    /// <summary>Whoever needs the player writes, once, and as long as it is worth writing.</summary>
    /// <returns>Whether there was anything to write.</returns>
    public bool Announce(RuntimeQuest quest)
    {
        if (quest is not { status: QuestStatus.Active or QuestStatus.Available } || quest.message.Split('/') is not [var talk, var moment] || quest.objectives.Exists(static step => step.isCompleted)
            || _messages.Exists(message => message.locKey == quest.message) || !_quests.IsQuestCompleted(_phoneQuestId))
        {
            return false;
        }

        IEnumerable<TalkRow> lines = _talks.LinesOf(talk, moment);
        if (_roster?.socialContacts.Find(friend => friend.relationShipData is { } data && lines.Any(line => line.Who == data.characterId)) is { } friend
            && Send(friend, friend.relationShipData!.characterId, MessageType.Meeting, [quest.message]))
        {
            Store();
            return true;
        }

        return false;
    }

    public void MarkTalkedNow(string characterId)
    {
        if (characterId.Length > 0)
        {
            _lastTalkedDay[characterId] = Today;
            Store();
        }
    }

    /// <summary>A new game.</summary>
    public void ClearAllMessages()
    {
        Forget();
        _warnedNoKeys.Clear();
        _saves.GetSaveData()?.Friends.phone = new PhoneMessagesSaveData();
        OnInboxChanged?.Invoke();
        Log.Info("[PhoneMessageService] All phone messages cleared (new game).");
    }

    protected override void OnDestroy()
    {
        _time.OnTimeOfDayChanged -= OnPeriod;
        _quests.QuestCompleted -= Welcome;
        _saves.OnReloadFromSave -= Reload;
    }

    private static bool IsUnread(InboxMessage message) => !message.fromPlayer && message.state == MessageState.Unread;

    private void Welcome(RuntimeQuest quest)
    {
        if (quest.questId != _phoneQuestId)
        {
            return;
        }

        foreach (FirstMessage first in _firstMessages)
        {
            if (first.friend is { relationShipData: { } data } friend && !_messages.Exists(message => message.locKey == first.locKey))
            {
                Send(friend, data.characterId, MessageType.Idle, [first.locKey]);
            }
        }

        Store();
    }

    private void OnPeriod(TimeOfDay period)
    {
        int day = Today;
        if (day != _lastProcessedDay)
        {
            ExpireInvites(day);
            _lastProcessedDay = day;
        }

        AskRoster(day, period);

        // In the story they write when he gets up, or in the afternoon, and last: that lies on top. The morning's errands are only being drawn.
        int offers = 0;
        foreach (RuntimeQuest quest in _quests.GetActiveQuests().Concat(_quests.GetAvailableQuests()).OrderBy(static quest => quest.questType == QuestType.Main).ToArray())
        {
            bool isStory = quest.questType == QuestType.Main;
            if ((isStory || offers < MostOffers)
                && (period == TimeOfDay.Afternoon || (period == TimeOfDay.Morning && quest.questType != QuestType.Daily && quest.message.EndsWith($"/{WhenAwake}", StringComparison.Ordinal)))
                && Announce(quest) && !isStory)
            {
                offers++;
            }
        }

        Store();
    }

    private void ExpireInvites(int day)
    {
        bool hasExpired = false;
        foreach (InboxMessage message in _messages)
        {
            if (message is { type: MessageType.Invite, IsWaiting: true } && MessageTriggerRules.InviteExpired(message.dayReceived, day, _inviteExpiryDays))
            {
                message.state = MessageState.Expired;
                hasExpired = true;
                _relationships.DecreaseRelationshipLevel(message.characterId, -_relationships.Growth.forgottenInvitation);
            }
        }

        if (hasExpired)
        {
            OnInboxChanged?.Invoke();
        }
    }

    /// <summary>Who is asked first moves on by one each day, so that everybody gets his turn.</summary>
    private void AskRoster(int day, TimeOfDay period)
    {
        if (_messageBudgetDay != day)
        {
            (_messageBudgetDay, _messagesSentToday) = (day, 0);
        }

        int count = _roster?.socialContacts.Count ?? 0;
        for (int i = 0; i < count && _messagesSentToday < _maxMessagesPerDay; i++)
        {
            NPCDataSO friend = _roster!.socialContacts[(Math.Max(0, day) + i) % count];
            if (friend.relationShipData is { characterId.Length: > 0 } data && friend.IsUnlockedByQuest(_quests) && !_playerRegistry.IsPlayed(friend.npcId)
                && friend.schedule.Exists(entry => entry.timeOfDay == period))
            {
                Ask(friend, data.characterId, day);
            }
        }
    }

    private void Ask(NPCDataSO friend, string id, int day)
    {
        int level = _relationships.GetRelationshipData(id)?.relationshipLevel ?? 0;
        if (!IsAwaited(id, MessageType.Idle)
            && MessageTriggerRules.ShouldSendIdle(level, friend.idleMinRelationship, day - _lastTalkedDay.GetValueOrDefault(id), friend.idleAbsenceDays))
        {
            _messagesSentToday += Send(friend, id, MessageType.Idle, friend.idleMessageLocKeys) ? 1 : 0;
        }

        if (_messagesSentToday >= _maxMessagesPerDay || (_lastInviteRollDay.TryGetValue(id, out int rolled) && rolled == day))
        {
            return;
        }

        _lastInviteRollDay[id] = day;
        float roll = Host.Chance.Value;
        if (!IsAwaited(id, MessageType.Invite) && MessageTriggerRules.ShouldSendInvite(level, friend.idleMinRelationship, friend.inviteChancePercent, roll))
        {
            _messagesSentToday += Send(friend, id, MessageType.Invite, friend.inviteMessageLocKeys) ? 1 : 0;
        }
    }

    private bool IsAwaited(string id, MessageType type) => _messages.Exists(message => message.characterId == id && message.type == type && IsAwaited(message));

    private bool IsAwaited(InboxMessage message) => message.IsWaiting && (message.type == MessageType.Invite || !_messages.Exists(later => later.id > message.id && later.characterId == message.characterId));

    /// <returns>Whether there was anything to write.</returns>
    private bool Send(NPCDataSO friend, string id, MessageType type, List<string> keys)
    {
        // Some things are only written in their time.
        keys = keys.FindAll(key => !key.Contains('/') || _talks.MayPlay(key.Split('/')[0]));
        if (keys.Count == 0)
        {
            if (_warnedNoKeys.Add($"{id}:{type}"))
            {
                Log.Warning($"[PhoneMessageService] {friend.npcName} triggered a {type} message but has no {type} loc keys authored. Skipping (further warnings for this NPC suppressed).");
            }

            return false;
        }

        // Nobody repeats himself while he has something else to say.
        List<string> fresh = keys.FindAll(key => !WasWritten(key));
        string key = fresh.Count > 0 ? Host.Chance.Pick(fresh) : keys.MinBy(key => _messages.FindLastIndex(message => message.locKey == key))!;

        // Word for word it stands there only once, unless an answer stands below it.
        _messages.RemoveAll(message => message.locKey == key && message.state != MessageState.Replied);
        var message = new InboxMessage { id = _nextMessageId++, characterId = id, characterName = friend.npcName, type = type, locKey = key, dayReceived = Today };
        _messages.Add(message);
        OnMessageReceived?.Invoke(message);
        OnInboxChanged?.Invoke();
        return true;
    }

    private void Store() => _saves.GetSaveData()?.Friends.phone = new PhoneMessagesSaveData
    {
        messages = [.. _messages],
        nextMessageId = _nextMessageId,
        lastProcessedDay = _lastProcessedDay,
        lastTalkedDay = [.. _lastTalkedDay.Select(static pair => new DayMapEntry { characterId = pair.Key, day = pair.Value })],
        lastInviteRollDay = [.. _lastInviteRollDay.Select(static pair => new DayMapEntry { characterId = pair.Key, day = pair.Value })],
    };

    private void Reload()
    {
        Load();
        OnInboxChanged?.Invoke();
    }

    private void Load()
    {
        Forget();
        if (_saves.GetSaveData() is not { } record)
        {
            return;
        }

        TakeOverText(record);
        PhoneMessagesSaveData saved = record.Friends.phone;
        _messages.AddRange(saved.messages);
        _nextMessageId = Math.Max(1, saved.nextMessageId);
        _lastProcessedDay = saved.lastProcessedDay > 0 ? saved.lastProcessedDay : _lastProcessedDay;
        saved.lastTalkedDay.ForEach(entry => _lastTalkedDay[entry.characterId] = entry.day);
        saved.lastInviteRollDay.ForEach(entry => _lastInviteRollDay[entry.characterId] = entry.day);
    }

    /// <summary>Games from before there were fields for it keep the inbox in one text.</summary>
    private void TakeOverText(SaveData record)
    {
        if (!record.gameStringValues.Remove(TextKey, out string? text) || text.Length == 0)
        {
            return;
        }

        try
        {
            record.Friends.phone = s_serializer.FromText<PhoneMessagesSaveData>(text) ?? new PhoneMessagesSaveData();
        }
        catch (Exception failure)
        {
            Log.Error($"[PhoneMessageService] Error loading phone messages: {failure.Message}");
            record.gameStringValues[TextKey + "_damaged"] = text;
        }
    }

    private void Forget()
    {
        _messages.Clear();
        _lastTalkedDay.Clear();
        _lastInviteRollDay.Clear();
        _nextMessageId = 1;
        _lastProcessedDay = Today;
        (_messageBudgetDay, _messagesSentToday) = (-1, 0);
    }
}
