namespace Corvane.Game.Combat;

/// <summary>Names the effect that a fighter's blows show.</summary>
public interface IHitEffectProvider
{
    string GetHitEffectName();
}
