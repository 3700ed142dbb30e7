/*
 * Keeps one set of timings and weights per blow strength, from which HitStopIKHandler takes its
 * blend, hold and reach.
 */
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Feel;

/// <summary>How limbs stay on their targets, for each strength of a blow.</summary>
public sealed class HitStopIKConfig : Asset
{
    /// <summary>
    /// Unset values keep their defaults, so this lasts 0.08 + 0.04 + 0.06 = 0.18 seconds.
    /// </summary>
    public PerPowerConfig LightConfig = new() { ContactHoldDuration = 0.04f, BlendOutDuration = 0.06f, RotationWeight = 0.3f };
    public PerPowerConfig MediumConfig = new();
    public PerPowerConfig StrongConfig = new() { ContactHoldDuration = 0.14f, BlendOutDuration = 0.1f, RotationWeight = 0.5f };

    /// <summary>
    /// Any other power falls back to medium; callers share the instance, not a copy.
    /// </summary>
    public PerPowerConfig GetConfig(HitPower power) => power switch
    {
        HitPower.Light => LightConfig,
        HitPower.Strong => StrongConfig,
        _ => MediumConfig,
    };
}
