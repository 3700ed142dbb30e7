namespace Corvane.Game.Combat;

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
