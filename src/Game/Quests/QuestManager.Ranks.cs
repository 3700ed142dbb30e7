using Corvane.Engine;
using Corvane.Game.Gangs.Boards;

namespace Corvane.Game.Quests;

/// <content>Quests that want to see the player, or his gang, at a place of the town's boards first.</content>
public sealed partial class QuestManager
{
    [Inject] private LeaderboardServiceImpl _fighterBoard = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;

    /// <summary>Whoever has done a step may go on, whatever has become of his place: a board is wiped each week.</summary>
    public bool AreLeaderboardRankRequirementsMet(RuntimeQuest? quest) => quest is not { HasLeaderboardRankGate: true } || quest.objectives.Exists(static step => step.isCompleted)
        || (IsMet(quest.requiredIndividualRank, IndividualRank) && IsMet(quest.requiredGangRank, _gangBoard.PlayerRank));

    /// <summary>Which places are missing, a line for each board, and where he stands; nothing when the quest is open.</summary>
    public string? GetLeaderboardRankGateText(RuntimeQuest? quest) => TellGate(quest, (key, needed, now) =>
        $"{Host.Texts.Get($"QUEST_PREREQ_{key}_RANK", values: [needed])} {Host.Texts.Get("QUEST_PREREQ_CURRENT_RANK", values: [now])}");

    /// <summary>How one gets there.</summary>
    public string? GetLeaderboardRankGateHint(RuntimeQuest? quest) => TellGate(quest, (key, _, _) => Host.Texts.Get("QUEST_LOCKED_" + key));

    private int IndividualRank => _fighterBoard.GetPlayerRank().CurrentRank;

    private static bool IsMet(int needed, int now) => needed <= 0 || (now > 0 && now <= needed);

    private string? TellGate(RuntimeQuest? quest, Func<string, int, int, string> tell)
    {
        if (quest == null || AreLeaderboardRankRequirementsMet(quest))
        {
            return null;
        }

        (string Key, int Needed, int Now)[] gates = [("INDIVIDUAL", quest.requiredIndividualRank, IndividualRank), ("GANG", quest.requiredGangRank, _gangBoard.PlayerRank)];
        return string.Join("\n", gates.Where(static gate => !IsMet(gate.Needed, gate.Now)).Select(gate => tell(gate.Key, gate.Needed, gate.Now)));
    }

    /// <summary>Whoever looks at a quest sees at once that it has opened.</summary>
    private void Reopen(int before, int now)
    {
        DiscoverAvailableQuests();
        Tell(OnActiveQuestsReset);
    }
}
