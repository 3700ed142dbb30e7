namespace Corvane.Game.Combat.Blows;

/// <summary>In what one kind of fighter differs from another when a blow comes. <see cref="FighterBody.Take"/> asks, in this order.</summary>
public interface IFighter : IDamageable
{
    /// <summary>How his body answers blows, by height, side and strength.</summary>
    HitReactions? Reactions { get; }

    /// <summary>What is left of his health, 1 while it is whole. Whoever has little left may be finished off.</summary>
    float HealthShare => 1f;

    /// <summary>Worn out, so that he may be finished off but survives it.</summary>
    bool IsPostureBroken => false;

    /// <summary>Nothing can hurt him at the moment.</summary>
    bool IsUntouchable => false;

    /// <summary>Whether a guard that he shows stops anything.</summary>
    bool HoldsGuard => true;

    /// <summary>A blow met only air, because he was dodging.</summary>
    void Evade(HitData hit) { }

    /// <returns>Whether he turns the blow back; it then does nothing else.</returns>
    bool Parry(HitData hit) => false;

    /// <returns>The damage that gets through his guard.</returns>
    float Guard(HitData hit) => 0f;

    /// <returns>The damage that armour and defence leave.</returns>
    float Resist(float damage, HitData hit) => damage;

    /// <returns>Whether he has any health left.</returns>
    bool Suffer(float damage);

    void Die(HitData hit);

    /// <summary>How long a blow holds him, and from which share of that on he may dodge or guard again.</summary>
    /// <param name="answer">How long the clip lasts that answers the blow, 0 without one.</param>
    (float Seconds, float FreeFrom) HeldBy(HitData hit, float answer) => (answer, 1f);
}
