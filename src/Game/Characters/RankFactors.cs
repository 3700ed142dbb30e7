/*
 * Turns an enemy's rank into factors for health, experience and damage, with Basic and any
 * unlisted value giving 1.
 */
namespace Corvane.Game.Characters;

/// <summary>What a rank is worth.</summary>
public static class RankFactors
{
    public static float Health(EnemyRank rank) => rank switch
    {
        EnemyRank.Tough => 2.2f,
        EnemyRank.Elite => 5f,
        EnemyRank.Boss => 10f,
        _ => 1f,
    };

    /// <summary>
    /// Runs on its own scale: Elite gives 4 here but 5 for health, while Boss gives 10 in both.
    /// </summary>
    public static float Experience(EnemyRank rank) => rank switch
    {
        EnemyRank.Tough => 2f,
        EnemyRank.Elite => 4f,
        EnemyRank.Boss => 10f,
        _ => 1f,
    };

    /// <summary>Only for those without values of their own.</summary>
    public static float Damage(EnemyRank rank) => rank switch
    {
        EnemyRank.Tough => 1.5f,
        EnemyRank.Elite => 2f,
        EnemyRank.Boss => 3f,
        _ => 1f,
    };
}
