namespace Corvane.Game.Combat;

/// <summary>How hard a blow is. Reactions, frozen frames, shakes and sounds go by it.</summary>
public enum HitPower
{
    Light = 0,
    Medium = 1,
    Strong = 2,
}
