using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Combat;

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
}
