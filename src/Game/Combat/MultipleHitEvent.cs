namespace Corvane.Game.Combat;

/// <summary>One of several blows within an attack.</summary>
public sealed class MultipleHitEvent
{
    /// <summary>Seconds from the clip's start.</summary>
    public float HitTime;
    public HitboxId[] ActiveHitboxes = [];
}
