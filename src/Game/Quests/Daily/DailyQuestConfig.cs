using Corvane.Engine.Content;

namespace Corvane.Game.Quests.Daily;

/// <summary>
/// How many quests a day brings, what they pay at which level, and what another draw costs.
/// The numbers that count are in <c>content/quests/daily.json</c>.
/// </summary>
public sealed class DailyQuestConfig : Asset
{
    public int activeDailiesCount = 3;

    /// <summary>For so many days a quest doesn't come again, as long as there are others.</summary>
    public int antiRepeatBufferDays = 2;
    public int freeRerollsPerDay = 1;

    /// <summary>In diamonds.</summary>
    public int paidRerollCost = 50;
    public int maxRerollsPerDay = 3;
    public int completionBonusXP = 500;
    public int completionBonusGold = 5000;
    public int completionBonusTokens = 1;

    /// <summary>So much stands for the experience of a whole level.</summary>
    public float xpWeightPerLevel = 14000f;
    public float rewardMultiplier_1to10 = 1f;
    public float rewardMultiplier_11to20 = 1.5f;
    public float rewardMultiplier_21to30 = 2.5f;
    public float rewardMultiplier_31plus = 4f;
    public float difficultyMultiplier_1to10 = 1f;
    public float difficultyMultiplier_11to20 = 1.5f;
    public float difficultyMultiplier_21to30 = 2f;
    public float difficultyMultiplier_31plus = 2.5f;

    public float GetRewardMultiplier(int level) => level switch
    {
        <= 10 => rewardMultiplier_1to10,
        <= 20 => rewardMultiplier_11to20,
        <= 30 => rewardMultiplier_21to30,
        _ => rewardMultiplier_31plus,
    };

    public float GetDifficultyMultiplier(int level) => level switch
    {
        <= 10 => difficultyMultiplier_1to10,
        <= 20 => difficultyMultiplier_11to20,
        <= 30 => difficultyMultiplier_21to30,
        _ => difficultyMultiplier_31plus,
    };

    /// <summary>The share of a level that an authored value stands for.</summary>
    public int XpFromWeight(int authoredWeight, float xpRequiredForLevel) =>
        xpWeightPerLevel <= 0f ? authoredWeight : (int)MathF.Round(authoredWeight * xpRequiredForLevel / xpWeightPerLevel);
}
