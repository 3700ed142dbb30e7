using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Friends;

/// <summary>Finds what a friend has to say. The names of his talks say what they are for: "sinta_step2", "sinta_topic_Sports_friend".</summary>
public sealed class FriendTalks(Talks talks, SaveSystemManager saves, SaidLately said)
{
    /// <summary>Stands in the names of all talks that tell his own story, before the number.</summary>
    public const string Step = "_step";

    /// <summary>Stands in the names of talks between two who go out together.</summary>
    public const string Date = "_date_";

    private const int Steps = 4, StepApart = 25;

    private static readonly (string Name, int From)[] s_depths = [("_best", 75), ("_friend", 50), ("_stranger", 0)];
    private static readonly string[] s_variants = ["", "_alone", "_late"];
    private static readonly string[] s_greetings = ["_greetings", "_greetings_alone", "_greetings_late", "_hello"];

    /// <summary>How well they must know each other for a talk: each part of his own story wants more than the one before.</summary>
    public static int LevelFor(string talk) =>
        talk.IndexOf(Step, StringComparison.Ordinal) is var at and >= 0 ? (talk[at + Step.Length] - '1') * StepApart : 0;

    /// <summary>Whether there is a part of his own story that he hasn't told, and still can.</summary>
    public bool HasMore(string friend) =>
        Enumerable.Range(1, Steps).Select(step => WaysTo(friend, step)).Any(ways => ways.Length > 0 && !Array.Exists(ways, WasTold) && !Array.TrueForAll(ways, IsOver));

    /// <summary>The next part of his own story, if they know each other well enough for it. One follows the other.</summary>
    public string? NextStep(string friend, int level)
    {
        for (int step = 1; step <= Steps && level >= (step - 1) * StepApart; step++)
        {
            string[] ways = WaysTo(friend, step);
            if (Array.Exists(ways, WasTold))
            {
                continue;
            }

            if (Array.Find(ways, talks.MayPlay) is { } next)
            {
                return next;
            }

            if (!Array.TrueForAll(ways, IsOver))
            {
                return null;
            }
        }

        return null;
    }

    public string? GetTopicDialogue(string friend, NPCTopic topic, int level) => topic == NPCTopic.None ? null : ByDepth($"{friend}_topic_{topic}", level);

    public string? GetHobbyDialogue(string friend, NPCHobby hobby, int level) => hobby == NPCHobby.None ? null : ByDepth($"{friend}_hobby_{hobby}", level);

    /// <param name="isPromised">Whether the two have agreed on it: then nobody stays away for having been there lately.</param>
    public string? GetInviteDialogue(string friend, NPCFavoritePlace place, bool isPromised = false) => Open($"{friend}_invite_{place}") is { } id && (isPromised || said.IsFresh(id)) ? id : null;

    public string? GetDateDialogue(string friend, NPCFavoritePlace place) => Open(friend + Date + place) is { } id && said.IsFresh(id) ? id : null;

    /// <param name="answer">What he answers to: "gift_loved", "confess_no", "found_out".</param>
    public string? GetAnswer(string friend, string answer) => Open($"{friend}_{answer}");

    /// <summary>What he says to a present: what the story has for it, else something else to one that he has had before, and nothing that he has said lately.</summary>
    /// <param name="taste">"gift_loved", "gift_fine" or "gift_awful".</param>
    /// <param name="thing">By its id; a second favourite has a talk of its own.</param>
    public string? GetThanks(string friend, string taste, string thing, bool isRepeated) =>
        Open($"{friend}_brought_{thing}") ?? ((string[])[talks.Find($"{friend}_{taste}_{thing}")?.Id ?? $"{friend}_{taste}", $"{friend}_gift_again"]).Skip(isRepeated ? 1 : 0).FirstOrDefault(id => talks.MayPlay(id) && said.IsFresh(id));

    /// <summary>All the ways in which he says hello at that hour.</summary>
    public IEnumerable<TalkRow> GetGreetings(string friend, string when) =>
        s_greetings.Select(block => friend + block).Where(talks.MayPlay).SelectMany(id => talks.LinesOf(id, when)).Select(line => talks.ToPlayer(line.Texts) is var texts && texts != line.Texts ? line.With(texts) : line);

    /// <summary>Whether it wasn't talked about all week.</summary>
    public bool IsRested(string talk) => said.IsFresh(talk, SaidLately.LongRest);

    private string[] WaysTo(string friend, int step) => [.. s_variants.Select(variant => $"{friend}{Step}{step}{variant}").Where(id => talks.Find(id) != null)];

    private bool WasTold(string id) => saves.GetGameFlag(Talks.SeenFlag + id);

    /// <summary>Whether it was only for earlier days.</summary>
    private bool IsOver(string id) =>
        talks.Find(id)!.Conditions.Exists(condition => condition is { Kind: TalkConditionKind.Before, IsNot: false } && !talks.Holds("until_" + condition.Value));

    /// <summary>Who knows somebody well talks differently; what may not be said yet, or was said lately, leaves the lighter words.</summary>
    private string? ByDepth(string start, int level)
    {
        string[] fresh = [.. s_depths.Where(depth => level >= depth.From).Select(depth => start + depth.Name).Where(id => talks.MayPlay(id) && said.IsFresh(id))];
        return Array.Find(fresh, IsRested) ?? fresh.FirstOrDefault();
    }

    private string? Open(string id) => talks.MayPlay(id) ? id : null;
}
