using Corvane.Engine.Content;

namespace Corvane.Game.Kiosk;

public enum DailyRewardType
{
    Money = 0,
    Gem = 1,
    Item = 2,
    Skin = 3,
    Stats = 4,
}

/// <summary>What one day brings.</summary>
public sealed class DailyRewardData
{
    public DailyRewardType Type;
    [AtLeast(1)] public int Amount = 1;

    /// <summary>Which thing or costume.</summary>
    public string ItemId = "";

    /// <summary>Shown instead of the picture of its type.</summary>
    public string CustomIcon = "";
}

/// <summary>The pictures of presents.</summary>
public sealed class RewardIconConfig
{
    public string MoneyIcon = "coin";
    public string GemIcon = "gem";
    public string ItemIcon = "";
    public string SkinIcon = "";
    public string StatsIcon = "star";

    /// <summary>For a type without a picture of its own.</summary>
    public string DefaultIcon = "foodcover";

    public string GetRewardIcon(DailyRewardData reward)
    {
        string icon = reward.CustomIcon.Length > 0 ? reward.CustomIcon : reward.Type switch
        {
            DailyRewardType.Money => MoneyIcon,
            DailyRewardType.Gem => GemIcon,
            DailyRewardType.Item => ItemIcon,
            DailyRewardType.Skin => SkinIcon,
            _ => StatsIcon,
        };
        return icon.Length > 0 ? icon : DefaultIcon;
    }
}

/// <summary>The presents of a week, for whoever comes home every day.</summary>
public sealed class DailyLoginConfig : Asset, IChecked
{
    public const string AssetKey = "presents/daily";

    [MustBeSet] public List<DailyRewardData> weeklyRewards = [];
    public RewardIconConfig rewardIconConfig = new();

    /// <summary>Whether somebody who leaves a day out starts over.</summary>
    public bool resetStreakOnMissedDay = true;

    public void Check(IContentCheck check)
    {
        if (weeklyRewards.Count != DailyLoginData.Days)
        {
            check.Mistake($"these are {weeklyRewards.Count} presents for {DailyLoginData.Days} days");
        }

        for (int day = 1; day <= DailyLoginData.Days; day++)
        {
            check.NeedText($"FRIDGE_DAY_{day}");
        }
    }
}
