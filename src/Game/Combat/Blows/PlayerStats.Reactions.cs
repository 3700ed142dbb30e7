using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Blows;

public sealed partial class PlayerStats
{
    private const float FastestKnockback = 50f, HitRecovery = 0.15f, KnockdownRecovery = 0.2f, AirborneKnockdown = 1f;

    /// <summary>How the body answers blows, by height, side and strength.</summary>
    public HitReactions? Reactions;
    public float LightHitStunDuration = 0.25f;
    public float MediumHitStunDuration = 0.45f;

    /// <summary>Used without a clip; with one a strong blow holds him as long as it plays.</summary>
    public float StrongHitStunDuration = 0.7f;
    public bool StrongHitFullLockout = true;

    /// <summary>From this share of the stun on, guard and dodge may end it.</summary>
    public float HitStunCancelWindow = 0.5f;

    /// <summary>0 leaves out what makes blows on the player felt.</summary>
    public float PlayerHitShakeIntensity = 12f;
    public ClipTransition? DeathAnimation;

    private Routine? _hitState, _knockback, _knockdown, _stun, _blindness;
    private bool _isDying;

    public event Action? OnStandUpCompleted;

    public event Action<bool>? OnBlindChanged;

    [NotAuthored]
    public bool IsBlinded { get; private set; }

    [NotAuthored]
    public bool IsInHitStun { get; private set; }

    [NotAuthored]
    public bool CanCancelHitStun { get; private set; }

    [NotAuthored]
    public bool IsKnockedDown { get; private set; }

    [NotAuthored]
    public bool IsStunned { get; private set; }

    public void TakeHit(HitData hit)
    {
        if (PlayerHitShakeIntensity > 0f)
        {
            _cameraShakeRegistry.Shake(Transform, -PlayerHitShakeIntensity, hit.HitPoint == default ? Transform.Position + Vector3.UnitY * 1.2f : hit.HitPoint, false, hit.Power);
        }

        if (Host.ShowChance.Happens(0.5f))
        {
            _audioRegistry.PlaySFXAtPosition("PlayerGrunt", Transform.Position);
        }

        _guard?.ForceExitGuard();
        if (_player is { Grounded: false })
        {
            ApplyKnockdown(hit, true, AirborneKnockdown);
            return;
        }

        _combat?.InterruptAttack();
        _player?.ResetMovementState();
        _player?.SetRotationEnabled(false);
        _player?.ClearInputBuffer();
        _hitState?.Stop();
        _hitState = Run(HitState(hit));
        if (hit.KnockbackForce.LengthSquared() > 0.1f)
        {
            _knockback?.Stop();
            _knockback = Run(Knockback(Reactions?.PushOf(hit, Transform) ?? hit.KnockbackForce, hit.KnockbackDuration));
        }
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (!isKnockdownAttack || IsKnockedDown || IsDead || _dodge is { IsInvincible: true })
        {
            return;
        }

        _cameraShakeRegistry.Shake(Transform, -PlayerHitShakeIntensity, Transform.Position, hit.IsCritical, HitPower.Light);
        float fall = Fall(hit.HitDirection);
        _knockdown?.Stop();
        _knockdown = Run(LieAndStandUp(MathF.Max(knockdownDuration, fall), hit.HitDirection));
    }

    /// <summary>Gets up after somebody has held him on the ground.</summary>
    public void PlayStandUpFromGrab(Vector3 hitDirection)
    {
        if (!IsKnockedDown)
        {
            IsKnockedDown = true;
            _combat?.SetKnockdownState(true);
            _player?.SetMovementEnabled(false);
            _player?.SetRotationEnabled(false);
            _knockdown?.Stop();
            _knockdown = Run(LieAndStandUp(0f, hitDirection));
        }
    }

    public void ApplyStun(float duration)
    {
        if (!IsStunned && _dodge is not { IsInvincible: true })
        {
            _stun?.Stop();
            _stun = Run(Stun(duration));
        }
    }

    public void ReleaseStun()
    {
        if (IsStunned)
        {
            _stun?.Stop();
            IsStunned = false;
            GiveControlBack();
        }
    }

    public void ApplyBlind(float duration)
    {
        _blindness?.Stop();
        _blindness = Run(Blindness(duration));
    }

    /// <summary>Ends a stun because the player goes on with something else.</summary>
    public void CancelHitState()
    {
        if (CancelHitReaction())
        {
            GiveControlBack();
        }
    }

    /// <summary>Ends the stun, but leaves the controls to whoever holds them.</summary>
    public bool CancelHitReaction()
    {
        bool wasStunned = IsInHitStun;
        _hitState?.Stop();
        _knockback?.Stop();
        IsInHitStun = CanCancelHitStun = false;
        _clips?.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.05f);
        return wasStunned;
    }

    public void CancelKnockdown()
    {
        if (IsKnockedDown && !IsDead)
        {
            _knockdown?.Stop();
            EndKnockdown();
        }
    }

    public void Die(Vector3 hitDirection)
    {
        if (_isDying)
        {
            return;
        }

        _isDying = true;
        Debug($"{characterData?.characterName} has died.");
        Run(Death(hitDirection));
    }

    /// <summary>Back on his feet with full health, and able to do everything at once.</summary>
    public void Revive()
    {
        _isDying = _mercyUsed = IsKnockedDown = IsStunned = IsInHitStun = CanCancelHitStun = false;
        _knockdown?.Stop();
        _hitState?.Stop();
        _knockback?.Stop();
        _stun?.Stop();
        _currentHealth = MaxHealth;
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        if (_player != null)
        {
            _player.Enabled = true;
        }

        if (_combat != null)
        {
            _combat.Enabled = true;
            _combat.SetKnockdownState(false);
        }

        _clips?.Layers[ClipPlayer.HitLayer].Stop();
        GiveControlBack();
        _player?.ResetMovementState();
        _player?.ForceIdleAnimation(0.3f);
        _combatModeService.ExitCombat();
        Debug($"{characterData?.characterName} has been revived.");
    }

    private void GiveControlBack()
    {
        if (!IsStunned && !IsInHitStun && !IsDead)
        {
            _player?.SetRotationEnabled(true);
            _player?.SetMovementEnabled(true);
        }
    }

    private IEnumerator HitState(HitData hit)
    {
        ClipState? clip = _clips != null && Reactions != null ? Reactions.Play(_clips, hit, Transform) : null;
        _combat?.CarryBy(clip);
        (float duration, float cancel) = hit.Power switch
        {
            HitPower.Light => (LightHitStunDuration, HitStunCancelWindow),
            HitPower.Medium => (MediumHitStunDuration, HitStunCancelWindow),
            _ => (clip?.Length ?? StrongHitStunDuration, StrongHitFullLockout ? 1f : HitStunCancelWindow),
        };
        IsInHitStun = true;
        CanCancelHitStun = false;
        _player?.SetMovementEnabled(false);
        for (float elapsed = 0f; elapsed < duration; elapsed += Time.FrameTime)
        {
            CanCancelHitStun |= elapsed >= duration * cancel;
            yield return null;
        }

        IsInHitStun = CanCancelHitStun = false;
        _clips?.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.2f);
        _player?.ClearInputBuffer();
        _combat?.SetHitRecovery(HitRecovery);
        GiveControlBack();
    }

    private IEnumerator Knockback(Vector3 velocity, float duration)
    {
        if (velocity.Length() > FastestKnockback)
        {
            velocity = Vector3.Normalize(velocity) * FastestKnockback;
        }

        for (float elapsed = 0f; elapsed < duration; elapsed += Time.FrameTime)
        {
            float t = elapsed / duration;
            _body?.Move(velocity * ((1f - t * t) * Time.FrameTime));
            yield return null;
        }
    }

    /// <summary>Falls, and tells how long that takes.</summary>
    private float Fall(Vector3 hitDirection)
    {
        _hitState?.Stop();
        _knockback?.Stop();
        _stun?.Stop();
        IsInHitStun = CanCancelHitStun = IsStunned = false;
        _clips?.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.1f);
        _combat?.SetKnockdownState(true);
        IsKnockedDown = true;
        _player?.SetMovementEnabled(false);
        ClipTransition? fall = Reactions?.Knockdown.GetKnockdownClip(Maths.Level(hitDirection), Transform) ?? (IsDead ? DeathAnimation : null);
        if (_clips == null || fall?.Motion is not { } clip)
        {
            return 0f;
        }

        ClipState state = _clips.Play(clip, 0.1f, fromStart: true);
        _combat?.CarryBy(state);
        return state.Length;
    }

    private IEnumerator LieAndStandUp(float seconds, Vector3 direction)
    {
        yield return Wait.Seconds(seconds);
        if (_clips != null && Reactions?.Knockdown.GetStandUpClip(Maths.Level(direction), Transform)?.Motion is { } rise)
        {
            ClipState state = _clips.Play(rise, 0.1f, fromStart: true);
            _combat?.CarryBy(state);
            yield return Wait.Seconds(state.Length);
        }

        EndKnockdown();
        OnStandUpCompleted?.Invoke();
    }

    private void EndKnockdown()
    {
        // The body refuses to move as long as it lies.
        IsKnockedDown = false;
        _combat?.SetKnockdownState(false);
        _combat?.SetHitRecovery(KnockdownRecovery);
        GiveControlBack();
    }

    private IEnumerator Stun(float duration)
    {
        IsStunned = true;
        _combat?.InterruptAttack();
        _guard?.ForceExitGuard();
        _dodge?.CancelDodge();
        _player?.SetMovementEnabled(false);
        _player?.SetRotationEnabled(false);
        yield return Wait.Seconds(duration);
        IsStunned = false;
        GiveControlBack();
    }

    private IEnumerator Blindness(float duration)
    {
        IsBlinded = true;
        OnBlindChanged?.Invoke(true);
        yield return Wait.Seconds(duration);
        IsBlinded = false;
        OnBlindChanged?.Invoke(false);
    }

    private IEnumerator Death(Vector3 hitDirection)
    {
        float rest;
        if (IsKnockedDown)
        {
            _knockdown?.Stop();
            rest = _clips?.Current is { HasEnded: false } lying ? MathF.Max(0f, lying.Length - lying.Time) : 0f;
        }
        else
        {
            rest = Fall(hitDirection);
        }

        if (_player != null)
        {
            _player.Enabled = false;
        }

        if (_combat != null)
        {
            _combat.Enabled = false;
        }

        yield return Wait.Seconds(rest);
        if (_isDying)
        {
            _uiRegistry.ShowGameOver(Revive);
        }
    }
}
