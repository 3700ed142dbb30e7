namespace Corvane.Game.Combat;

/// <summary>What the player's body and camera have to know of his condition.</summary>
public interface IPlayerStats
{
    float CurrentHealth { get; }

    bool IsKnockedDown { get; }

    /// <summary>What buffs and injuries make of his pace.</summary>
    float SpeedMultiplier { get; }
}
