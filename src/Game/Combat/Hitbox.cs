using Corvane.Engine;

namespace Corvane.Game.Combat;

/// <summary>Marks what a fighter strikes with: a hand, a foot, a weapon.</summary>
public sealed class Hitbox : Component
{
    public HitboxId Identity;
}
