namespace Corvane.Game.Combat;

/// <summary>Which way a chain weapon pushes.</summary>
public enum KnockbackDirectionMode
{
    TowardTarget = 0,
    AttackerForward = 1,
    AwayFromAttacker = 2,
    PerpendicularToSwing = 3,
}
