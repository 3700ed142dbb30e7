using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// How hard the others fight. Read it when it is needed and never keep it: quests and brawls change it.
/// The numbers that count are in <c>content/combat/difficulty.json</c>.
/// </summary>
public sealed class DifficultySettings : Asset
{
    /// <summary>How many may strike at one victim at a time.</summary>
    public int maxSimultaneousAttackers = 1;
    public Vector2 attackRequestInterval = new(2f, 4f);
    public float moveSpeed = 4f;

    /// <summary>Whether somebody whom the camera doesn't see may strike.</summary>
    public bool EnableBlindsideAttacks;

    /// <summary>Seconds until somebody answers a blow that he sees coming, from and to.</summary>
    public Vector2 reactionTime = new(0.1f, 0.3f);
    public float BlockChance = 0.5f;
    public float DodgeChance = 0.3f;

    /// <summary>Least seconds between the starts of two attacks on one victim.</summary>
    public float globalAttackCooldown = 2.5f;

    /// <summary>For so much longer it is somebody else's turn.</summary>
    public float repeatAttackerBlockWindow = 2f;
    public float sameEnemyAttackRecovery = 2f;

    /// <summary>How much of his patience a single opponent has; with four it is all of it.</summary>
    public float lowCountPacingFactor = 0.6f;

    /// <summary>Weaker blows than this don't stop an enemy who strikes.</summary>
    public HitPower enemyAttackArmorBreakPower = HitPower.Strong;
    public float priorityDistanceThreshold = 3.5f;
    public bool allowNonPriorityAttack = true;
    public float healthMultiplier = 1f;
    public float damageMultiplier = 1f;
    public float aggroRangeMultiplier = 1f;
}
