using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Bosses.Habits;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Things;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>
/// The leader of a gang: an enemy with one habit that can be read. He fights in strings of blows, changes with his wounds,
/// sways when his posture is used up, and talks from the ground in the end.
/// </summary>
public sealed partial class BossAI : EnemyAI, IFighter
{
    private const float EngagedAttackerRadius = 4.5f, BackingOffSpeed = 1.4f, StepUpSpeed = 2.2f, RingMargin = 0.7f;

    [Authored] private BossPatternSO? _bossPattern = null;

    /// <summary>Seconds in which he backs off after his turn, how likely that is, and how much wider his ring is then.</summary>
    public float resetSpacingChance = 0.6f;
    public Vector2 resetSpacingDuration = new(0.7f, 1.3f);
    public float resetSpacingDistanceMultiplier = 1.8f;

    /// <summary>What he shows when his wounds change him; without it he roars.</summary>
    public ClipTransition? phaseGesture;
    public string phaseTransitionSFXKey = "";

    /// <summary>What he never lets go of.</summary>
    [Authored] private string _inHand = "";

    private HeldThing? _held;
    private BossPatternController? _patternController;
    private BossPatternRecognizer? _recognizer;
    private PostureMeter _postureMeter = null!;
    private BlockCooldownTracker _blockCooldown = new(0f);
    private float _resetSpacingTimer;
    private float _speedMultiplier = 1f;
    private bool _wasInterrupted;
    private int _phase = 1;

    public BossPatternSO? Pattern => _bossPattern;

    /// <summary>What all leaders keep to.</summary>
    [NotAuthored] public BossGlobalConfig Rules { get; private set; } = new();

    public PostureMeter Posture => _postureMeter;

    public Transform? PlayerTarget => _players.PlayerTransform;

    /// <summary>Whom he fights, otherwise the player.</summary>
    public Transform? CombatTarget => Target;

    public float CurrentHpFraction => HealthShare;

    public int CurrentPhase => _phase;

    public BossPhaseConfig? CurrentPhaseConfig => _bossPattern?.GetPhaseConfig(_phase);

    public float CurrentAttackTokenCooldownCap => Rules.GetAttackTokenCooldownCap(_phase);

    public override float MoveSpeed => base.MoveSpeed * _speedMultiplier * (_patternController is { IsInFrenzy: true } ? Rules.frenzySpeedScalar : 1f);

    public override bool HasPunishWindow => false;

    public override bool IsOrdinary => false;

    /// <summary>Nobody folds his hands round a ladle.</summary>
    private protected override string IntroClip => _inHand.Length > 0 ? "intro_armed" : base.IntroClip;

    /// <summary>How many stand around him: each blow then wears him down less, and he answers sooner.</summary>
    public int EngagedAttackerCount => CollectAttackers(EngagedAttackerRadius, []);

    private bool IsResettingSpace => _resetSpacingTimer > 0f;

    /// <summary>Whether some pair of directions lies far enough apart.</summary>
    public static bool IsSurrounded(ReadOnlySpan<float> angles, int minAttackers, float minArcSeparation)
    {
        for (int i = 0; i < angles.Length && angles.Length >= Math.Max(2, minAttackers); i++)
        {
            for (int j = i + 1; j < angles.Length; j++)
            {
                if (MathF.Abs(Maths.DeltaAngle(angles[i], angles[j])) >= minArcSeparation)
                {
                    return true;
                }
            }
        }

        return false;
    }

    public bool IsSurroundedByAttackers(float radius, int minAttackers, float minArcSeparation)
    {
        Span<float> angles = stackalloc float[8];
        return IsSurrounded(angles[..Math.Min(angles.Length, CollectAttackers(radius, angles))], minAttackers, minArcSeparation);
    }

    public bool IsAtWall() => CombatTarget is { } target && IsCornered(-Maths.Normalize(Maths.Level(target.Position - Transform.Position)));

    public override float CooldownBefore(float globalCooldown) => MathF.Min(globalCooldown, CurrentAttackTokenCooldownCap);

    public override bool CanSelfAttackAgain() => !IsResettingSpace && _habit is not { MayStrike: false };

    public override void ApplyDifficultySettings(Director.DifficultySettings? settings)
    {
        base.ApplyDifficultySettings(settings);
        ApplyPhaseData(CurrentPhaseConfig);
    }

    /// <summary>The share of his health at which a phase begins.</summary>
    public float ShareInPhase(int phase) => phase switch
    {
        2 => _bossPattern?.phase2HpThreshold ?? 1f,
        3 => _bossPattern?.phase3HpThreshold ?? 1f,
        _ => 1f,
    };

    public void ApplyPhaseConfig(BossPhaseConfig config)
    {
        ApplyPhaseData(config);
        _postureMeter.ResetToMax();
    }

    /// <summary>A later phase shows once, at its health, and never goes back.</summary>
    public void PlayPhaseTransitionVFX(int committedPhase)
    {
        PlayVoice(phaseTransitionSFXKey);
        OnMoment?.Invoke($"phase{MathF.Round(100f * ShareInPhase(committedPhase))}");
        if (!HoldsCeremony(committedPhase))
        {
            _effects.Spawn(Rules.GetPhaseTransitionVFXKey(committedPhase), Transform.Position, Transform.Rotation, _audio);
            Gesture(phaseGesture?.Clip ?? Host.Animation.ClipOf("rage_roar"));
        }

        if (committedPhase == _minionsLeaveInPhase)
        {
            SendMinionsAway();
        }

        // Where the last attempt has brought him he begins, without a ring around whoever has just come.
        if (_enableShockwaveAttacks && ShareInPhase(committedPhase) < BeganWith)
        {
            ShowRing();
            Host.Routines.After(this, Rules.shockwaveWarningDuration, ReleaseShockwave);
        }
    }

    protected override void OnWake()
    {
        base.OnWake();
        Body.DiesByClip = true;
        _postureMeter = Get<PostureMeter>() ?? Object.Add<PostureMeter>();
        _patternController = Get<BossPatternController>();
        _recognizer = Get<BossPatternRecognizer>();
        _habit = Get<LeaderHabit>();
        _postureMeter.OnBroken += Sway;
        OnHitConfirmed += () => _hasConnected = true;
        Rules = Host.Assets.Has<BossGlobalConfig>(BossGlobalConfig.SharedKey) ? Host.Assets.Get<BossGlobalConfig>(BossGlobalConfig.SharedKey)! : Rules;
    }

    protected override void OnStart()
    {
        if (_bossPattern == null)
        {
            Log.Error($"[BossAI] {Name} has no pattern and fights like anybody.");
        }

        base.OnStart();
        if (_inHand.Length > 0 && _animationPlayer != null)
        {
            _held = HeldThing.Give(_animationPlayer, _inHand);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _audio.StopExclusiveSFX(Transform);
        Watch(null);
    }

    protected override void OnFrame()
    {
        float frame = Time.FrameTime;
        if (_held.IsAlive())
        {
            // Tea is drunk with the other hand.
            _held.IsWielded = Body.State is FighterState.Free or FighterState.Attacking && !IsHoldingCeremony;
        }

        _blockCooldown.Tick(frame);
        _resetSpacingTimer -= frame;
        if (_resetSpacingTimer <= 0f && _resetSpacingTimer + frame > 0f)
        {
            // He has got his breath back.
            _attackRequestTimer = _attackCooldownTimer = 0f;
        }

        Speak();
        CountMinions();
        Teach();
        WatchPlayer();
        if (CurrentState is State.HitStun or State.Blocking)
        {
            CountAttackTimers(frame);
        }

        if (CurrentState == State.Circling && _bossPattern != null && _patternController is { OverlayState: BossOverlayState.None } controller && Body.IsFree && !IsInAttackRecovery)
        {
            int next = _phase;
            next = HealthShare <= _bossPattern.phase3HpThreshold ? 3 : HealthShare <= _bossPattern.phase2HpThreshold ? Math.Max(next, 2) : next;
            if (next > _phase)
            {
                _phase = next;
                controller.RequestPhaseTransition(next);
            }
        }

        base.OnFrame();
    }

    /// <summary>He doesn't wait among the others: he stands before his man, and now and then takes a step back.</summary>
    internal override void KeepPlace()
    {
        if (CombatTarget is not { } target)
        {
            return;
        }

        Vector3 way = Maths.Level(Transform.Position - target.Position);
        float distance = way.Length(), wanted = circlingDistance * (IsResettingSpace ? MathF.Max(1f, resetSpacingDistanceMultiplier) : 1f);
        if (IsResettingSpace && distance < wanted && IsWayClear(Maths.Normalize(way), 1f))
        {
            GoTo(Transform.Position + Maths.Normalize(way), BackingOffSpeed);
        }
        else if (distance > wanted + RingMargin)
        {
            GoTo(target.Position + Maths.Normalize(way) * wanted, distance > wanted * 2f ? MoveSpeed : StepUpSpeed * _speedMultiplier);
        }
        else if (distance < wanted + RingMargin * 0.5f)
        {
            StandStill();
        }
    }

    private void ApplyPhaseData(BossPhaseConfig? config)
    {
        if (config != null)
        {
            _speedMultiplier = config.speedMultiplier;
            _postureMeter.Configure(config.postureMax, config.postureRegen, config.postureBreakStagger);
            _blockCooldown.SetDuration(config.blockCooldown);
        }
    }

    private int CollectAttackers(float radius, Span<float> angles)
    {
        int count = 0;
        Add(PlayerTarget, radius, angles, ref count);
        IReadOnlyList<BaseCharacterAI> allies = _enemies.GetActiveAllies();
        for (int i = 0; i < allies.Count; i++)
        {
            Add(allies[i].Transform, radius, angles, ref count);
        }

        return count;
    }

    private void Add(Transform? attacker, float radius, Span<float> angles, ref int count)
    {
        if (attacker != null && Maths.Level(attacker.Position - Transform.Position) is var way && way.LengthSquared() <= radius * radius && way.LengthSquared() >= 1e-4f)
        {
            if (count < angles.Length)
            {
                angles[count] = Maths.Yaw(way);
            }

            count++;
        }
    }
}
