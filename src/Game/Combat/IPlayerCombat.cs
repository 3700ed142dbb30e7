using Corvane.Engine;

namespace Corvane.Game.Combat;

/// <summary>What the player's body and camera have to know of his attacks.</summary>
public interface IPlayerCombat
{
    PlayerState CurrentState { get; }

    /// <summary>Whom he is hitting.</summary>
    Transform? ComboTarget { get; }

    /// <summary>Whom he is hitting or, between blows, whom he means.</summary>
    Transform? Opponent { get; }

    void InterruptAttack();
}
