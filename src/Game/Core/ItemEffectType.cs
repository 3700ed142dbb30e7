namespace Corvane.Game.Core;

/// <summary>What an item does to whoever uses or wears it.</summary>
public enum ItemEffectType
{
    NONE = 0,
    HEAL = 1,
    STRENGTH_BUFF = 2,
    DEFENSE_BUFF = 3,
    SPEED_BUFF = 4,
    CRITICAL_BUFF = 5,
    EXP_BUFF = 6,
    CHARM_BUFF = 7,
    HEAL_PERCENT = 8,
    VITALITY_BUFF = 9,
}
