using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Voices;

/// <summary>
/// What is called over a race, a song or a friendly match that a quest wants. The calls belong to the quest, and the step's id stands in
/// their name: "s12_race" to S12's step "race".
/// </summary>
public sealed class GameCalls(Talks talks, QuestManager quests, TimeManager time)
{
    private string _calls = "";

    /// <summary>Finds out who has something to say about the game that begins now.</summary>
    public void Begin(ObjectiveType game)
    {
        _calls = "";
        foreach (RuntimeQuest quest in quests.GetActiveQuests())
        {
            if (quest.GetCurrentObjective(time.CurrentTimeOfDay) is { } step && step.type == game)
            {
                _calls = talks.All.FirstOrDefault(talk => talk.Kind == TalkKind.Calls && talk.Quest == quest.questId && talk.Id.Contains(step.objectiveId, StringComparison.Ordinal))?.Id ?? _calls;
            }
        }

        Say("start");
    }

    /// <summary>Everything that belongs to the moment, in its order.</summary>
    public void Say(string moment)
    {
        if (_calls.Length > 0 && talks.MayPlay(_calls))
        {
            foreach (TalkRow line in talks.LinesOf(_calls, moment))
            {
                talks.Say(line);
            }
        }
    }
}
