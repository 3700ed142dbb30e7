using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>Everybody who fights against the player: how, for whom, and what beating him is worth.</summary>
public sealed class EnemyDatabase : Asset
{
    public const string SharedKey = "EnemyDatabase";

    public List<EnemyEntry> entries = [];

    /// <summary>Rows are known by the character's name: two records of one name are one opponent.</summary>
    public EnemyEntry? GetByCharacterStats(CharacterBaseStats? character) =>
        character is { characterName.Length: > 0 } ? entries.Find(entry => entry.characterStats?.characterName == character.characterName) : null;

    public EnemyEntry? GetByEnemyType(string? enemyType) => string.IsNullOrEmpty(enemyType) ? null : entries.Find(entry => entry.enemyType == enemyType);

    public List<EnemyEntry> GetByGang(CharacterFaction gang) => entries.FindAll(entry => entry.gang == gang);

    public List<EnemyEntry> GetByRank(EnemyRank rank) => entries.FindAll(entry => entry.rank == rank);
}

/// <summary>One opponent. What is -1 leaves the value of his template.</summary>
public sealed class EnemyEntry
{
    public const string AnyType = "DefaultEnemy";

    public CharacterBaseStats? characterStats;
    public EnemyArchetype? archetype;

    /// <summary>His body, for those who put him into the town.</summary>
    public AssetKey<Template> prefabReference;
    public CharacterFaction gang = CharacterFaction.None;
    public EnemyRank rank;

    /// <summary>The name that quests count.</summary>
    public string enemyType = AnyType;
    public bool isChallengeIssuer;
    public CombatStance? combatStance;
    public Vector2 attackIntervalOverride = new(-1f, -1f);
    public float circlingDistanceOverride = -1f;
    [AtLeast(1)] public int baseMaxHealth = 100;
    [AtLeast(0)] public float xpReward = 10f;
    public int maxKnockdownHits = 3;

    public string DisplayName => characterStats is { characterName.Length: > 0 } character ? character.characterName : enemyType;

    public float EffectiveHP => RankFactors.Health(rank) * baseMaxHealth;
}
