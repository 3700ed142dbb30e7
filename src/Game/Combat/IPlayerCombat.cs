using Corvane.Engine;

namespace Corvane.Game.Combat;

/// <summary>What the player's body and camera have to know of his attacks.</summary>
public interface IPlayerCombat
{
    PlayerState CurrentState { get; }

    /// <summary>Whom he is hitting.</summary>
    Transform? ComboTarget { get; }

    void InterruptAttack();
}
