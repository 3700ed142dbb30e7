using Corvane.Engine;

namespace Corvane.Game.Combat;

/// <summary>Gives a fighter's blows an effect of their own.</summary>
public sealed class HitEffectProvider : Component, IHitEffectProvider
{
    public string hitEffectName = "HitEffect";

    public string GetHitEffectName() => hitEffectName;
}
