namespace Corvane.Game.Combat;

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
