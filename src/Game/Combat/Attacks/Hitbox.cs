using Corvane.Engine;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Marks what a fighter strikes with: a hand, a foot, a weapon.</summary>
public sealed class Hitbox : Component
{
    public HitboxId Identity;
}

/// <summary>What a fighter strikes with.</summary>
public enum HitboxId
{
    None = 0,
    RightHand = 1,
    LeftHand = 2,
    RightFoot = 3,
    LeftFoot = 4,
    Weapon = 5,
    OffHandWeapon = 6,
    Chain = 7,
}
