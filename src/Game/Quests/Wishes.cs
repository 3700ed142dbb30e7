using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.Quests;

/// <summary>
/// Tells in a line each what else there is to do: who expects the player somewhere, what the story waits for, what is offered on the
/// way, who would like a letter, and which corner somebody has taken.
/// </summary>
public sealed class Wishes(Host host, Meetings meetings, QuestManager quests, Talks talks, TownScenes town, TimeManager time, GangHangoutManager corners, BrawlManager brawls, Companions companions)
{
    /// <summary>From this quest on other gangs sit at their corners.</summary>
    internal const string OpenStreets = "M08";

    /// <summary>From this one on the bus goes to the other schools.</summary>
    private const string OtherSchools = "M12";

    /// <param name="shown">What the board is about; that needs no second line.</param>
    /// <param name="isWaiting">Whether nothing of it can be done at this hour.</param>
    /// <param name="most">For so many there is room.</param>
    public List<string> Tell(RuntimeQuest? shown, bool isWaiting, int most) =>
        [.. Friends(isWaiting ? null : shown, shown).Concat(shown is { questType: QuestType.Main } && !isWaiting ? [] : Story(shown).Concat(Offers(shown)).Concat(Dailies(shown)).Concat(Letters()).Concat(Corners())).Take(most)];

    /// <summary>Whoever takes part in what the player is doing now isn't said to wait for him elsewhere.</summary>
    private IEnumerable<string> Friends(RuntimeQuest? now, RuntimeQuest? shown)
    {
        foreach (MeetingRecord meeting in meetings.Agreed.Where(meeting => meeting.talk != shown?.questId && now?.additionalSpawns.Exists(spawn => spawn.person == meeting.characterId && now.GetObjective(spawn.tiedToObjectiveId) is { isCompleted: false }) != true))
        {
            NPCScheduleEntry place = meetings.PlaceOf(meeting.talk)!;
            yield return Line("comment", companions.Has(meeting.characterId) ? "WISH_TOGETHER" : meeting.wasMissed ? "WISH_MISSED" : "WISH_FRIEND", talks.NameOf(meeting.characterId), PhoneFormat.PlaceOf(place, town.Places, host.Texts), meetings.HoursOf(meeting.talk));
        }
    }

    private IEnumerable<string> Story(RuntimeQuest? shown) => quests.GetActiveQuests()
        .Where(quest => quest.questType == QuestType.Main && quest != shown)
        .Select(quest => Line("clock", "WISH_QUEST", quest.title, quest.GetCurrentObjective(time.CurrentTimeOfDay) is { timeRequirement: not QuestSO.QuestTimeRequirement.AllTime } step
            ? RuntimeQuest.ResolveTimeLabel(step.timeRequirement, host.Texts) : ""));

    private IEnumerable<string> Offers(RuntimeQuest? shown) => quests.GetAvailableQuests().Where(quest => quest != shown && quests.IsThere(quest))
        .Select(quest => Line("location-dot", quest.questObject is { person: "" } ? "WISH_NOTE" : "WISH_QUEST", quest.title, quest.questObject is { } offer
            ? PhoneFormat.PlaceOf(new NPCScheduleEntry { near = offer.near, location = quest.questLocation }, town.Places, host.Texts) : ""));

    private IEnumerable<string> Dailies(RuntimeQuest? shown) => quests.GetActiveQuests()
        .Where(quest => quest.questType == QuestType.Daily && quest != shown && shown is not { questType: QuestType.Daily }).Take(1)
        .Select(quest => Line("star", "WISH_QUEST", quest.title, quest.GetCurrentObjective(time.CurrentTimeOfDay)?.description ?? ""));

    /// <summary>Other schools can be challenged today.</summary>
    private IEnumerable<string> Letters() => quests.IsQuestCompleted(OtherSchools) && brawls.GetRemainingChallenges() > 0 ? [Line("envelope", "WISH_LETTERS", "")] : [];

    /// <summary>The first who sit somewhere at this hour and can be upset.</summary>
    private IEnumerable<string> Corners() => quests.IsQuestCompleted(OpenStreets)
        ? town.Places.gangs.Where(ground => ground.id.Length > 0 && corners.IsLocationActiveNow(ground)).Take(1)
            .Select(ground => Line("hand-fist", "WISH_QUEST", host.Assets.Get<GangProfileSO>("gangs/" + ground.gang)?.displayName ?? ground.gang, ground.title))
        : [];

    private string Line(string icon, string text, string who, params string[] where) =>
        $"<sprite name=\"{icon}\">  {(where is [""] ? who : host.Texts.Get(text, values: [who, .. where]))}";
}
