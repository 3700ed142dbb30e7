/*
 * Passes requests for the last-hit close-up to the current Instance and raises its completion
 * event again, so listeners stay subscribed here even if the effect behind it changes.
 */
using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Mode;

/// <summary>Holds the close-up of last hits. Without one nothing is ever pending.</summary>
public sealed class LastHitCameraRegistry : ManagerRegistry<LastHitCameraEffect>
{
    public event Action? OnEffectComplete;

    public bool IsPendingOrActive => Instance?.IsPendingOrActive ?? false;

    public bool IsEffectActive => Instance?.IsEffectActive ?? false;

    /// <summary>
    /// Without an instance the request is dropped and no OnEffectComplete follows from it, so a
    /// caller that waits should look at IsPendingOrActive too.
    /// </summary>
    public void TriggerLastHitEffect(Transform? player, Transform? enemy) => Instance?.TriggerLastHitEffect(player, enemy);

    public void CancelEffect() => Instance?.CancelEffect();

    protected override void Connect(LastHitCameraEffect service)
    {
        service.OnEffectComplete += TellComplete;
    }

    protected override void Disconnect(LastHitCameraEffect service)
    {
        service.OnEffectComplete -= TellComplete;
    }

    private void TellComplete() => OnEffectComplete?.Invoke();
}
