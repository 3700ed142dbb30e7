using Corvane.Engine;

namespace Corvane.Game.Combat.Attacks;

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

/// <summary>What the player does as a fighter.</summary>
public enum PlayerState
{
    Idle = 0,
    Attacking = 1,
    Knockdown = 2,
    Guarding = 3,
}
