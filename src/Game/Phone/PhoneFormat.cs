using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Friends;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;

namespace Corvane.Game.Phone;

/// <summary>How the phone writes places, hours and messages.</summary>
public static class PhoneFormat
{
    private const int SnippetLength = 40;

    /// <summary>What people call the place: its own name where it has one, else that of the part of the town.</summary>
    public static string PlaceOf(NPCScheduleEntry entry, TownPlaces town, Texts texts)
    {
        string room = entry.near.Split('/')[0];
        string? name = entry.placeName.Length > 0 ? entry.placeName
            : town.questPlaces.Find(place => place.name == entry.near)?.title
            ?? town.gangs.Find(ground => ground.title == entry.near)?.title
            ?? town.doors.Find(door => door.outside == entry.near || (door.scene == room && room != entry.near))?.title;
        return name ?? texts.Get(ObjectiveSO.ConvertSpawnAreaToSceneKey(entry.location.ToString()), "Scene Name", fallback: entry.location.ToString());
    }

    public static string Time(TimeOfDay time, Texts texts) => texts.Get("TIME_" + time.ToString().ToUpperInvariant());

    /// <summary>What a message says, line by line, and by whom: an answer brings what comes back with it.</summary>
    public static IEnumerable<(string Who, string Text)> LinesOf(InboxMessage message, Talks talks, Texts texts) =>
        message.locKey.Split('/') is [var talk, var moment]
            ? talks.LinesOf(talk, moment).Select(row => (row.Who, TextOf(row, texts)))
            : [(message.characterId, texts.Get(message.locKey, fallback: message.locKey))];

    /// <summary>Which quest it is about that somebody writes of; nothing for whoever just writes.</summary>
    public static string SubjectOf(InboxMessage message, Texts texts) =>
        texts.Get(message.locKey.Split('/')[0].Replace(RuntimeQuest.MoreTalk, "", StringComparison.Ordinal) + "_TITLE", "Quest", fallback: "");

    public static string TextOf(TalkRow row, Texts texts) => row.Texts[Math.Min(texts.Language, row.Texts.Length - 1)].Text;

    public static string Shorten(string text) => text.Length > SnippetLength ? text[..SnippetLength] + "…" : text;
}
