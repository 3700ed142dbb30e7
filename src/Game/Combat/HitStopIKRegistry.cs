/*
 * Forwards calls to the service registered last; before one is registered, IsActive is false and
 * the other calls do nothing, so callers needn't check.
 */
namespace Corvane.Game.Combat;

/// <summary>Stands before whoever holds limbs on what they hit.</summary>
public sealed class HitStopIKRegistry : IHitStopIKService
{
    private IHitStopIKService? _implementation;

    public bool IsActive => _implementation?.IsActive ?? false;

    public void RegisterImplementation(IHitStopIKService service) => _implementation = service;

    public void TriggerHitStop(HitContactData data) => _implementation?.TriggerHitStop(data);

    public void CancelAllHitStops() => _implementation?.CancelAllHitStops();
}
