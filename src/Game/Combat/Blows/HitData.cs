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

    /// <summary>Neither guard nor parry stops it.</summary>
    public bool IsUnblockable;
    public Vector3 HitPoint;
    public float KnockdownForwardForce;
    public float KnockdownUpwardForce;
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
