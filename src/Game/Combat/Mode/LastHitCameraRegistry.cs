using Corvane.Engine;
using Corvane.Game.Cameras;

namespace Corvane.Game.Combat.Mode;

/// <summary>Holds the close-up of last hits. Without one nothing is ever pending.</summary>
public sealed class LastHitCameraRegistry
{
    private LastHitCameraEffect? _instance;

    public event Action? OnEffectComplete
    {
        add
        {
            if (Instance is { } effect)
            {
                effect.OnEffectComplete += value;
            }
        }

        remove
        {
            if (Instance is { } effect)
            {
                effect.OnEffectComplete -= value;
            }
        }
    }

    public LastHitCameraEffect? Instance => _instance.IsAlive() ? _instance : null;

    public bool IsPendingOrActive => Instance?.IsPendingOrActive ?? false;

    public bool IsEffectActive => Instance?.IsEffectActive ?? false;

    public void Register(LastHitCameraEffect effect) => _instance = effect;

    public void TriggerLastHitEffect(Transform? player, Transform? enemy) => Instance?.TriggerLastHitEffect(player, enemy);

    public void CancelEffect() => Instance?.CancelEffect();
}
