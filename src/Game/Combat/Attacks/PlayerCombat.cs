using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Turns the two attack buttons into the move that the player means, against the one he means.</summary>
[StepOrder(Frame = -10)]
public sealed partial class PlayerCombat : CharacterCombat, IPlayerCombat
{
    /// <summary>Degrees a second, and how far off he may look.</summary>
    private const float WaitingTurnRate = 400f, StillAngle = 4f;

    /// <summary>So soon after a special blow another one is expected.</summary>
    private const double SurpriseLost = 2.5;

    /// <summary>A press waits so long for somebody who is getting up, and never for somebody who lies there.</summary>
    private const double LongestWait = 0.3;

    /// <summary>How much harder he hits a gang for each level by which he has outgrown it.</summary>
    public const float MoreForEachLevel = 0.08f;

    /// <summary>How long a press waits for the player to become free.</summary>
    public float inputBufferTime = 0.2f;
    public float AttackRecoveryTime = 0.1f;

    private PlayerManager? _player;
    private PlayerInputs? _input;
    private PlayerStats? _stats;
    private PlayerDodge? _dodge;
    private ComboTiming _bufferedTiming;
    private float _bufferTimer;
    private float _recoveryTimer;
    private Attack? _trackedAttack;
    private int _trackedSequence;
    private double _trackedStart;
    private SceneObject? _targetCircle;
    private double _metAt = double.NegativeInfinity;

    /// <summary>The button of the next attack; none for the answer to a parry.</summary>
    private ComboTiming? _meant;
    private double _pressedAt;
    private BlowKind _kind;
    private readonly List<ReleasedAttackResolution> _released = [];

    /// <summary>Raised for each attack that was swung, with whether it met anybody.</summary>
    public event Action<int, Attack, bool>? OnAttackResolved;

    public PlayerState CurrentState => Body.State switch
    {
        FighterState.Attacking => PlayerState.Attacking,
        FighterState.Guarding => PlayerState.Guarding,
        FighterState.Falling or FighterState.Lying or FighterState.Rising or FighterState.Dead => PlayerState.Knockdown,
        _ => PlayerState.Idle,
    };

    [NotAuthored]
    public bool IsParryCounterAttacking { get; set; }

    public bool IsInAttackRecovery => _recoveryTimer > 0f;

    protected override float CurrentVerticalVelocity => _player?.VerticalVelocity ?? 0f;

    public bool CanDodgeDuringAttack() => _dodge is { IsDodging: false, DodgeCooldownTimer: <= 0f } && _stats is not { IsDead: true };

    public bool IsInLungeAttack() => IsCurrentAttackLunge();

    public float GetCurrentAttackProgress() => _animationPlayer?.Current is { Length: > 0f } state ? state.Time / state.Length : 1f;

    /// <summary>Keeps him from striking right after he was hit. A press from the last moment is done then.</summary>
    public void SetHitRecovery(float seconds)
    {
        _bufferTimer = _bufferTimer > 0f ? seconds + inputBufferTime : 0f;
        _recoveryTimer = seconds;
    }

    public void ExecuteParryCounterAttack(Attack parryAttack, Transform? attacker)
    {
        IsParryCounterAttacking = true;
        _meant = null;
        BeginChain();
        _isRested = true;
        StartSpecificAttack(parryAttack, attacker, BecomeIdle);
        BroadcastCombatAction(CombatActionType.Parry, attacker);
    }

    public override void InterruptAttack()
    {
        bool wasAttacking = IsInCombo;
        if (wasAttacking)
        {
            EndChain();
        }

        IsParryCounterAttacking = false;
        _released.Clear();
        _bufferTimer = _recoveryTimer = 0f;
        _meant = null;
        base.InterruptAttack();
        if (wasAttacking)
        {
            _player?.Locomotion.ResetRotation(Transform.Yaw);
        }
    }

    /// <summary>Whoever has stepped out of the fight is left alone as well, also in the middle of a chain of blows.</summary>
    public override bool IsTargetDeadOrKnockedDown(Transform? target) =>
        !target.IsHere() || (HittableLayers & (1 << target.Object.Layer)) == 0 || GetCachedCombatState(target) is { IsDead: true }
        || target.Object.GetAbove<EnemyAI>() is { IsSparedOnFloor: true, IsKnockedDown: true };

    protected override void OnWake()
    {
        base.OnWake();
        _player = Get<PlayerManager>();
        _input = Get<PlayerInputs>();
        _stats = Get<PlayerStats>();
        _dodge = Get<PlayerDodge>();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        FollowStyles();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LeaveStyles();
        HideCircle();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_stats is { IsDead: true } || _input == null)
        {
            HideCircle();
            return;
        }

        if (AttackSequence != _trackedSequence)
        {
            _kind = KindOfNext();
            if (_meant is { } press)
            {
                AddToString(press);
            }

            (_trackedSequence, _trackedAttack, _trackedStart, _meant) = (AttackSequence, _currentAttack, Time.Now, null);
        }

        float frame = Time.FrameTime;
        _targetTimer -= frame;
        _recoveryTimer = MathF.Max(0f, _recoveryTimer - frame);
        _bufferTimer = MathF.Max(0f, _bufferTimer - frame);
        if (_input.dodge && CanDodgeDuringAttack())
        {
            return;
        }

        bool mayAct = _fights.CanPerformCombatActions();
        if (!mayAct && IsInCombo && _fights.GetCurrentCombatState() != CombatModeState.Normal)
        {
            InterruptAttack();
            return;
        }

        TakePress();
        if (mayAct)
        {
            TurnToNext();
            UsePress();
        }

        FaceOpponent(mayAct);
        ShowCircle(mayAct);
    }

    protected override void ApplyAttackHop(float height) => _player?.Gravity.ApplyJumpVelocity(height);

    protected override void OnAttackSwing(Attack attack)
    {
        base.OnAttackSwing(attack);
        if (attack.IsLungeAttack && _currentTarget.IsHere())
        {
            _currentTarget.Object.GetAbove<ICombatEventListener>()?.OnCombatAction(
                new CombatAction { Type = CombatActionType.Attack, Attacker = Transform, Target = _currentTarget, AttackData = attack });
        }

        if (Host.ShowChance.Happens(0.3f))
        {
            _audio.PlaySFXAtPosition("PlayerGrunt", Transform.Position);
        }
    }

    protected override void OnAttackReleased(Attack attack)
    {
        if (_released.Count == 0 || _released[^1].Sequence != AttackSequence)
        {
            _released.Add(new ReleasedAttackResolution(AttackSequence, attack, false));
        }
    }

    protected override void OnAttackContact(Attack attack, bool contact)
    {
        if (contact)
        {
            _stats?.TellContact();
        }

        if (contact && _released.Count > 0 && _released[^1].Sequence == AttackSequence)
        {
            _released[^1] = _released[^1] with { Contact = true };
        }
    }

    protected override void OnAttackCompleted()
    {
        if (_player != null && CurrentState != PlayerState.Guarding)
        {
            _player.ResetMovementState();
            _player.Locomotion.ResetRotation(Transform.Yaw);
            _player.Animator?.PlayIdle();
        }

        _recoveryTimer = AttackRecoveryTime;
        EndChain();
        if (_meant is { } owed)
        {
            // A press that was taken for a next blow, and then the other fell: it opens anew.
            (_bufferedTiming, _bufferTimer, _meant) = (owed, AttackRecoveryTime + inputBufferTime, null);
        }

        foreach (ReleasedAttackResolution released in _released)
        {
            OnAttackResolved?.Invoke(released.Sequence, released.Attack, released.Contact);
        }

        _released.Clear();
    }

    private void TakePress()
    {
        bool isHelpless = Body.State is FighterState.Hit or FighterState.Rising;
        if (!(_input!.fire || _input.specialAttack) || !(isHelpless || _player is { IsMovementEnabled: true }) || (_recoveryTimer > 0f && IsInCombo))
        {
            return;
        }

        (_bufferedTiming, _bufferTimer) = (_input.specialAttack ? ComboTiming.Delayed : ComboTiming.Quick, inputBufferTime);
        _input.fire = _input.specialAttack = false;
        _pressedAt = Time.Now;
        _presses++;
    }

    /// <summary>A press counts for a moment: too early for the next move it waits for it, too late it opens the next chain.</summary>
    private void UsePress()
    {
        if (_bufferTimer <= 0f)
        {
            return;
        }

        if (IsInCombo)
        {
            if (_nextAttack == null && QueueNextAttack(_bufferedTiming))
            {
                (_bufferTimer, _meant) = (0f, _bufferedTiming);
            }
            else if (_currentAttack is { } last && FollowUp(last, _bufferedTiming) == null && SecondsToTouch <= 0f)
            {
                // Nothing follows this one: the next chain begins as soon as it is over.
                _bufferTimer = inputBufferTime;
            }
        }
        else if (Body.IsFree && _recoveryTimer <= 0f)
        {
            Transform? target = Opponent;
            if (LetsHimStand(target, _bufferedTiming) && (target = NextStanding()) == null)
            {
                // By the time he stands the player may have left, and would run back by himself.
                _bufferTimer = Time.Now - _pressedAt < LongestWait && Opponent is { } rising && !Lies(rising) ? inputBufferTime : 0f;
                if (Opponent?.Object.Get<Collider>() is { } lying)
                {
                    TellWhy("FIGHT_LIES", lying);
                }

                return;
            }

            (_bufferTimer, _meant) = (0f, _bufferedTiming);
            PrepareAndExecuteAttack(_bufferedTiming, target);
        }
    }

    private protected override BlowKind KindOfBlow => _kind;

    /// <summary>Gangs that he has outgrown feel it.</summary>
    private protected override float FactorAgainst(IDamageable receiver) => _stats != null && receiver is EnemyAI enemy ? 1f + MoreForEachLevel * enemy.LevelsBelow(_stats) : 1f;

    private BlowKind KindOfNext() => _meant switch
    {
        null => BlowKind.Other,
        ComboTiming.Delayed => _kind >= BlowKind.Special && Time.Now - _trackedStart < SurpriseLost ? BlowKind.SpecialAgain : BlowKind.Special,
        _ => BlowKind.Quick,
    };

    /// <summary>Whoever stands and waits in a fight keeps his eyes on the other.</summary>
    private void FaceOpponent(bool mayAct)
    {
        if (!mayAct || !Body.IsFree || PlayerLocomotion.HasInput(_input!.move)
            || _player is not { IsMovementEnabled: true, IsRotationEnabled: true, Grounded: true } player || Opponent is not { } opponent)
        {
            return;
        }

        Vector3 way = Maths.Level(opponent.Position - Transform.Position);
        if (way.LengthSquared() > 0.01f && MathF.Abs(Maths.DeltaAngle(Transform.Yaw, Maths.Yaw(way))) > StillAngle)
        {
            Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, Maths.Yaw(way), WaitingTurnRate * Time.FrameTime));
            player.Locomotion.ResetRotation(Transform.Yaw);
        }
    }

    private void BecomeIdle()
    {
        IsParryCounterAttacking = false;
        _recoveryTimer = AttackRecoveryTime;
    }

    private void ShowCircle(bool mayAct)
    {
        Transform? target = mayAct ? Opponent : null;
        if (target != null && IsInCombo && Time.Now - _metAt < MarkStays && LastStruck is { IsDestroyed: false, Object.IsActive: true } met)
        {
            target = met.Transform;
        }

        if (target == null)
        {
            HideCircle();
            return;
        }

        Marked = target.Object.GetAbove<CharacterCombat>();

        if (_targetCircle is not { IsDestroyed: false })
        {
            _targetCircle = _effects.GetInactive("TargetCircle");
        }

        if (_targetCircle != null)
        {
            _targetCircle.Transform.Position = target.Position;
            _targetCircle.SetActive(true);
        }
    }

    private void HideCircle()
    {
        Marked = null;
        if (_targetCircle is { IsDestroyed: false })
        {
            _targetCircle.SetActive(false);
        }
    }
}
