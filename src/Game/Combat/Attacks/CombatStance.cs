using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine;

namespace Corvane.Game.Combat.Attacks;

/// <summary>A fighting style: its moves, its bearing and its weapons.</summary>
public sealed class CombatStance : Asset
{
    public string StyleId = "";
    public int RequiredCombatMastery;
    public string DisplayNameKey = "";
    public string DescriptionKey = "";

    /// <summary>The name of its sign.</summary>
    public string Icon = "";

    /// <summary>Opens against somebody who stands farther off than <see cref="MinDistanceForGapCloser"/>.</summary>
    public Attack? GapCloserAttack;
    public float MinDistanceForGapCloser = 2.5f;
    public Attack? KnockDownAttack;
    public List<WeaponConfig> Weapons = [];
    public SlotPreference PreferredSlotType;
    public Vector2 ThrowCooldownRange = new(3f, 5f);
    public Attack? FinisherAttack;
    public float FinisherHPThreshold = 0.1f;
    public Attack? ParryAttack;
    public List<Attack> EnemyAttacks = [];

    /// <summary>What somebody who throws does to whoever stands right before him.</summary>
    public Attack? CloseAttack;

    /// <summary>Each blow of a chain that lands makes the next one so much harder, a strong one twice.</summary>
    public float LoadPerBlow;

    /// <summary>The first blow after a rest throws whoever is striking himself.</summary>
    public bool ThrowsAttackers;

    /// <summary>So many blows of a chain in time, one press for each, and the next one goes through a guard; 0 for never.</summary>
    public int BlowsToBreakGuard;
    public MotionClip? CombatStanceInAnimation;
    public MotionClip? IdleCombatAnimation;
    public Attack? NormalStartingAttack;
    public Attack? SpecialStartingAttack;

    public Attack? GetStartingAttack(ComboTiming timing) =>
        timing == ComboTiming.Delayed && SpecialStartingAttack != null ? SpecialStartingAttack : NormalStartingAttack;

    public Attack? GetDefaultStartingAttack() => NormalStartingAttack;

    public Attack? GetRandomEnemyAttack(Chance chance) =>
        (EnemyAttacks.Count > 0 ? chance.Pick(EnemyAttacks) : null) ?? NormalStartingAttack;
}

/// <summary>Whether a fighter of this style comes close or keeps off and throws.</summary>
public enum SlotPreference
{
    Inner = 0,
    Outer = 1,
}
