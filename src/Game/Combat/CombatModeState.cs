namespace Corvane.Game.Combat;

/// <summary>Where the player stands between peace and a fight.</summary>
public enum CombatModeState
{
    Normal = 0,
    EnteringCombat = 1,
    InCombat = 2,
    ExitingCombat = 3,
}
