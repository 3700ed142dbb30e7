using Corvane.Engine;

namespace Corvane.Game.Combat.Feel;

/// <summary>Gives a fighter's blows an effect of their own.</summary>
public sealed class HitEffectProvider : Component, IHitEffectProvider
{
    public string hitEffectName = "HitEffect";

    public string GetHitEffectName() => hitEffectName;
}

/// <summary>Names the effect that a fighter's blows show.</summary>
public interface IHitEffectProvider
{
    string GetHitEffectName();
}
