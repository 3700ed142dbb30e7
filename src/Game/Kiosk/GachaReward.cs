using Corvane.Engine.Content;

namespace Corvane.Game.Kiosk;

/// <summary>How rare a print is; the first is the best.</summary>
public enum GachaTier
{
    SSR = 0,
    SR = 1,
    R = 2,
    A = 3,
    B = 4,
    C = 5,
    D = 6,
    E = 7,
}

public enum GachaRewardType
{
    COSTUME = 0,
    COMBAT_STYLE = 1,
    ALLY = 2,
    EXP = 3,
    GOLD = 4,
    DIAMOND = 5,
}

/// <summary>What is on a print: something by itself, or so much of something.</summary>
public sealed record GachaReward(GachaRewardType rewardType, GachaTier tier, Asset? rewardObject = null, int quantity = 1);

/// <summary>A print in the album.</summary>
public sealed class PullEntry
{
    /// <summary>The how manieth of all.</summary>
    public int index;
    public string tier = "";
    public string type = "";

    /// <summary>The key of what it showed; for an amount its type.</summary>
    public string name = "";
    public int qty = 1;
}

public sealed class PullHistoryData
{
    /// <summary>The oldest first.</summary>
    public List<PullEntry> entries = [];
}
