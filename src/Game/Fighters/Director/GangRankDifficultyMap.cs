using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// How hard a gang fights that stands above or below the player's in the town's list.
/// The numbers that count are in <c>content/combat/difficulty.json</c>.
/// </summary>
public sealed class GangRankDifficultyMap : Asset
{
    /// <summary>For fights in the street.</summary>
    public const string StreetKey = "difficulty/by-rank";

    /// <summary>For fights at their headquarters: one step harder.</summary>
    public const string HomeKey = "difficulty/at-home";

    public DifficultySettings[] tiersEasyToHard = [];
    public int evenMatchTierIndex = 1;
    public float ranksPerTier = 2.5f;

    /// <param name="playerRank">The place in the list; 1 is the top.</param>
    public DifficultySettings? ResolveByDelta(int playerRank, int opponentRank)
    {
        if (tiersEasyToHard.Length == 0)
        {
            return null;
        }

        float step = ranksPerTier > 0.01f ? ranksPerTier : 1f;
        int tier = Maths.Round((playerRank - opponentRank) / step + evenMatchTierIndex);
        return tiersEasyToHard[Math.Clamp(tier, 0, tiersEasyToHard.Length - 1)];
    }
}
