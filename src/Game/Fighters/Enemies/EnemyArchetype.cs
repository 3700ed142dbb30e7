using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Enemies;

/// <summary>How one type of opponent fights. Commanders and medics have habits of their own; everybody else is what these values make him.</summary>
public sealed class EnemyArchetype : Asset
{
    public ArchetypeType Type;

    /// <summary>Seconds between two wishes to strike, from and to.</summary>
    public Vector2 AttackInterval = new(2f, 4f);
    public float BlockChance = 0.3f;
    public float DodgeChance = 0.1f;
    public float MoveSpeed = 3.5f;

    /// <summary>How many blows he strings together while they land.</summary>
    public int LongestChain = 1;

    /// <summary>His own way of coming; he shows it on the last metres.</summary>
    public MotionClip? Gait;

    /// <summary>What he has in his hand, what whirls about it, and what he wears on his left forearm.</summary>
    public string Holds = "";
    public string Swings = "";
    public string Wears = "";
    public float RunSpeedMultiplier = 2f;
    public float CirclingDistance = 5f;

    /// <summary>The longer, the rarer he changes his place while he waits.</summary>
    public float CirclingDuration = 2f;
    public float HPModifier = 1f;
    public float DamageModifier = 1f;
    public float KnockbackResistMultiplier = 1f;
    public bool SkipCircling;
    public bool IgnoreAttackToken;

    /// <summary>Leaves the fighting to the others as long as there are any.</summary>
    public bool IsSupport;

    /// <summary>Gets faster, stronger and more impatient with every wound.</summary>
    public bool HPScalingEnabled;
    public float HPScalingMinFactor = 0.3f;
    public float HPScalingDamageMax = 1.5f;
    public float HPScalingSpeedMax = 2f;
    public bool UseLinearHPScaling;
    public float HPScalingFactor = 0.35f;
    public float HPScalingCap = 1.35f;
    public float BerserkerStageThreshold50 = 0.5f;
    public float BerserkerStageThreshold25 = 0.25f;

    public bool WeightedAttackSelectionEnabled;
    public List<WeightedAttack> WeightedAttackPool = [];
    public float LowHPThreshold = 0.5f;

    /// <summary>Whether he waits in the first row as gladly as behind it.</summary>
    public bool PreferInnerRing = true;
    public float CounterAfterBlockChance;
    public float CounterAfterDodgeChance;

    /// <summary>Least seconds between two parries; 0 for those who never parry.</summary>
    public float ParryCooldown;

    /// <summary>The share of a quick blow from the front that gets past his arms, and what a special one is worth.</summary>
    public float QuickShare = 1f;
    public float SpecialShare = 1.1f;

    /// <summary>When his blow has met nobody he sways so long, and takes so many times as much.</summary>
    public float SwayDuration = 0.9f;
    public float SwayingShare = 2f;

    /// <summary>How much of the usual time he is dazed when his blow is turned back on him.</summary>
    public float DazedShare = 1f;

    /// <summary>What a quick blow is worth while he loads one of his own; 0 for those whose arms are up even then.</summary>
    public float LoadingShare;

    /// <summary>How long he sways when somebody has waited for his raised hand and was quicker.</summary>
    public float SurprisedSeconds;

    /// <summary>Whether only a special blow stops one that he has begun.</summary>
    public bool IsStubborn = true;

    /// <summary>After so many quick blows in a row he has enough: he guards, steps aside, or simply strikes back.</summary>
    public int PatientBlows = 3;
    public float FedUpGuardChance = 0.35f;
    public float FedUpDodgeChance = 0.15f;

    /// <summary>How likely he steps aside from a special opener, and how much likelier each time.</summary>
    public float SeesSpecialChance = 0.4f;
    public float LearnsSpecialChance = 0.4f;

    public bool ArmorEnabled;
    public int ArmorHitsToBreak = 5;
    public float ArmorBreakDuration = 3f;
    public float ArmorDamageReduction = 0.9f;
    public string ArmorBreakSFX = "ShieldBreak";

    /// <summary>How he takes blows from the front that don't impress him: light ones, or all that his armour stops.</summary>
    public MotionClip? ShrugsOff;

    /// <summary>What he does now and then while he waits, in place of his gang's taunt.</summary>
    public MotionClip? Taunt;

    /// <summary>How long he stands there coloured before a blow; 0 strikes at once.</summary>
    public float AttackTelegraphDuration = 0.14f;
    public Color AttackTelegraphColor = new(1f, 0.85f, 0.3f, 1f);

    public bool GrabEnabled;
    public float GrabRange = 1.2f;
    public float GrabDamageMultiplier = 2f;
    public float GrabCooldown = 8f;
    public float GrabTelegraphDuration = 0.5f;
    public Attack? GrabAttack;

    public float CommandRadius = 8f;
    public float AllyAttackIntervalMultiplier = 1f;
    public float AllyDamageMultiplier = 1f;

    /// <summary>How long the others keep off when he falls.</summary>
    public float PanicDurationOnDeath;
    public string CommandAuraVFX = "";
    public string PanicVFX = "";

    public float HealRadius = 6f;
    public float HealCooldown = 10f;
    public float HealAmountPercent = 0.2f;
    public string HealVFX = "";
    public string HealSFX = "";

    public bool DebuffsEnabled;
    public float DebuffCooldown = 8f;
    public float BlindDuration = 3f;

    /// <summary>Hangs on the head of whoever has sand in his eyes.</summary>
    public string BlindVFX = "";
    public float DOTDuration = 5f;
    public float DOTDamagePerSecond = 3f;
    public bool CaltropsEnabled;
    public Template? CaltropTrapPrefab;
}

/// <summary>The twelve types that a player tells apart.</summary>
public enum ArchetypeType
{
    Rusher = 0,
    Swarm = 1,
    WeaponThrower = 2,
    Berserker = 3,
    Tank = 4,
    CounterFighter = 5,
    ShieldBearer = 6,
    Grappler = 7,
    FieldCommander = 8,
    Medic = 9,
    DirtyFighter = 10,
    ChainWielder = 11,
}

/// <summary>An attack and how often it is chosen, unhurt and hurt.</summary>
public sealed class WeightedAttack
{
    public Attack? Attack;
    public float NormalWeight = 1f;
    public float LowHPWeight = 1f;
}
