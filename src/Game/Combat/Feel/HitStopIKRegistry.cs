using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Feel;

/// <summary>Stands before whoever holds limbs on what they hit.</summary>
public sealed class HitStopIKRegistry : IHitStopIKService
{
    private IHitStopIKService? _implementation;

    public bool IsActive => _implementation?.IsActive ?? false;

    public void RegisterImplementation(IHitStopIKService service) => _implementation = service;

    public void TriggerHitStop(HitContactData data) => _implementation?.TriggerHitStop(data);

    public void CancelAllHitStops() => _implementation?.CancelAllHitStops();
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
