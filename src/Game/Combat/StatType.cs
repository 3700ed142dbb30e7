namespace Corvane.Game.Combat;

/// <summary>What a character can grow in.</summary>
public enum StatType
{
    Vitality = 0,
    Strength = 1,
    Defense = 2,
    Dexterity = 3,
    Charm = 4,
    CombatMastery = 5,
}
