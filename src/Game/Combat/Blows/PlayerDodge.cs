using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.Combat.Blows;

/// <summary>
/// The player's roll: short, to where the stick points, and nothing hits him while it lasts.
/// The numbers that count are in <c>content/people/arga.json</c>.
/// </summary>
[StepOrder(Frame = -12)]
public sealed class PlayerDodge : Component, IPlayerDodge
{
    public float DodgeDistanceForward = 6f;
    public float DodgeDistanceBackward = 4f;
    public bool UseAnimationDuration = true;
    public float DodgeDuration = 0.3f;
    public float DodgeCooldown = 0.35f;
    public float DodgeBufferTime = 0.2f;
    public float Gravity = -15f;
    [LayerMask] public int DodgeObstacleMask = -1;
    public float ObstacleCheckHeight = 1f;
    public float ObstacleCheckRadius = 0.3f;
    public ClipTransition? DodgeForwardAnimation;
    public ClipTransition? DodgeBackwardAnimation;
    public float PerfectDodgeWindow = 0.18f;
    /// <summary>Above 0 a perfect dodge is felt; how strongly is the matter of content/combat/feel.json.</summary>
    public float PerfectDodgeFeedbackIntensity = 16f;
    public bool DodgeFlash = true;

    /// <summary>The edge of light on him; it may be brighter than 1.</summary>
    public Color DodgeGlowColor = new(0.08f, 0.3f, 0.45f);
    public float DodgeGlowFrequency = 5f;
    public bool DebugDodge;

    [Inject] private AudioManager _audio = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private Talks _talks = null!;

    /// <summary>The stick may point so many degrees off the body's line before he turns.</summary>
    private const float AlongBody = 37f;

    /// <summary>Rolls from which nothing came cost breath: from the second on each keeps him waiting longer, until he has stood for a while.</summary>
    private const float BreathForEach = 0.8f, MostBreath = 2f, ComingSoon = 0.7f;
    private const double CatchesBreath = 3.0;

    /// <summary>Whoever wants to roll on without breath says so, but not each time.</summary>
    private const double BetweenWords = 8.0;

    /// <summary>So many rolls without a reason are a habit until he does without for a while, and for so long after the next one a blow of his surprises nobody.</summary>
    private const int HabitToKnow = 2;
    private const double KnownAfterRoll = 1.2, ForgottenAfter = 6.0;

    private CharacterBody? _body;
    private PlayerInputs? _input;
    private PlayerCombat? _combat;
    private PlayerManager? _player;
    private PlayerStats? _stats;
    private FighterBody? _fighter;
    private ClipPlayer? _clips;
    private Renderer? _figure;
    private Routine? _dodging;
    private float _bufferTimer;
    private double _startedAt = -100.0, _toldAt = -100.0;
    private bool _isPerfectGranted;
    private bool _hasReason;
    private int _idleRolls, _habit;
    private double _endedAt = -100.0;

    public bool IsDodging => _fighter is { State: FighterState.Dodging };

    /// <summary>Whether he rolls once more although nothing has come at him: nobody waits for the end of that.</summary>
    public bool IsRollingIdly => IsDodging && !_hasReason && _idleRolls > 0;

    /// <summary>Whether he keeps rolling, whatever comes.</summary>
    public bool IsHabit => _habit >= HabitToKnow && Time.Now - _endedAt < ForgottenAfter;

    /// <summary>Whether he has just rolled as he always does: everybody knows where he will stand and strike.</summary>
    public bool IsPredictable => IsHabit && Time.Now - _endedAt < KnownAfterRoll;

    /// <summary>As long as the dodge itself.</summary>
    public bool IsInvincible => IsDodging;

    [NotAuthored]
    public float DodgeCooldownTimer { get; private set; }

    public bool CanTakeDamage() => !IsInvincible;

    /// <summary>Told of each blow that met only air. An early one is a perfect dodge.</summary>
    public void RegisterEvadedHit(Transform? attacker)
    {
        _hasReason = true;
        if (!IsDodging || _isPerfectGranted || Time.Now - _startedAt > PerfectDodgeWindow)
        {
            return;
        }

        _isPerfectGranted = true;
        if (PerfectDodgeFeedbackIntensity > 0f)
        {
            _feel.Shake(attacker, -PerfectDodgeFeedbackIntensity, Transform.Position + Vector3.UnitY * 1.2f, false, HitPower.Medium);
        }
    }

    public bool CanDodge()
    {
        string? refusal = IsDodging ? "Already dodging"
            : DodgeCooldownTimer > 0f ? $"On cooldown ({DodgeCooldownTimer:F2}s remaining)"
            : _player is { IsHeldByOthers: true } ? "Held"
            : _stats is { IsDead: true } ? "Player dead"
            : _stats is { IsKnockedDown: true } ? "Knocked down"
            : _stats is { IsStunned: true } ? "Grabbed/stunned"
            : _stats is { IsInHitStun: true, CanCancelHitStun: false } ? "Hit stun not yet cancelable"
            : _player is { Grounded: false } && _combat is not { CurrentState: PlayerState.Attacking } ? "Not grounded (cannot dodge in air)"
            : null;
        if (DebugDodge)
        {
            Log.Info(refusal == null ? "[CanDodge] APPROVED - All checks passed!" : $"[Dodge] DENIED - {refusal}");
        }

        return refusal == null;
    }

    /// <summary>Breaks it off.</summary>
    public void CancelDodge() => _fighter?.End(FighterState.Dodging);

    protected override void OnWake()
    {
        _body = Get<CharacterBody>();
        _input = Get<PlayerInputs>();
        _combat = Get<PlayerCombat>();
        _player = Get<PlayerManager>();
        _stats = Get<PlayerStats>();
        _fighter = FighterBody.Of(Object);
        _fighter.StateChanged += OnBodyChanged;
        _clips = Get<ClipPlayer>();
        _figure = GetBelow<PersonFigure>(true);
    }

    protected override void OnFrame()
    {
        DodgeCooldownTimer = MathF.Max(0f, DodgeCooldownTimer - Time.FrameTime);
        if (_input == null)
        {
            return;
        }

        if (_input.dodge)
        {
            _input.dodge = false;
            _bufferTimer = IsDodging ? 0f : DodgeBufferTime;
            if (!IsDodging && DodgeCooldownTimer > MathF.Max(DodgeCooldown, DodgeBufferTime) && Time.Now - _toldAt > BetweenWords)
            {
                _toldAt = Time.Now;
                _talks.CallOut(_player?.character?.characterId ?? "", "DODGE_BREATH");
            }
        }

        if (_bufferTimer > 0f)
        {
            _bufferTimer -= Time.FrameTime;
            if (CanDodge())
            {
                _bufferTimer = 0f;
                _audio.PlaySFX("BodyRoll");
                _dodging?.Stop();
                _dodging = Run(Dodge(_input.move));
            }
        }
    }

    protected override void OnDisable() => CancelDodge();

    private IEnumerator Dodge(Vector2 move)
    {
        _startedAt = Time.Now;
        _isPerfectGranted = false;
        _hasReason = !_fights.IsCombatModeEnabled || IsBlowComing();
        _player?.SetExternalAnimationActive(true);
        _fighter!.Begin(FighterState.Dodging);

        DodgeDirection sense = TurnAside(move) ? DodgeDirection.Forward : SenseOf(move);
        float distance = DistanceOf(sense);
        if (sense == DodgeDirection.Backward && IsDodgeBlocked(-Transform.Forward, distance) && !IsDodgeBlocked(Transform.Forward, DodgeDistanceForward))
        {
            (sense, distance) = (DodgeDirection.Forward, DodgeDistanceForward);
        }

        Vector3 way = sense == DodgeDirection.Forward ? Transform.Forward : -Transform.Forward;
        ClipTransition? roll = sense == DodgeDirection.Forward ? DodgeForwardAnimation : DodgeBackwardAnimation;
        float duration = DodgeDuration;
        MotionClip? clip = roll?.Clip;
        if (clip != null && _clips != null)
        {
            _clips.Play(clip, 0.05f, fromStart: true);
            duration = UseAnimationDuration ? clip.Length : duration;
        }

        // The roll's own way, stretched to the distance: so the body goes where hands and shoulders take it.
        float whole = clip == null ? 0f : clip.Move(0.0, 1.0, false).Move.Length();
        float vertical = _player?.VerticalVelocity ?? 0f, covered = 0f;
        for (float elapsed = 0f; elapsed < duration;)
        {
            yield return null;
            elapsed = MathF.Min(duration, elapsed + Time.FrameTime);
            float share = whole > 0.1f ? clip!.Move(0.0, elapsed / duration, false).Move.Length() / whole : elapsed / duration;
            vertical = _player is { Grounded: true } && vertical <= 0f ? -2f : vertical + Gravity * Time.FrameTime;
            _body?.Move(way * ((share - covered) * distance) + Vector3.UnitY * (vertical * Time.FrameTime));
            covered = share;
            Glow(elapsed);
        }

        CancelDodge();
    }

    private void OnBodyChanged(FighterState before, FighterState now)
    {
        if (before != FighterState.Dodging)
        {
            return;
        }

        _dodging?.Stop();
        int more = _hasReason ? 0 : 1;
        _habit = (Time.Now - _endedAt < ForgottenAfter ? _habit : 0) + more;
        _idleRolls = (Time.Now - _endedAt < CatchesBreath ? _idleRolls : 0) + more;
        _endedAt = Time.Now;
        DodgeCooldownTimer = DodgeCooldown + MathF.Min(MostBreath, BreathForEach * Math.Max(0, _idleRolls - 1));
        if (_figure != null && DodgeFlash)
        {
            _figure.Flash = Color.Clear;
        }

        _player?.SetExternalAnimationActive(false);
    }

    /// <summary>Whoever wants to roll aside turns there first: the roll itself only goes ahead and back.</summary>
    private bool TurnAside(Vector2 move)
    {
        if (!PlayerLocomotion.HasInput(move))
        {
            return false;
        }

        float wanted = Maths.Yaw(WayOf(move)), off = MathF.Abs(Maths.DeltaAngle(Transform.Yaw, wanted));
        if (MathF.Min(off, 180f - off) <= AlongBody)
        {
            return false;
        }

        Transform.Rotation = Maths.Turn(wanted);
        _player?.Locomotion.ResetRotation(wanted);
        return true;
    }

    private Vector3 WayOf(Vector2 move) => Vector3.Transform(new Vector3(move.X, 0f, move.Y), Maths.Turn(Host.Cameras.Main?.Transform.Yaw ?? Transform.Yaw));

    /// <summary>Whether somebody's blow is about to touch him.</summary>
    private bool IsBlowComing()
    {
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count; i++)
        {
            if (all[i].SecondsToContact is > 0f and < ComingSoon && all[i].GetCurrentTarget() == Transform)
            {
                return true;
            }
        }

        return false;
    }

    private float DistanceOf(DodgeDirection sense) => sense == DodgeDirection.Forward ? DodgeDistanceForward : DodgeDistanceBackward;

    /// <summary>Near enough to the body's line the stick only chooses ahead or back.</summary>
    private DodgeDirection SenseOf(Vector2 move)
    {
        if (!PlayerLocomotion.HasInput(move))
        {
            return DodgeDirection.Backward;
        }

        return Vector3.Dot(WayOf(move), Transform.Forward) >= 0f ? DodgeDirection.Forward : DodgeDirection.Backward;
    }

    private bool IsDodgeBlocked(Vector3 way, float distance) => Host.Physics.SweepSphere(
        Transform.Position + Vector3.UnitY * ObstacleCheckHeight, ObstacleCheckRadius, way, distance, DodgeObstacleMask & ~(1 << Object.Layer), out _);

    private void Glow(float elapsed)
    {
        if (_figure != null && DodgeFlash)
        {
            _figure.Flash = DodgeGlowColor * (0.5f - 0.5f * MathF.Cos(MathF.Tau * DodgeGlowFrequency * elapsed));
        }
    }
}
