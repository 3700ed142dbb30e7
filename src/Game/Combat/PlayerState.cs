namespace Corvane.Game.Combat;

/// <summary>What the player does as a fighter.</summary>
public enum PlayerState
{
    Idle = 0,
    Attacking = 1,
    Knockdown = 2,
    Guarding = 3,
}
