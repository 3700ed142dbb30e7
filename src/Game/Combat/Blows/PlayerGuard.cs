using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Combat.Blows;

/// <summary>The player's block. Raised at the right moment it turns a blow back on whoever dealt it.</summary>
[StepOrder(Frame = -15)]
public sealed class PlayerGuard : Component
{
    public int MaxGuardHits = 3;
    public float DamageReduction = 0.1f;
    public float GuardBreakCooldown = 2f;
    public float GuardHitRegenInterval = 2f;
    public float ParryWindow = 0.2f;

    /// <summary>However short the press, the guard stays up so long.</summary>
    public float ShortestGuard = 0.2f;

    /// <summary>The guard has to be down for so long before it can parry again: hammering on the button is no skill.</summary>
    public float ParryReentryLockout = 0.35f;
    public string ParryVFXName = "ParryEffect";
    public string PerfectVFXName = "Perfect";
    /// <summary>Above 0 a parry is felt; how strongly is the matter of content/combat/feel.json.</summary>
    public float ParryFeedbackIntensity = 20f;
    public float ParryStaggerDuration = 1.5f;
    public ClipTransition? GuardIdleAnimation;
    public ClipTransition? GuardHitAnimation;
    public ClipTransition? GuardBreakAnimation;
    public string GuardHitSoundName = "";
    public string GuardBreakSoundName = "";

    [Inject] private AudioManager _audio = null!;
    [Inject] private VFXEffectPooler _effects = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private ICombatModeService _fights = null!;

    private PlayerInputs? _input;
    private PlayerCombat? _combat;
    private PlayerStats? _stats;
    private PlayerManager? _player;
    private FighterBody? _fighter;
    private ClipPlayer? _clips;
    private Routine? _reaction;
    private int _absorbed;
    private float _breakTimer;
    private double _raisedAt;
    private double _lastHitAt = -999.0;
    private double _loweredAt = -999.0;
    private bool _isParryArmed;
    private bool _isBroken;

    /// <summary>Raised for each blow that the guard took, also for the one that broke it.</summary>
    public event Action<HitData>? GuardedHit;

    /// <summary>A broken guard is still being seen to fall, but stops nothing any more.</summary>
    public bool IsGuarding => _fighter is { State: FighterState.Guarding } && !_isBroken;

    /// <summary>What is left of it: 1 while it is whole, 0 once it is broken.</summary>
    public float Strength => _breakTimer > 0f || MaxGuardHits <= 0 ? 0f : 1f - (float)_absorbed / MaxGuardHits;

    /// <summary>How many blows it has taken altogether.</summary>
    [NotAuthored]
    public int Taken { get; private set; }

    /// <summary>How many times as long the moment for a parry is while somebody still learns it.</summary>
    [NotAuthored]
    public float ParryPatience { get; set; } = 1f;

    public bool IsInParryWindow => IsGuarding && _isParryArmed && Time.Now - _raisedAt <= ParryWindow * ParryPatience;

    public static bool ShouldRegenGuardHit(int absorbed, float sinceLastHit, float interval) => interval > 0f && absorbed > 0 && sinceLastHit >= interval;

    public static bool IsParryArmed(float sinceLowered, float lockout) => sinceLowered >= lockout;

    /// <returns>Whether the blow is turned back; it then does nothing else.</returns>
    public bool TryParry(HitData hit)
    {
        if (!IsInParryWindow || _combat?.CurrentStance?.ParryAttack is not { } counter)
        {
            return false;
        }

        Vector3 own = Transform.Position;
        Vector3 between = hit.Attacker == null ? own : (own + hit.Attacker.Position) * 0.5f;
        Vector3 met = between + Vector3.UnitY * 1.25f;
        _effects.Spawn(ParryVFXName, met, Quaternion.Identity, _audio);
        _effects.Spawn(PerfectVFXName, met, Quaternion.Identity, _audio);
        if (ParryFeedbackIntensity > 0f)
        {
            _feel.Shake(hit.Attacker, -ParryFeedbackIntensity, own + Vector3.UnitY * 1.2f, false, HitPower.Strong);
        }

        if (hit.Attacker != null)
        {
            Vector3 way = Maths.Level(hit.Attacker.Position - own);
            if (way.LengthSquared() > 0.001f)
            {
                Transform.Rotation = Maths.Turn(Maths.Yaw(way));
            }

            if (ParryStaggerDuration > 0f)
            {
                hit.Attacker.Object.GetAbove<IDamageable>()?.ApplyStun(ParryStaggerDuration);
            }
        }

        _reaction?.Stop();
        _loweredAt = Time.Now;
        _combat.ExecuteParryCounterAttack(counter, hit.Attacker);
        return true;
    }

    /// <returns>The damage that gets through.</returns>
    public float OnGuardHit(HitData hit)
    {
        _absorbed++;
        Taken++;
        _lastHitAt = Time.Now;
        GuardedHit?.Invoke(hit);
        if (_absorbed >= MaxGuardHits)
        {
            Break();
            return hit.DamageAmount;
        }

        Play(GuardHitSoundName);
        _feel.Shake(Transform, 0f, hit.HitPoint, false, HitPower.Light);
        _reaction?.Stop();
        _reaction = Run(Absorb());
        return hit.DamageAmount * DamageReduction;
    }

    /// <summary>Drops the guard at once; whoever asks plays what comes next.</summary>
    public void ForceExitGuard() => Lower(false);

    protected override void OnWake()
    {
        _input = Get<PlayerInputs>();
        _combat = Get<PlayerCombat>();
        _stats = Get<PlayerStats>();
        _player = Get<PlayerManager>();
        _fighter = FighterBody.Of(Object);
        _fighter.StateChanged += OnBodyChanged;
        _clips = Get<ClipPlayer>();
    }

    protected override void OnFrame()
    {
        if (_stats is { IsDead: true } || _combat == null || _input == null)
        {
            // Whoever comes back from that has a whole guard.
            (_absorbed, _breakTimer) = (0, 0f);
            return;
        }

        if (ShouldRegenGuardHit(_absorbed, (float)(Time.Now - _lastHitAt), GuardHitRegenInterval))
        {
            _absorbed--;
            _lastHitAt = Time.Now;
        }

        if (_breakTimer > 0f)
        {
            _breakTimer -= Time.FrameTime;
            return;
        }

        if (_input.guard && !IsGuarding && CanRaise())
        {
            Raise();
        }
        else if (IsGuarding && ((!_input.guard && Time.Now - _raisedAt >= ShortestGuard) || _player is { IsHeldByOthers: true }))
        {
            Lower(true);
        }
    }

    private bool CanRaise() =>
        !_isBroken && !_combat!.IsParryCounterAttacking && _fighter!.CanBegin(FighterState.Guarding)
        && _player is { Grounded: true, IsSitting: false, IsHeldByOthers: false } && _fights.CanPerformCombatActions();

    private void Raise()
    {
        _fighter!.Begin(FighterState.Guarding);
        _raisedAt = Time.Now;
        _isParryArmed = IsParryArmed((float)(Time.Now - _loweredAt), ParryReentryLockout);
        _player?.Locomotion.StopImmediate();
        _combat!.FaceTarget(_combat.FindIntendedTarget());

        Play(GuardIdleAnimation, 0.05f);
        Play("Cloth");
        _combat.BroadcastCombatAction(CombatActionType.Block, null);
    }

    private void Lower(bool showsIdle)
    {
        if (_fighter is { State: FighterState.Guarding })
        {
            _fighter.End(FighterState.Guarding);
            if (showsIdle)
            {
                _player?.Animator?.PlayIdle();
            }
        }
    }

    /// <summary>A guard goes down in many ways: its button, a roll, a blow, a fall.</summary>
    private void OnBodyChanged(FighterState before, FighterState now)
    {
        if (before == FighterState.Guarding)
        {
            _reaction?.Stop();
            _isBroken = false;
            _loweredAt = Time.Now;
            _player?.Locomotion.ResetRotation(Transform.Yaw);
        }
    }

    private IEnumerator Absorb()
    {
        if (Play(GuardHitAnimation, 0f) is { } hit)
        {
            yield return Wait.Seconds(hit.Length);
        }

        if (IsGuarding)
        {
            Play(GuardIdleAnimation, 0.1f);
        }
    }

    private void Break()
    {
        _isBroken = true;
        _breakTimer = GuardBreakCooldown;
        _absorbed = 0;
        Play(GuardBreakSoundName);
        _feel.Shake(Transform, 0f, Transform.Position + Vector3.UnitY * 1.2f, false, HitPower.Strong);
        _reaction?.Stop();
        _reaction = Run(Stagger());
    }

    private IEnumerator Stagger()
    {
        if (Play(GuardBreakAnimation, 0.05f) is { } state)
        {
            yield return Wait.Seconds(state.Length);
        }

        Lower(true);
    }

    private ClipState? Play(ClipTransition? transition, float fade)
    {
        if (_clips == null || transition?.Motion is not { } clip)
        {
            return null;
        }

        ClipState state = _clips.Play(clip, fade, fromStart: true);
        _combat?.CarryBy(clip.IsLooping ? null : state);
        return state;
    }

    private void Play(string sound)
    {
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, Transform.Position);
        }
    }
}
