using Corvane.Engine.Content;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Characters;

/// <summary>Who a fighter is, and the values that health, damage and critical hits are computed from.</summary>
public sealed class CharacterBaseStats : Asset
{
    public string characterId = "";
    public string characterName = "New Character";

    /// <summary>The person whose picture stands for this character, and the one beside the health bar.</summary>
    public string characterSprite = "";
    public string hpBarIcon = "";
    public Color backgroundColor = Color.White;
    [TextKey("UI")] public string description = "";

    public CharacterTier characterTier = CharacterTier.Common;
    public CharacterType characterType = CharacterType.Enemy;
    public CharacterFaction faction = CharacterFaction.None;

    /// <summary>All moves of the character's style are open without learning them.</summary>
    public bool styleTreeFullyUnlocked;
    public EnemyRank enemyRank;

    public float initialVitality;
    public float initialStrength = 10f;
    public float initialDefense = 10f;
    public float initialDexterity;
    public float initialCharm = 10f;
    public float initialCombatMastery;

    [AtLeast(1)] public float baseHealth = 100f;
    public float healthPerVitalityPoint = 0.1f;
    public float baseDamage = 10f;
    public float damagePerStrengthPoint = 0.1f;
    public float baseCritChance = 0.05f;
    public float critChancePerDexterityPoint = 0.01f;

    /// <summary>Not to be picked until the story opens it.</summary>
    public bool isLocked;

    /// <summary>Who is a friend already may be played only after this quest.</summary>
    public string playableAfterQuestId = "";

    public string SaveKey => characterId.Length > 0 ? characterId : characterName;

    public bool IsEnemy => characterType.HasFlag(CharacterType.Enemy);

    public float RankMultiplier => RankFactors.Health(enemyRank);

    public static bool IsSame(CharacterBaseStats? a, CharacterBaseStats? b) =>
        ReferenceEquals(a, b) || (a != null && b != null && string.Equals(a.SaveKey, b.SaveKey, StringComparison.OrdinalIgnoreCase));

    /// <summary>How much of a blow the defence takes away.</summary>
    public static float DamageReductionAt(float defense) => 1f - 100f / (defense + 100f);

    public bool MatchesSaveKey(string? key) => !string.IsNullOrEmpty(key) && (key == characterId || key == characterName);

    public bool CanBeRole(CharacterType role) => (characterType & role) != 0;

    public float HealthAt(float vitality) => baseHealth * (1f + healthPerVitalityPoint * vitality);

    public float DamageAt(float strength) => baseDamage * (1f + damagePerStrengthPoint * strength);

    public float CritAt(float dexterity) => Maths.Clamp01(baseCritChance + critChancePerDexterityPoint * dexterity);
}

public enum CharacterRole
{
    Player = 0,
    Ally = 1,
}

public enum CharacterTier
{
    Normal = 0,
    Common = 1,
    Rare = 2,
    SuperRare = 3,
    SuperSuperRare = 4,
}

/// <summary>The roles that a character can take.</summary>
[Flags]
public enum CharacterType
{
    None = 0,
    Player = 1,
    Ally = 2,
    Enemy = 4,
    NPC = 8,
}

public enum EnemyRank
{
    Basic = 0,
    Tough = 1,
    Elite = 2,
    Boss = 3,
}
