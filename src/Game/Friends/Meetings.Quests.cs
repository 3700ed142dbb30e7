/*
 * Turns the agreed meetings into appointments for the quest manager. Show reads Agreed, compares
 * it as text with what it handed over last, and lets Make build the quests anew only if something
 * differs. Tell does the same and then raises Changed, whether the list differed or not; Look
 * refreshes without that event.
 */
using Corvane.Game.Friends.Phone;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Friends;

/// <content>Who waits somewhere stands among the player's quests: the board names him, and the kite flies there.</content>
public sealed partial class Meetings
{
    /// <summary>
    /// Step is the objective's template here, not the FriendTalks.Step that marks story talks.
    /// </summary>
    private const string Step = "TalkToNPC", Invitation = "_meet";

    private string _shown = "";

    /// <summary>
    /// The compared text holds no translated words, so a new language has to force the rebuild.
    /// </summary>
    private void Translate(int language) => Show(true);

    /// <summary>Who can be met has changed.</summary>
    private void Tell(PlayerManager player)
    {
        // Arrange shows the list itself once loading is complete.
        if (!_game.IsLoading)
        {
            Tell();
        }
    }

    private void Tell()
    {
        Show(false);
        Changed?.Invoke();
    }

    /// <summary>Looks again who can be met.</summary>
    internal void Look()
    {
        if (_game.CurrentScene is { IsMainMenu: false } && !_game.IsLoading)
        {
            Show(false);
        }
    }

    private void Show(bool anew)
    {
        MeetingRecord[] agreed = [.. Agreed];
        // IsToday is part of the text because the quest changes with it: a meeting for day 5 turns
        // from False to True when day 5 comes, and must be built again.
        string all = string.Join(' ', agreed.Select(meeting => $"{meeting.talk}:{meeting.day}:{IsToday(meeting)}"));
        if (anew || all != _shown)
        {
            _shown = all;
            _quests.SetAppointments([.. agreed.Select(Make)]);
        }
    }

    private RuntimeQuest Make(MeetingRecord meeting)
    {
        // Agreed has already left out meetings without a place.
        NPCScheduleEntry place = PlaceOf(meeting.talk)!;
        // The cast comes first, then the addition: a time of day with value 0 becomes requirement
        // 1.
        var hours = (QuestSO.QuestTimeRequirement)(int)place.timeOfDay + 1;
        string friend = _talks.NameOf(meeting.characterId), where = PhoneFormat.PlaceOf(place, _town.Places, _host.Texts);
        var quest = new QuestSO { questId = meeting.talk, questType = QuestType.Side, questLocation = place.location, timeRequirement = hours };
        quest.objectiveConfigs.Add(new ObjectiveConfig
        {
            template = _host.Assets.Get<ObjectiveSO>(Step),
            npcIdOverride = meeting.characterId,
            locationNameOverride = _town.PlaceOf(place.location.ToString())?.sceneName ?? "",
            descriptionOverride = _host.Texts.Get("WISH_PLACE", values: [where, HoursOf(meeting.talk)]),
        });
        // His own words are added only once the day has come; until then they stay empty.
        return RuntimeQuest.FromAgreement(quest, _host.Texts.Get("WISH_MEETING", values: [friend]), IsToday(meeting) ? WordsOf(meeting) : "", _host.Texts);
    }

    /// <summary>How he asked the player to come.</summary>
    private string WordsOf(MeetingRecord meeting) =>
        string.Join(' ', _talks.LinesOf(meeting.characterId + Invitation, StepOf(meeting.talk)).Select(line => PhoneFormat.TextOf(line, _host.Texts)));

    /// <summary>"step2" of "sinta_step2", and the whole name of everything else.</summary>
    private static string StepOf(string talk) =>
        talk.IndexOf(FriendTalks.Step, StringComparison.Ordinal) is var at and >= 0 ? talk.Substring(at + 1, FriendTalks.Step.Length) : talk;
}
