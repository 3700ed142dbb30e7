using Corvane.Engine.Content;
using Corvane.Game.Characters;

namespace Corvane.Game.Friends.Sparring;

/// <summary>
/// What makes a friendly match even: strong friends stand longer and hit harder, whatever the player has learned.
/// The numbers that count are in <c>content/combat/sparring.json</c>.
/// </summary>
public sealed class SparringConfigSO : Asset
{
    public const string SharedKey = "sparring";

    /// <summary>Health by rank, and how many blows of the player it takes at least.</summary>
    public int fixedHpBasic = 600;
    public int fixedHpTough = 1010;
    public int fixedHpElite = 1701;
    public int fixedHpBoss = 2860;
    public int minHitsBasic = 8;
    public int minHitsTough = 13;
    public int minHitsElite = 22;
    public int minHitsBoss = 36;

    /// <summary>From which reputation somebody belongs to a rank.</summary>
    public int tierRepTough = 400;
    public int tierRepElite = 600;
    public int tierRepBoss = 1100;

    /// <summary>After so many blows the player has had enough.</summary>
    public int loseHitsBasic = 20;
    public int loseHitsTough = 12;
    public int loseHitsElite = 9;
    public int loseHitsBoss = 7;

    /// <summary>Whoever has only this share of his health left gives up.</summary>
    public float concedeThreshold;
    public float dmgMultMin = 0.2f;
    public float dmgMultMax = 8f;

    /// <summary>How those defend themselves who have no way of their own.</summary>
    public float duelBlockChance = 0.4f;
    public float duelDodgeChance = 0.2f;
    public float duelCounterChance = 0.35f;
    public int duelPoiseHits = 2;
    public float duelPoiseCooldown = 2.5f;

    /// <summary>What a win gives to the player's name and a defeat takes; more against whoever stands above him.</summary>
    public int baseWin = 20;
    public int baseLoss = 30;
    public int rankBonusDivisor = 100;
    public float rankBonusCap = 2f;

    /// <summary>What a win teaches, as a share of a level.</summary>
    public float winXpLevelFraction = 0.03f;

    public EnemyRank GetSparringTier(int reputation)
    {
        int elite = Math.Max(tierRepElite, tierRepTough), boss = Math.Max(tierRepBoss, elite);
        return reputation >= boss ? EnemyRank.Boss : reputation >= elite ? EnemyRank.Elite : reputation >= tierRepTough ? EnemyRank.Tough : EnemyRank.Basic;
    }

    public int GetSparringHp(EnemyRank rank, float playerDamagePerHit)
    {
        (int health, int hits) = rank switch
        {
            EnemyRank.Tough => (fixedHpTough, minHitsTough),
            EnemyRank.Elite => (fixedHpElite, minHitsElite),
            EnemyRank.Boss => (fixedHpBoss, minHitsBoss),
            _ => (fixedHpBasic, minHitsBasic),
        };
        return Math.Max(1, (int)MathF.Ceiling(MathF.Max(health, MathF.Max(0f, playerDamagePerHit) * hits / MathF.Max(0.01f, 1f - concedeThreshold))));
    }

    public float GetSparringDamageMultiplier(EnemyRank rank, float playerMaxHealth, float ownDamage)
    {
        int hits = rank switch
        {
            EnemyRank.Tough => loseHitsTough,
            EnemyRank.Elite => loseHitsElite,
            EnemyRank.Boss => loseHitsBoss,
            _ => loseHitsBasic,
        };
        return ownDamage <= 0f ? 1f : Math.Clamp(MathF.Max(0f, playerMaxHealth) * (1f - concedeThreshold) / Math.Max(1, hits) / ownDamage, dmgMultMin, MathF.Max(dmgMultMin, dmgMultMax));
    }
}
