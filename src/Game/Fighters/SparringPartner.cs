using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;

namespace Corvane.Game.Fighters;

/// <summary>Somebody in the street who likes to train. He falls when he has had enough, and gets up for another round.</summary>
public sealed partial class SparringPartner : CharacterCombat, IDamageable, ICombatStateProvider, IGuarding
{
    private const float Reach = 2.2f, Patience = 0.45f, LyingTime = 2.5f, Weight = 9.81f, TurnRate = 260f, GuardReach = 4f, Attention = 8f;

    public SparringRole role = SparringRole.Stand;

    /// <summary>Seconds from blow to blow.</summary>
    public float beat = 2f;
    public float maxHealth = 300f;

    /// <summary>What the player learns from knocking him out.</summary>
    public float experience = 25f;
    public HitReactions? reactions;
    public ClipTransition? guardIdle;
    public ClipTransition? guardHit;
    public ClipTransition? knockedOut;
    public EnemyHealthBar? healthBar;

    [Inject] private Player.IPlayerService? _players = null;

    private Routine? _reaction;
    private float _beatTimer;
    private float _calmTimer;
    private float _fall;
    private bool _owesBlow;
    private bool _isReacting;
    private bool _isRising;

    [NotAuthored]
    public float CurrentHealth { get; private set; }

    [NotAuthored]
    public bool IsKnockedDown { get; private set; }

    [NotAuthored]
    public bool IsStunned { get; private set; }

    public bool IsDead => CurrentHealth <= 0f;

    public Vector3 RagdollCenterPosition =>
        IsKnockedDown && _animationPlayer != null ? _animationPlayer.SocketOf(Bone.Hips).Transform.Position with { Y = Transform.Position.Y } : Transform.Position;

    public bool IsGuarding => role == SparringRole.Guard && !_isReacting && !IsStunned && !IsDead && !IsKnockedDown && IsPlayerFighting;

    private bool IsPlayerFighting => _combatModeService.IsCombatModeEnabled;

    private bool IsBusy => _isReacting || IsStunned || IsDead || IsKnockedDown;

    public bool TakeDamage(HitData hit)
    {
        if (IsDead || _isRising)
        {
            return false;
        }

        if (IsGuarding && !hit.IsUnblockable)
        {
            Vector3 place = hit.HitPoint == default ? Transform.Position + Vector3.UnitY * 1.3f : hit.HitPoint;
            _vfxEffectRegistry.Spawn("BlockEffect", place, Maths.Look(-hit.HitDirection), _audioRegistry);
            _cameraShakeRegistry.Shake(Transform, 0f, place, false, HitPower.Light);
            _reaction?.Stop();
            _reaction = Run(Block());
            return false;
        }

        CurrentHealth = MathF.Max(0f, CurrentHealth - hit.DamageAmount);
        healthBar?.UpdateHealth(CurrentHealth);
        _owesBlow = true;
        if (IsDead)
        {
            _players?.GetComponent<PlayerStats>()?.GainXp(experience);
        }

        if (IsKnockedDown)
        {
            return true;
        }

        if (IsDead)
        {
            Fall(hit, knockedOut, LyingTime);
        }
        else
        {
            TakeHit(hit);
        }

        return true;
    }

    public void TakeHit(HitData hit)
    {
        InterruptAttack();
        _reaction?.Stop();
        IsStunned = false;
        _reaction = Run(React(hit));
        if (Host.ShowChance.Happens(0.4f))
        {
            _audioRegistry.PlaySFXAtPosition("EnemyGrunt", Transform.Position);
        }
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (isKnockdownAttack && !IsKnockedDown)
        {
            Fall(hit, reactions?.Knockdown.GetKnockdownClip(hit.HitDirection, Transform), knockdownDuration);
        }
    }

    public void ApplyStun(float duration)
    {
        if (!IsDead && !IsKnockedDown)
        {
            InterruptAttack();
            _reaction?.Stop();
            _reaction = Run(Stun(duration));
        }
    }

    public void ReleaseStun()
    {
        if (IsStunned)
        {
            _reaction?.Stop();
            IsStunned = false;
        }
    }

    protected override void OnStart()
    {
        base.OnStart();
        CurrentHealth = maxHealth;
        healthBar?.SetMaxHealth(maxHealth);
        (_home, _homeYaw) = (Transform.Position, Transform.Yaw);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        float frame = Time.FrameTime;
        _fall = _characterController is { IsGrounded: true } ? 1f : MathF.Min(30f, _fall + Weight * frame);
        _characterController?.Move(-Vector3.UnitY * (_fall * frame));
        if (IsBusy || IsInCombo)
        {
            _calmTimer = 0f;
            return;
        }

        _calmTimer += frame;
        Transform? player = _players?.PlayerTransform;
        Vector3 way = player == null ? Vector3.Zero : Maths.Level(player.Position - Transform.Position);
        if (player == null || !IsPlayerFighting || way.Length() > Attention)
        {
            Rest();
            return;
        }

        TurnTo(Maths.Yaw(way));
        if (KeepDistance(player.Position, way.Length()))
        {
            return;
        }

        if ((IsGuarding && way.Length() < GuardReach ? guardIdle?.Motion : null) is { } guard)
        {
            _animationPlayer?.Play(guard, 0.12f);
        }
        else if (CurrentStance?.IdleCombatAnimation is { } stance)
        {
            _animationPlayer?.Play(stance, 0.2f);
        }

        if (way.Length() < Reach && WantsToStrike(frame))
        {
            StartSpecificAttack(CurrentStance?.GetRandomEnemyAttack(Host.Chance), player, null);
        }
    }

    private bool WantsToStrike(float frame)
    {
        if (role == SparringRole.Beat)
        {
            _beatTimer += frame;
            if (_beatTimer < beat)
            {
                return false;
            }

            _beatTimer -= beat;
            return true;
        }

        if (role != SparringRole.FightBack || !_owesBlow || _calmTimer < Patience)
        {
            return false;
        }

        _owesBlow = false;
        return true;
    }

    private void Fall(HitData hit, ClipTransition? clip, float lyingTime)
    {
        InterruptAttack();
        IsKnockedDown = true;
        IsStunned = _isReacting = false;
        _reaction?.Stop();
        _reaction = Run(LieAndStandUp(hit.HitDirection, clip, lyingTime));
    }

    private IEnumerator React(HitData hit)
    {
        _isReacting = true;
        if (_animationPlayer != null && reactions?.Play(_animationPlayer, hit, Transform) is { } state)
        {
            CarryBy(state);
            Vector3 push = reactions.PushOf(hit, Transform);
            float left = state.Length - state.Time;
            for (float elapsed = 0f; elapsed < left; elapsed += Time.FrameTime)
            {
                if (elapsed < hit.KnockbackDuration)
                {
                    float t = elapsed / hit.KnockbackDuration;
                    _characterController?.Move(push * ((1f - t * t) * Time.FrameTime));
                }

                yield return null;
            }

            _animationPlayer.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.15f);
        }

        _isReacting = false;
    }

    private IEnumerator Block()
    {
        if (_animationPlayer != null && guardHit?.Motion is { } clip)
        {
            ClipState state = _animationPlayer.Play(clip, 0.03f, fromStart: true);
            CarryBy(state);
            yield return Wait.Seconds(state.Length);
        }
    }

    private IEnumerator Stun(float duration)
    {
        IsStunned = true;
        _isReacting = false;
        if (_animationPlayer != null)
        {
            _animationPlayer.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.1f);
            _animationPlayer.Play(Host.Animation.ClipOf("dizzy"), 0.1f);
        }

        yield return Wait.Seconds(duration);
        IsStunned = false;
    }

    private IEnumerator LieAndStandUp(Vector3 direction, ClipTransition? fall, float seconds)
    {
        float falling = 0f;
        if (_animationPlayer != null)
        {
            _animationPlayer.Layers[ClipPlayer.HitLayer].FadeTo(0f, 0.08f);
            if (fall?.Motion is { } clip)
            {
                ClipState state = _animationPlayer.Play(clip, 0.06f, fromStart: true);
                CarryBy(state);
                falling = state.Length;
            }
        }

        yield return Wait.Seconds(falling + seconds);
        _isRising = true;
        ClipTransition? rise = fall == knockedOut ? reactions?.Knockdown.StandUpFront : reactions?.Knockdown.GetStandUpClip(direction, Transform);
        if (_animationPlayer != null && rise?.Motion is { } up)
        {
            ClipState state = _animationPlayer.Play(up, 0.12f, fromStart: true);
            CarryBy(state);
            yield return Wait.Seconds(state.Length);
        }

        IsKnockedDown = _isRising = false;
        if (IsDead)
        {
            CurrentHealth = maxHealth;
            healthBar?.SetMaxHealth(maxHealth);
        }
    }
}

/// <summary>What a sparring partner does when somebody wants to fight him.</summary>
public enum SparringRole
{
    Stand,
    Guard,

    /// <summary>Strikes again and again, at the same beat.</summary>
    Beat,

    /// <summary>Answers with one blow when he is left alone after a hit.</summary>
    FightBack,
}
