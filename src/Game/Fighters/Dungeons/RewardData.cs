using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Fighters.Dungeons;

/// <summary>What a dungeon pays, the more the farther one has come.</summary>
public sealed class RewardData : Asset
{
    [MustBeSet] public RewardTier[] rewardTiers = [];

    public sealed class RewardTier
    {
        /// <summary>It is paid from so many cleared rooms on.</summary>
        [AtLeast(0)] public int minRoomsCleared;
        public RewardItem[] rewards = [];
    }

    public sealed class RewardItem
    {
        public string itemName = "";
        public Picture? itemIcon;
        [AtLeast(0)] public int quantity;
        [AtLeast(0)] public int currencyAmount;
    }
}
