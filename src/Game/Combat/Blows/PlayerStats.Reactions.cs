using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Blows;

public sealed partial class PlayerStats
{
    /// <summary>He falls near where he stood: he has to find his way back into the fight.</summary>
    private const float PlayerThrownBy = 0.045f;

    private const float HitRecovery = 0.15f, KnockdownRecovery = 0.2f, AirborneKnockdown = 1f;

    /// <summary>How the body answers blows, by height, side and strength.</summary>
    public HitReactions? Reactions;
    public float LightHitStunDuration = 0.25f;
    public float MediumHitStunDuration = 0.45f;

    /// <summary>Used without a clip; with one a strong blow holds him as long as it plays.</summary>
    public float StrongHitStunDuration = 0.7f;
    public bool StrongHitFullLockout = true;

    /// <summary>From this share of the stun on, guard and dodge may end it.</summary>
    public float HitStunCancelWindow = 0.5f;

    /// <summary>Above 0 the player feels what hits him; how strongly is the matter of content/combat/feel.json.</summary>
    public float PlayerHitShakeIntensity = 12f;
    public ClipTransition? DeathAnimation;

    /// <summary>After so many blows without a free moment of this length the next one goes past.</summary>
    private const int MostInARow = 2;
    private const double FreeMoment = 0.25;

    private static readonly Vector3 s_eyes = new(0f, 0.12f, 0f);

    private int _blowsInARow;
    private double _freeSince = -999.0;
    private Alarm? _blindness;
    private SceneObject? _sand;
    private FighterBody _fighter = null!;
    private bool _isDying;

    public event Action? OnStandUpCompleted;

    public event Action<bool>? OnBlindChanged;

    [NotAuthored]
    public bool IsBlinded { get; private set; }

    /// <summary>Whether he has taken two blows and could do nothing in between.</summary>
    public bool NeedsMoment => _blowsInARow >= MostInARow && !HasHadMoment;

    private bool HasHadMoment => _fighter.IsInControl && Time.Now - _freeSince >= FreeMoment;

    public bool IsInHitStun => _fighter.State == FighterState.Hit;

    public bool CanCancelHitStun => _fighter.CanBreakFree;

    public bool IsKnockedDown => _fighter.IsDown;

    public bool IsStunned => _fighter.State == FighterState.Stunned;

    public void TakeHit(HitData hit)
    {
        _blowsInARow = HasHadMoment ? 1 : _blowsInARow + 1;
        if (PlayerHitShakeIntensity > 0f)
        {
            _feel.Shake(Transform, -PlayerHitShakeIntensity, hit.HitPoint == default ? Transform.Position + Vector3.UnitY * 1.2f : hit.HitPoint, false, hit.Power);
        }

        if (Host.ShowChance.Happens(0.5f))
        {
            _audio.PlaySFXAtPosition("PlayerGrunt", Transform.Position);
        }

        if (_player is { Grounded: false })
        {
            ApplyKnockdown(hit, true, AirborneKnockdown);
            return;
        }

        _player?.ResetMovementState();
        _player?.ClearInputBuffer();
        _fighter.Reel(hit);
    }

    (float Seconds, float FreeFrom) IFighter.HeldBy(HitData hit, float answer) => hit.Power switch
    {
        HitPower.Light => (LightHitStunDuration, HitStunCancelWindow),
        HitPower.Medium => (MediumHitStunDuration, HitStunCancelWindow),
        _ => (answer > 0f ? answer : StrongHitStunDuration, StrongHitFullLockout ? 1f : HitStunCancelWindow),
    };

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (!isKnockdownAttack || IsKnockedDown || IsDead || _dodge is { IsInvincible: true })
        {
            return;
        }

        _fights.EndCombo();
        _feel.Shake(Transform, -PlayerHitShakeIntensity, Transform.Position, hit.IsCritical, HitPower.Light);
        float fall = _fighter.Fall(hit);
        _fighter.GetUpAfter(fall, MathF.Max(0f, knockdownDuration - fall), hit.HitDirection);
    }

    /// <summary>Gets up after somebody has held him on the ground.</summary>
    public void PlayStandUpFromGrab(Vector3 hitDirection)
    {
        if (!IsKnockedDown)
        {
            _fighter.GetUpAfter(0f, 0f, hitDirection);
        }
    }

    public void ApplyStun(float duration)
    {
        if (_dodge is not { IsInvincible: true })
        {
            _fighter.Stun(duration);
        }
    }

    public void ReleaseStun() => _fighter.EndStun();

    /// <param name="effect">What is seen of it, on his head.</param>
    public void ApplyBlind(float duration, string effect = "")
    {
        Blind(true);
        if (!_sand.IsAlive())
        {
            _sand = _effects.GetInactive(effect);
            if (_sand != null)
            {
                _sand.Transform.SetParent(_clips?.SocketOf(Bone.Head).Transform ?? Transform, false);
                _sand.Transform.LocalPosition = s_eyes;
                _sand.SetActive(true);
            }
        }

        (_blindness ??= new Alarm(this, () => Blind(false))).Set(duration);
    }

    /// <summary>Ends the answer to a blow because something else comes.</summary>
    public void CancelHitReaction() => _fighter.End(FighterState.Hit);

    public void CancelKnockdown()
    {
        if (IsKnockedDown && !IsDead)
        {
            _fighter.Recover();
        }
    }

    public void CalmDown()
    {
        if (!IsDead)
        {
            _fighter.Recover();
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
        _isDying = _mercyUsed = false;
        _currentHealth = MaxHealth;
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        if (_player != null)
        {
            _player.Enabled = true;
        }

        if (_combat != null)
        {
            _combat.Enabled = true;
        }

        _clips?.Layers[ClipPlayer.HitLayer].Stop();
        _fighter.Recover();
        _player?.ResetMovementState();
        _player?.ForceIdleAnimation(0.3f);
        _fights.ExitCombat();
        Debug($"{characterData?.characterName} has been revived.");
    }

    private void OnBodyChanged(FighterState before, FighterState now)
    {
        if (before is FighterState.Free or FighterState.Attacking or FighterState.Guarding && now is FighterState.Stunned or FighterState.Dodging && Time.Now - _freeSince >= FreeMoment && !_enemies.IsInStory)
        {
            // What comes now counts anew. In the story's fights he is spared longer.
            _blowsInARow = 0;
        }

        _freeSince = before is FighterState.Hit or FighterState.Stunned or FighterState.Rising or FighterState.Paired ? Time.Now : _freeSince;
        if (now == FighterState.Free && before is FighterState.Hit or FighterState.Rising)
        {
            _player?.ClearInputBuffer();
            _combat?.SetHitRecovery(before == FighterState.Hit ? HitRecovery : KnockdownRecovery);
        }
    }

    private void Blind(bool isBlind)
    {
        IsBlinded = isBlind;
        if (!isBlind && _sand.IsAlive())
        {
            _effects.ReturnToPool(_sand);
            _sand = null;
        }

        OnBlindChanged?.Invoke(isBlind);
    }

    private IEnumerator Death(Vector3 hitDirection)
    {
        float rest = _fighter.Die(new HitData { HitDirection = hitDirection }, DeathAnimation);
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
