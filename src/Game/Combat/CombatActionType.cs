namespace Corvane.Game.Combat;

/// <summary>What the player does that others may answer.</summary>
public enum CombatActionType
{
    Attack = 0,
    Dodge = 1,
    Block = 2,
    Parry = 3,
    Hit = 4,
}
