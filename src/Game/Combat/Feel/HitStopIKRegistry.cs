using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using System.Numerics;

namespace Corvane.Game.Combat.Feel;

/// <summary>Stands before whoever holds limbs on what they hit.</summary>
public sealed class HitStopIKRegistry : Registry<IHitStopIKService>, IHitStopIKService
{
    public bool IsActive => Service?.IsActive ?? false;

    public void TriggerHitStop(HitContactData data) => Service?.TriggerHitStop(data);

    public void CancelAllHitStops() => Service?.CancelAllHitStops();
}

/// <summary>Holds a limb on what it has just hit.</summary>
public interface IHitStopIKService
{
    bool IsActive { get; }

    void TriggerHitStop(HitContactData data);

    void CancelAllHitStops();
}

/// <summary>What touched whom, for the limb that stays on its target for a moment.</summary>
public readonly record struct HitContactData(HitboxId ActiveHitbox, Vector3 ContactPoint, Vector3 TargetSurfacePoint, HitPower Power, Transform TargetTransform);
