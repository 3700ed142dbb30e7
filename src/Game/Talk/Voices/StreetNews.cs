using Corvane.Game.Quests;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Voices;

/// <summary>
/// What the town has to say of a quest that is over: its calls whose place begins with "in the street,". Each line is heard once, the
/// latest quest first, and said by whoever it belongs to: a passer-by, a friend who says hello, somebody whom a quest has left in the street.
/// </summary>
public sealed class StreetNews(Talks talks, QuestManager quests, SaidLately said)
{
    private const string Place = "in the street,";

    private ILookup<string, TalkScript>? _news;

    /// <summary>What somebody says next, and behind it what others answer; empty when he has nothing new.</summary>
    public List<TalkRow> Next(Predicate<string> speaker)
    {
        _news ??= talks.All.Where(static talk => talk.Kind == TalkKind.Calls && talk.Place.StartsWith(Place, StringComparison.Ordinal)).ToLookup(static talk => talk.Quest);
        IReadOnlyList<RuntimeQuest> done = quests.GetCompletedQuests();
        for (int i = done.Count - 1; i >= 0; i--)
        {
            foreach (TalkScript talk in _news[done[i].questId])
            {
                if (talks.MayPlay(talk.Id) && Find(talk, speaker) is { Count: > 0 } lines)
                {
                    return lines;
                }
            }
        }

        return [];
    }

    private List<TalkRow> Find(TalkScript talk, Predicate<string> speaker)
    {
        for (int i = 0; i < talk.Rows.Count; i++)
        {
            TalkRow line = talk.Rows[i];
            bool isAnswer = i > 0 && talk.Rows[i - 1].When == line.When;
            if (!isAnswer && said.TimesOf(line) == 0 && talks.Holds(line.When) && speaker(line.Who))
            {
                return [.. talk.Rows.Skip(i).TakeWhile(next => next.When == line.When)];
            }
        }

        return [];
    }
}
