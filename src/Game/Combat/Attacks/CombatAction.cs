using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat.Attacks;

/// <summary>What the player does, told to the fighters around him.</summary>
public record struct CombatAction
{
    public CombatActionType Type;
    public Transform? Attacker;
    public Transform? Target;
    public Vector3 Position;
    public Vector3 Direction;
    public float Strength;
    public Attack? AttackData;

    /// <summary>The player opens with his special button: that is seen.</summary>
    public bool IsSpecial;
}

/// <summary>What the player does that others may answer.</summary>
public enum CombatActionType
{
    Attack = 0,
    Dodge = 1,
    Block = 2,
    Parry = 3,
    Hit = 4,
}

/// <summary>Somebody who watches what the player does, to block or dodge it.</summary>
public interface ICombatEventListener
{
    void OnCombatAction(CombatAction action);
}
