using Corvane.Engine;
using Corvane.Game.Gangs.Boards;

namespace Corvane.Game.Quests;

/// <content>What has to come first: a place on the town's boards, for the player or his gang, or another quest that has somebody whom this one needs.</content>
public sealed partial class QuestManager
{
    [Inject] private LeaderboardServiceImpl _fighterBoard = null!;
    [Inject] private GangLeaderboardServiceImpl _gangBoard = null!;

    /// <summary>Whoever has done a step may go on, whatever has become of his place: a board is wiped each week.</summary>
    public bool AreLeaderboardRankRequirementsMet(RuntimeQuest? quest) => quest is not { HasLeaderboardRankGate: true } || quest.objectives.Exists(static step => step.isCompleted)
        || (IsMet(quest.requiredIndividualRank, IndividualRank) && IsMet(quest.requiredGangRank, _gangBoard.PlayerRank));

    /// <summary>Knows which quest has somebody whom another one needs next.</summary>
    internal Func<RuntimeQuest, RuntimeQuest?>? FindEarlier { get; set; }

    /// <summary>Which places are missing, a line for each board, and where he stands, or which quest comes first; nothing when this one is open.</summary>
    public string? GetLockText(RuntimeQuest? quest) => TellGate(quest, (key, needed, now) =>
        $"{Host.Texts.Get($"QUEST_PREREQ_{key}_RANK", values: [needed])} {Host.Texts.Get("QUEST_PREREQ_CURRENT_RANK", values: [now])}")
        ?? (EarlierThan(quest) is { } earlier ? Host.Texts.Get("QUEST_FIRST", values: [earlier.title]) : null);

    /// <summary>How one gets there.</summary>
    public string? GetLockHint(RuntimeQuest? quest) => TellGate(quest, (key, _, _) => Host.Texts.Get("QUEST_LOCKED_" + key))
        ?? EarlierThan(quest)?.GetCurrentObjective(Now)?.description;

    private RuntimeQuest? EarlierThan(RuntimeQuest? quest) => quest is { status: QuestStatus.Active or QuestStatus.Available } ? FindEarlier?.Invoke(quest) : null;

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
