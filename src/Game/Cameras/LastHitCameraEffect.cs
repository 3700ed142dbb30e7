/*
 * Slows time and narrows the view for a moment, around a point between two people.
 * TriggerLastHitEffect starts the routine Show, which sets Time.SlowMotion and hands the rig a
 * focus point and a change of field of view through three phases: slow down, hold, return.
 * Finished or cancelled, it ends in Restore, which undoes this. Meanwhile CombatCenteredCamera
 * sees IsPendingOrActive and suspends its automatic change of modes.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Cameras;

/// <summary>The short close-up in slow motion when the player's blow was somebody's last.</summary>
public sealed class LastHitCameraEffect : Component
{
    /// <summary>
    /// Shares of slowMotionDuration that add up to one: of 0.6 seconds, 0.3 slow down, 0.12 hold
    /// and 0.18 return.
    /// </summary>
    private const float SlowShare = 0.5f, HoldShare = 0.2f, RestoreShare = 0.3f;
    private const float FocusShare = 0.6f, FocusHeight = 1f;

    [MustBeSet] public CombatCenteredCamera? rig;

    public float slowMotionTimeScale = 0.15f;

    /// <summary>All in real seconds: a slowed effect would never end.</summary>
    public float slowMotionDuration = 0.6f;
    public float slowDownSpeed = 10f;
    public float cooldownDuration = 3f;

    /// <summary>Degrees.</summary>
    public float fovReduction = 8f;

    /// <summary>
    /// Far enough back that the cooldown doesn't hold off the first effect, even with the clock
    /// near zero.
    /// </summary>
    private double _lastTriggerTime = -100.0;
    private Routine? _sequence;
    private SceneObject? _focusPoint;

    /// <summary>Raised when an effect has run to its end. One that was cancelled raises nothing, so whoever waits also asks <see cref="IsPendingOrActive"/>.</summary>
    public event Action? OnEffectComplete;

    public bool IsEffectActive { get; private set; }

    public bool IsPendingOrActive => IsEffectActive;

    /// <summary>Real seconds of this frame; none while a blow or a menu holds the picture still.</summary>
    private float MovingFrameTime => Time.Scale > 0f ? Time.UnscaledFrameTime : 0f;

    public void TriggerLastHitEffect(Transform? player, Transform? enemy)
    {
        if (player == null || enemy == null || rig == null || Time.IsPaused || Time.RealNow - _lastTriggerTime < cooldownDuration)
        {
            return;
        }

        CancelEffect();
        _lastTriggerTime = Time.RealNow;
        _sequence = Run(Show(player, enemy));
    }

    public void CancelEffect()
    {
        // Stopped first, or the routine would go on with a focus point that Restore has destroyed.
        _sequence?.Stop();
        Restore();
    }

    protected override void OnDisable() => CancelEffect();

    private IEnumerator Show(Transform player, Transform enemy)
    {
        IsEffectActive = true;
        _focusPoint = World.Create("LastHitFocusPoint", scene: Object.Scene);
        PlaceFocus(player, enemy);
        for (float elapsed = 0f, length = SlowShare * slowMotionDuration; elapsed < length;)
        {
            elapsed += MovingFrameTime;
            // Closes a share of the gap that is left: at 60 frames a second a sixth, so 1 becomes
            // about 0.86, then 0.74. This only nears the goal, which the hold then sets exactly.
            Time.SlowMotion = Maths.Lerp(Time.SlowMotion, slowMotionTimeScale, MovingFrameTime * slowDownSpeed);
            rig!.ShowLastHit(_focusPoint.Transform, -fovReduction * Maths.Clamp01(elapsed / length));
            PlaceFocus(player, enemy);
            yield return null;
        }

        for (float elapsed = 0f, length = HoldShare * slowMotionDuration; elapsed < length;)
        {
            elapsed += MovingFrameTime;
            Time.SlowMotion = slowMotionTimeScale;
            PlaceFocus(player, enemy);
            yield return null;
        }

        for (float elapsed = 0f, length = RestoreShare * slowMotionDuration; elapsed < length;)
        {
            elapsed += MovingFrameTime;
            float share = Maths.Clamp01(elapsed / length);
            Time.SlowMotion = Maths.Lerp(slowMotionTimeScale, 1f, share);
            rig!.ShowLastHit(_focusPoint.Transform, -fovReduction * (1f - share));
            yield return null;
        }

        // Before the event, so that listeners find time at normal speed and IsPendingOrActive
        // false.
        Restore();
        OnEffectComplete?.Invoke();
    }

    private void PlaceFocus(Transform player, Transform enemy)
    {
        if (player.Object.IsAlive() && enemy.Object.IsAlive())
        {
            _focusPoint!.Transform.Position = Vector3.Lerp(player.Position, enemy.Position, FocusShare) + Vector3.UnitY * FocusHeight;
        }
    }

    private void Restore()
    {
        // Cancelling also comes here with nothing running: then a slow motion set elsewhere stays,
        // and the rig, which may be unset, isn't touched.
        if (!IsEffectActive)
        {
            return;
        }

        IsEffectActive = false;
        Time.SlowMotion = 1f;
        rig!.ShowLastHit(null, 0f);
        _focusPoint?.Destroy();
        _focusPoint = null;
    }
}
