using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Economy;
using Corvane.Game.Save;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Gangs.Boards;

/// <summary>What one place pays; from week to week the next of its rewards.</summary>
public sealed class LeaderboardRankRewardPool : Asset
{
    public const string KeyStart = "board/place-";

    [MustBeSet] public List<LeaderboardRankReward> rewards = [];
}

public sealed class LeaderboardRankReward
{
    public CurrencyType type;
    [AtLeast(1)] public int amount = 1;

    /// <summary>Lies in the envelope instead of the money, for whoever opens it himself and hasn't got it yet.</summary>
    public CostumeSO? costume;
}

public enum LeaderboardKind
{
    Individual = 0,
    Gang = 1,
}

/// <summary>
/// Pays for the first places of both boards, each once a week: the player's own and all below it. Whoever never looks gets it
/// when the week is over.
/// </summary>
public sealed class LeaderboardRewards(Host host, SaveSystemManager saves, MoneyManager money, GangLeaderboardServiceImpl gangs, LeaderboardServiceImpl fighters, SkinManager wardrobe)
{
    public const int Places = 3;

    public int RankOn(LeaderboardKind board) => board == LeaderboardKind.Gang ? gangs.PlayerRank : fighters.GetPlayerRank().CurrentRank;

    public LeaderboardRankReward? GetReward(int place) =>
        host.Assets.Get<LeaderboardRankRewardPool>(LeaderboardRankRewardPool.KeyStart + place)?.rewards is { Count: > 0 } rewards
            ? rewards[(saves.GetSaveData()?.Gangs.gangLeaderboardWeekNum ?? 0) % rewards.Count] : null;

    /// <summary>What he would get to wear; nothing where he gets money.</summary>
    public CostumeSO? CostumeOf(LeaderboardRankReward reward) => wardrobe.IsSkinOwned(reward.costume) ? null : reward.costume;

    public bool IsClaimed(LeaderboardKind board, int place) => Claimed(board)?.Contains(place) ?? false;

    /// <returns>What was paid; nothing for a place that isn't his, or that has paid already.</returns>
    public LeaderboardRankReward? Claim(LeaderboardKind board, int place)
    {
        if (Pay(board, place, true) is not { } reward)
        {
            return null;
        }

        saves.SaveGame();
        return reward;
    }

    /// <summary>The week is over. Whoever calls it saves the game.</summary>
    /// <returns>How many diamonds it was.</returns>
    internal int PayWhatIsLeft()
    {
        int diamonds = 0;
        foreach (LeaderboardKind board in (ReadOnlySpan<LeaderboardKind>)[LeaderboardKind.Individual, LeaderboardKind.Gang])
        {
            for (int place = 1; place <= Places; place++)
            {
                diamonds += Pay(board, place, false) is { type: CurrencyType.Diamond } reward ? reward.amount : 0;
            }

            Claimed(board)?.Clear();
        }

        return diamonds;
    }

    private LeaderboardRankReward? Pay(LeaderboardKind board, int place, bool isOpened)
    {
        if (place < RankOn(board) || Claimed(board) is not { } claimed || claimed.Contains(place) || GetReward(place) is not { } reward)
        {
            return null;
        }

        claimed.Add(place);
        if (isOpened && CostumeOf(reward) is { } costume)
        {
            wardrobe.AddOwnedSkin(costume);
        }
        else
        {
            money.AddCurrency(reward.type, reward.amount);
        }

        return reward;
    }

    private List<int>? Claimed(LeaderboardKind board) => saves.GetSaveData()?.Gangs is { } record ? board == LeaderboardKind.Gang ? record.claimedGangPlaces : record.claimedFighterPlaces : null;
}
