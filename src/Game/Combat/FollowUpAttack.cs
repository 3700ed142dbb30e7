namespace Corvane.Game.Combat;

/// <summary>The way from one attack to the next.</summary>
public sealed class FollowUpAttack
{
    public ComboTiming RequiredTiming;
    public Attack? NextAttack;
}
