using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;

namespace Corvane.Game.Friends.Phone;

/// <summary>How the phone writes places, hours and messages.</summary>
public static class PhoneFormat
{
    private const int SnippetLength = 40;
    private const string Now = "#196B36", Later = "#6B5B4B";

    public static string PlaceOf(NPCScheduleEntry entry, TownPlaces town, Texts texts) =>
        entry.placeName.Length > 0 ? entry.placeName : PlaceNames.Near(entry.near, entry.location, town, texts);

    public static string Time(TimeOfDay time, Texts texts) => texts.Get("TIME_" + time.ToString().ToUpperInvariant());

    /// <summary>When a gang is at a place; the present hour in green.</summary>
    public static string HoursOf(TownPlaces.Ground ground, TimeOfDay now, Texts texts) => string.Join(", ",
        ground.when.Select(period => $"<color={(period.Equals(now.ToString(), StringComparison.OrdinalIgnoreCase) ? Now : Later)}>{texts.Get("TIME_" + period.ToUpperInvariant())}</color>"));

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
