using System.Numerics;

namespace Corvane.Game.Combat.Blows;

/// <summary>Whatever takes blows.</summary>
public interface IDamageable
{
    /// <returns>Whether the blow landed; false when it was dodged, blocked, or met somebody who lies.</returns>
    bool TakeDamage(HitData hit);

    /// <summary>The reaction alone, without damage.</summary>
    void TakeHit(HitData hit);

    void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration);

    bool IsKnockedDown { get; }

    void ApplyStun(float duration);

    void ReleaseStun();
}

/// <summary>Somebody who may hold a guard: a blow on it has met him all the same.</summary>
public interface IGuarding
{
    bool IsGuarding { get; }
}

/// <summary>Whether somebody is still worth hitting, and where his body really is.</summary>
public interface ICombatStateProvider
{
    bool IsDead { get; }

    bool IsKnockedDown { get; }

    Vector3 RagdollCenterPosition { get; }
}
