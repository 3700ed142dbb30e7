using Corvane.Engine;
using Corvane.Game.Friends;
using Corvane.Game.Phone;
using Corvane.Game.Save.Records;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.Quests;

/// <summary>Tells in a line each what else there is to do when the story waits: who expects the player somewhere, and what is offered on the way.</summary>
public sealed class Wishes(Host host, Meetings meetings, QuestManager quests, Talks talks, TownScenes town)
{
    /// <param name="most">For so many there is room.</param>
    public List<string> Tell(int most)
    {
        var wishes = new List<string>();
        foreach (MeetingRecord meeting in meetings.Agreed)
        {
            NPCScheduleEntry place = meetings.PlaceOf(meeting.talk)!;
            wishes.Add($"<sprite name=\"comment\">  {host.Texts.Get("WISH_FRIEND", values: [talks.NameOf(meeting.characterId), PhoneFormat.PlaceOf(place, town.Places, host.Texts), PhoneFormat.Time(place.timeOfDay, host.Texts)])}");
        }

        foreach (RuntimeQuest quest in quests.GetAvailableQuests())
        {
            string near = quest.questObject?.near ?? "", where = town.Places.questPlaces.Find(place => place.name == near)?.title ?? "";
            wishes.Add($"<sprite name=\"location-dot\">  {(where.Length > 0 ? host.Texts.Get("WISH_QUEST", values: [quest.title, where]) : quest.title)}");
        }

        return wishes.Count > most ? wishes[..most] : wishes;
    }
}
