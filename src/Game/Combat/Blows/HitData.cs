using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat.Blows;

/// <summary>One blow, from whoever deals it to whoever takes it.</summary>
public record struct HitData
{
    /// <summary>Before guard and defence.</summary>
    public float DamageAmount;

    /// <summary>Metres a second along the ground.</summary>
    public Vector3 KnockbackForce;
    public float KnockbackDuration;

    /// <summary>From the receiver back toward the attacker.</summary>
    public Vector3 HitDirection;
    public HitPosition Position;
    public HitPower Power;
    public string OverrideHitSound;
    public string OverrideHitVFX;
    public Transform? Attacker;
    public bool IsCritical;

    /// <summary>Struck with a foot, which sounds different.</summary>
    public bool IsKick;

    /// <summary>What the player meant by it.</summary>
    public BlowKind Kind;

    /// <summary>Struck by a player who has waited for it, not in the middle of hammering.</summary>
    public bool IsFromRest;

    /// <summary>Whoever is striking himself falls over it.</summary>
    public bool ThrowsAttacker;

    /// <summary>No guard of an ordinary opponent holds it.</summary>
    public bool BreaksGuard;

    /// <summary>It goes past somebody who has taken two blows without a free moment.</summary>
    public bool IsFair;

    /// <summary>Neither guard nor parry stops it.</summary>
    public bool IsUnblockable;
    public Vector3 HitPoint;
    public float KnockdownForwardForce;
    public float KnockdownUpwardForce;
}

/// <summary>With which button the player has struck. Whoever does nothing but special ones strikes no better than with quick ones.</summary>
public enum BlowKind
{
    /// <summary>Somebody else's, or the answer to a parry.</summary>
    Other = 0,
    Quick = 1,
    Special = 2,
    SpecialAgain = 3,
}

/// <summary>How hard a blow is. Reactions, frozen frames, shakes and sounds go by it.</summary>
public enum HitPower
{
    Light = 0,
    Medium = 1,
    Strong = 2,
}

/// <summary>Where on the body a blow lands.</summary>
public enum HitPosition
{
    Top = 0,
    Mid = 1,
    Low = 2,
}
