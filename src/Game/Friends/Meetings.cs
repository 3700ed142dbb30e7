using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.Friends;

/// <summary>
/// What friends do together happens where it belongs. Whoever has something to show asks the player to come, two friends a
/// day, one after the other, and waits there in his hours until he comes. What the player proposes is kept in the same way.
/// </summary>
public sealed partial class Meetings : IDisposable
{
    private const string Roster = "PhoneContacts", Missed = "missed", First = FriendTalks.Step + "1";
    private const float NightEnds = 5f;
    private const int MostADay = 2;

    private readonly Host _host;
    private readonly SaveSystemManager _saves;
    private readonly TimeManager _time;
    private readonly QuestManager _quests;
    private readonly RelationshipSystemManager _relationships;
    private readonly FriendTalks _friendTalks;
    private readonly PhoneMessageService _messages;
    private readonly GameManager _game;
    private readonly TownScenes _town;
    private readonly Talks _talks;
    private readonly PlayerRegistry _playerRegistry;
    private readonly Dictionary<string, string> _scenes = [];
    private Dictionary<string, NPCScheduleEntry>? _places;

    public Meetings(Host host, SaveSystemManager saves, TimeManager time, QuestManager quests, RelationshipSystemManager bonds, FriendTalks talks, PhoneMessageService phone, GameManager game, TownScenes town, Talks words, PlayerRegistry player)
    {
        (_host, _saves, _time, _quests, _relationships, _friendTalks, _messages, _game, _town, _talks, _playerRegistry) = (host, saves, time, quests, bonds, talks, phone, game, town, words, player);
        host.Texts.LanguageChanged += Translate;
        phone.OnInviteAccepted += Accept;
        time.OnTimeOfDayChanged += Arrange;
        game.OnLoadingComplete += Arrange;
        player.PlayerRegistered += Tell;
    }

    /// <summary>Somebody waits somewhere, or no longer.</summary>
    public event Action? Changed;

    /// <summary>Tells whom the story needs at this hour.</summary>
    public Predicate<string>? IsNeeded { get; set; }

    /// <summary>All that is agreed on, the next first. What was agreed with whoever is played, or needed by the story, waits until he can be met again; all of it waits while a quest lends the player somebody else.</summary>
    public IEnumerable<MeetingRecord> Agreed => ((_saves.IsInitialized ? _saves.GetSaveData() : null)?.Friends.meetings ?? []).Where(meeting => PlaceOf(meeting.talk) != null && IsFree(meeting) && !WillBePutOff(meeting)).OrderBy(meeting => meeting.day).ThenBy(meeting => PlaceOf(meeting.talk)!.timeOfDay);

    private List<NPCDataSO> Friends => _host.Assets.Get<PhoneContactsSO>(Roster)?.socialContacts ?? [];

    private Dictionary<string, NPCScheduleEntry> Places => _places ??= ReadPlaces();

    /// <summary>Where and when a talk is had; nothing for those that fit everywhere.</summary>
    public NPCScheduleEntry? PlaceOf(string talk) => Places.GetValueOrDefault(talk);

    /// <summary>In which hours he waits with it: "evening", or "tomorrow evening".</summary>
    public string HoursOf(string talk)
    {
        NPCScheduleEntry place = PlaceOf(talk)!;
        string hours = PhoneFormat.Time(place.timeOfDay, _host.Texts).ToLowerInvariant();
        MeetingRecord? agreed = _saves.GetSaveData()?.Friends.meetings.Find(meeting => meeting.talk == talk);
        return (agreed?.day ?? DayFor(place)) > _time.CurrentDay ? _host.Texts.Get("TIME_TOMORROW", values: [hours]) : hours;
    }

    /// <summary>
    /// Whether a talk may be had where somebody happens to be. Who has nothing told yet begins with whoever comes by at the right place;
    /// later he asks the player to come.
    /// </summary>
    public bool MayBeHad(string talk, NPCScheduleEntry? where) =>
        PlaceOf(talk) is not { } place || (IsFirst(talk) && where?.IsSamePlace(place) == true);

    /// <summary>Where somebody waits for the player at this hour.</summary>
    public NPCScheduleEntry? WhereWaits(string friend) => Find(friend) is { } meeting ? PlaceOf(meeting.talk) : null;

    /// <summary>What he waits with at this hour.</summary>
    public string? TalkOf(string friend) => Find(friend)?.talk;

    /// <summary>The player has proposed something: his friend is there in the next hours that suit it.</summary>
    /// <returns>Whether that is now.</returns>
    public bool Agree(string friend, string talk)
    {
        if (_saves.GetSaveData() is not { } record || PlaceOf(talk) is not { } place)
        {
            return false;
        }

        record.Friends.meetings.RemoveAll(meeting => meeting.characterId == friend && meeting.talk == talk);
        record.Friends.meetings.Add(new MeetingRecord { characterId = friend, talk = talk, day = DayFor(place) });
        _saves.SaveSoon();
        Tell();
        return place.timeOfDay == _time.CurrentTimeOfDay;
    }

    /// <summary>They have met.</summary>
    public void End(string friend, string talk)
    {
        if (_saves.GetSaveData()?.Friends is { } record && record.meetings.RemoveAll(meeting => meeting.characterId == friend && meeting.talk == talk) > 0)
        {
            (record.lastMeetingDay, record.lastMeetings) = (_time.CurrentDay, MetToday(record) + 1);
            Tell();
        }
    }

    public void Dispose()
    {
        _time.OnTimeOfDayChanged -= Arrange;
        _game.OnLoadingComplete -= Arrange;
        _playerRegistry.PlayerRegistered -= Tell;
        _host.Texts.LanguageChanged -= Translate;
        _messages.OnInviteAccepted -= Accept;
    }

    private int MetToday(SaveModule_Friends record) => record.lastMeetingDay == _time.CurrentDay ? record.lastMeetings : 0;

    private static bool IsFirst(string talk) => talk.EndsWith(First, StringComparison.Ordinal);

    private Dictionary<string, NPCScheduleEntry> ReadPlaces()
    {
        List<MeetingPlaces.Place> places = _host.Assets.Get<MeetingPlaces>(MeetingPlaces.SharedKey)?.places ?? [];
        places.FindAll(static place => place.friend.Length > 0).ForEach(place => _scenes[place.friend] = place.talk);
        var all = places.ToDictionary(static place => place.talk, static place => place.where);
        foreach (NPCDataSO friend in Friends)
        {
            // The first time he is where he always is at that hour.
            string first = friend.npcId + First;
            if (!all.ContainsKey(first) && _talks.Find(first) is { } talk && friend.schedule.Find(entry => entry.timeOfDay.ToString().Equals(talk.Time, StringComparison.OrdinalIgnoreCase)) is { } usual)
            {
                all.Add(first, usual);
            }
        }

        return all;
    }

    private MeetingRecord? Find(string friend)
    {
        foreach (MeetingRecord meeting in _saves.GetSaveData()?.Friends.meetings ?? [])
        {
            if (meeting.characterId == friend && IsToday(meeting) && IsFree(meeting) && PlaceOf(meeting.talk)?.timeOfDay == _time.CurrentTimeOfDay)
            {
                return meeting;
            }
        }

        return null;
    }

    private bool IsFree(MeetingRecord meeting) => IsFree(meeting.characterId) && PlaceOf(meeting.talk)?.IsBlockedByActiveQuest(_quests) != true;

    private bool IsFree(string friend) => !_quests.LendsCharacter && !_playerRegistry.IsPlayed(friend) && IsNeeded?.Invoke(friend) != true;

    /// <summary>Today, if its hours aren't over.</summary>
    private int DayFor(NPCScheduleEntry place) => _time.CurrentDay + (place.timeOfDay < _time.CurrentTimeOfDay ? 1 : 0);

    private void Arrange(TimeOfDay period) => Arrange();

    /// <summary>Whether a friend has asked for it, and not the player.</summary>
    private bool IsHisWish(MeetingRecord meeting) => meeting.talk.Contains(FriendTalks.Step, StringComparison.Ordinal) || _scenes.ContainsValue(meeting.talk);

    /// <summary>What the story has left over for the two of them.</summary>
    private string? SceneWith(string friend) => Places.Count > 0 && _scenes.TryGetValue(friend, out string? talk) && _talks.MayPlay(talk) && !_talks.WasHeard(talk) ? talk : null;

    /// <summary>Whoever says yes to an invitation finds his friend there.</summary>
    private void Accept(string characterId)
    {
        if (Friends.Find(friend => friend.relationShipData?.characterId == characterId) is not { } friend)
        {
            return;
        }

        string? date = friend.canDate && _relationships.IsCurrentGirlfriend(characterId) ? _friendTalks.GetDateDialogue(friend.npcId, friend.InvitePlace) : null;
        if ((date ?? _friendTalks.GetInviteDialogue(friend.npcId, friend.InvitePlace, isPromised: true)) is { } talk)
        {
            Agree(friend.npcId, talk);
        }
    }

    /// <summary>Whoever waits today writes so. "This afternoon" isn't said the evening before.</summary>
    private void Write(SaveModule_Friends record)
    {
        foreach (MeetingRecord meeting in record.meetings)
        {
            if (IsHisWish(meeting) && IsToday(meeting) && IsFree(meeting) && Friends.Find(friend => friend.npcId == meeting.characterId) is { } friend)
            {
                _messages.Invite(friend, InvitationTo(meeting));
            }
        }
    }

    private bool IsToday(MeetingRecord meeting) => meeting.day <= _time.CurrentDay;

    /// <summary>Nobody asks the player to two places at once: whom the story needs in those very hours asks a day later.</summary>
    private void PutOff(SaveModule_Friends record)
    {
        foreach (MeetingRecord meeting in record.meetings)
        {
            if (IsHisWish(meeting) && IsToday(meeting) && PlaceOf(meeting.talk)?.timeOfDay == _time.CurrentTimeOfDay
                && _quests.IsNextInStory(meeting.characterId, _time.CurrentTimeOfDay) && !_messages.WasWritten(InvitationTo(meeting)))
            {
                meeting.day = _time.CurrentDay + 1;
            }
        }
    }

    /// <summary>Whoever hasn't asked yet, and will be needed by the story in those very hours, is promised to nobody.</summary>
    private bool WillBePutOff(MeetingRecord meeting) => IsHisWish(meeting) && !IsToday(meeting) && _quests.IsNextInStory(meeting.characterId, PlaceOf(meeting.talk)!.timeOfDay) && !_messages.WasWritten(InvitationTo(meeting));

    private static string InvitationTo(MeetingRecord meeting) => $"{meeting.characterId}{Invitation}/{StepOf(meeting.talk)}";

    /// <summary>
    /// Whoever was waited for while the story let the hours pass, or while he slept, can come on the next day; his friend writes so.
    /// The night goes on until five in the morning.
    /// </summary>
    private void MoveMissed(SaveModule_Friends record)
    {
        int day = _time.CurrentDay - (_time.CurrentTimeOfDay == TimeOfDay.Night && _time.CurrentTime < NightEnds ? 1 : 0);
        (int Day, TimeOfDay Period) now = (day, _time.CurrentTimeOfDay);
        foreach (MeetingRecord meeting in record.meetings)
        {
            if (PlaceOf(meeting.talk) is not { } place || now.CompareTo((meeting.day, place.timeOfDay)) <= 0)
            {
                continue;
            }

            // Whoever was beside the player all the time, or in the same story, hasn't waited for him, and nobody blames him who has slept because the story asked for it.
            bool hasWaited = IsFree(meeting) && !_quests.IsInStory(meeting.characterId) && !_quests.WasIdleAt(place.timeOfDay) && _host.Services.Resolve<Companions>()?.Has(meeting.characterId) != true;
            (meeting.day, meeting.wasMissed) = (place.timeOfDay < now.Period ? day + 1 : day, hasWaited);
            if (hasWaited && Friends.Find(friend => friend.npcId == meeting.characterId) is { } friend)
            {
                _messages.Invite(friend, $"{meeting.characterId}{Invitation}/{Missed}", true);
            }
        }
    }

    /// <summary>
    /// Once nobody waits any more, the next friend has something new to show: whoever the player knows best for what he hasn't told yet.
    /// Among equals everybody gets his turn.
    /// </summary>
    private void Arrange()
    {
        Show(false);
        if (_game.CurrentScene is not { IsMainMenu: false } || _saves.GetSaveData()?.Friends is not { } record)
        {
            return;
        }

        MoveMissed(record);
        PutOff(record);
        Write(record);
        if (MetToday(record) >= MostADay
            || record.meetings.Exists(meeting => IsHisWish(meeting) && IsFree(meeting))
            || Friends is not { Count: > 0 } friends)
        {
            return;
        }

        // Nobody new asks without a phone.
        if (Enumerable.Range(_time.CurrentDay, friends.Count).Select(i => WishOf(friends[i % friends.Count], record)).OfType<MeetingRecord>()
            .Where(wish => _messages.HasPhone || !IsFirst(wish.talk)).MaxBy(wish => LevelOf(wish.characterId) - FriendTalks.LevelFor(wish.talk)) is { } next)
        {
            record.meetings.Add(next);
            PutOff(record);
            Write(record);
            Tell();
        }
    }

    private int LevelOf(string friend) => _relationships.GetRelationshipData(friend)?.relationshipLevel ?? 0;

    private MeetingRecord? WishOf(NPCDataSO friend, SaveModule_Friends record)
    {
        return friend.IsUnlockedByQuest(_quests) && !record.meetings.Exists(meeting => meeting.characterId == friend.npcId && IsHisWish(meeting))
            && (SceneWith(friend.npcId) ?? _friendTalks.NextStep(friend.npcId, LevelOf(friend.npcId))) is { } step && PlaceOf(step) is { } place
            && new MeetingRecord { characterId = friend.npcId, talk = step, day = DayFor(place) } is var wish && IsFree(wish) ? wish : null;
    }
}
