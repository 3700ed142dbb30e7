using Corvane.Engine.Content;
using Corvane.Game.Items;

namespace Corvane.Game.Combat;

/// <summary>An item's effect that runs for a while.</summary>
public readonly record struct ActiveBuff(int Id, ItemEffectType Type, Asset? Source, float Duration, double EndTime)
{
    /// <summary>The share of it that is left.</summary>
    public float Remaining01(double now) => Duration <= 0f ? 0f : Engine.Maths.Clamp01((float)(EndTime - now) / Duration);
}
