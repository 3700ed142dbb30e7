using System.Numerics;

namespace Corvane.Game.Combat;

/// <summary>Whether somebody is still worth hitting, and where his body really is.</summary>
public interface ICombatStateProvider
{
    bool IsDead { get; }

    bool IsKnockedDown { get; }

    Vector3 RagdollCenterPosition { get; }
}
