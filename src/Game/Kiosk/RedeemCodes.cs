using Corvane.Engine.Content;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Kiosk;

public enum CodeReedemRewardType
{
    Gold = 0,
    Gems = 1,
    Skin = 2,

    /// <summary>Everybody falls at the first hit until the game ends.</summary>
    OneShot = 3,
}

public sealed class RedeemableReward
{
    [MustBeSet] public string code = "";

    /// <summary>How the same code is written in the other language; empty where it is the same.</summary>
    public string otherSpelling = "";
    public CodeReedemRewardType rewardType;
    public int rewardValue;
    public CostumeSO? rewardSkin;

    internal bool IsCalled(string word) => word.Length > 0
        && (word.Equals(code, StringComparison.OrdinalIgnoreCase) || word.Equals(otherSpelling, StringComparison.OrdinalIgnoreCase));
}

/// <summary>The words that are worth something, as they stand on walls and notes of the town.</summary>
public sealed class RedeemCodes : Asset
{
    public const string AssetKey = "presents/codes";

    [MustBeSet] public List<RedeemableReward> redeemableRewards = [];
}
