using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>His turn: which string, how one sees each blow coming, and how long he is open after it.</content>
public sealed partial class BossAI
{
    /// <summary>How often he takes a run-up when he could as well walk, and how long he follows somebody on foot.</summary>
    private const float RunUpShare = 0.3f, PatienceToWalk = 1.4f, CommitMargin = 0.15f;

    private Routine? _string;
    private double _turnBeganAt;
    private double _attackRecoveryEndTime;
    private bool _comesFromAfar;
    private bool _walksToThrow;
    private bool _hasConnected;

    /// <summary>What he only announces as yet, and until when.</summary>
    private Attack? _told;
    private double _tellEndsAt;
    private ComboStringSO? _ownWill;
    private string? _feintFollowup;
    private double _feintCooldownEndTime = double.NegativeInfinity;

    /// <summary>The last blow met nobody.</summary>
    [NotAuthored] public bool LastPatternAttackWhiffed { get; private set; }

    /// <summary>The last blow never began, because his target was gone.</summary>
    [NotAuthored] public bool LastPatternAttackPhysicallyAborted { get; private set; }

    /// <summary>He hangs over and can't defend himself: now.</summary>
    public bool IsInAttackRecovery => Time.Now < _attackRecoveryEndTime;

    /// <summary>Until his present blow touches; 0 without one, and after it.</summary>
    public override float SecondsToContact =>
        _told is { } coming ? MathF.Max(0f, (float)(_tellEndsAt - Time.Now)) + coming.hitEventTime / coming.Speed
        : IsInCombo && _currentAttack is { } blow && _animationPlayer?.Current is { } state && state.Clip == blow.Animation?.Clip ? MathF.Max(0f, blow.hitEventTime - state.Time) / blow.Speed : 0f;

    public override bool IsBusyAttacking => base.IsBusyAttacking || _string is { IsRunning: true };

    public override float AttackStartDistance
    {
        get
        {
            if (_bossPattern == null)
            {
                return base.AttackStartDistance;
            }

            // Whoever runs away gets a run-up, or something thrown after him.
            _comesFromAfar |= Time.Now - _turnBeganAt > PatienceToWalk;
            if (RunsAfterHim || (_comesFromAfar && _patternController?.HasEligibleGapCloserCombo() == true))
            {
                return float.MaxValue;
            }

            return _comesFromAfar && MayThrow ? ThrowingDistance : _bossPattern.meleeCommitDistance - CommitMargin;
        }
    }

    /// <summary>His blows bring their own wind-up.</summary>
    private protected override float Warning => 0f;
    private protected override bool HasBarAtTop => true;

    private bool MayThrow => _bossPattern!.enableHybridTactics && _patternController is { } controller
        && controller.ConsecutiveSelectedRangedCombos < _bossPattern.maxConsecutiveRangedCombos && controller.HasEligibleRangedCombo();

    /// <summary>Once he has to walk for it he comes near enough that a step back doesn't save anybody.</summary>
    private float ThrowingDistance
    {
        get
        {
            _walksToThrow |= CombatTarget is { } target && Vector3.Distance(target.Position, Transform.Position) > _bossPattern!.maxTacticalRangedDistance;
            return _walksToThrow ? _bossPattern!.rangedApproachStopDistance : _bossPattern!.maxTacticalRangedDistance;
        }
    }

    private bool IsFar => CombatTarget is { } target && Vector3.Distance(target.Position, Transform.Position) > (_bossPattern?.meleeCommitDistance ?? float.MaxValue);

    /// <summary>How long he is open: shorter when several are at him.</summary>
    public static float PunishWindowFor(float authoredSeconds, int engagedAttackers) => authoredSeconds / Math.Max(1, engagedAttackers);

    public override void ResetAttackRequestTimer()
    {
        if (CurrentPhaseConfig is not { } config)
        {
            base.ResetAttackRequestTimer();
            return;
        }

        // Blows don't make him wait longer than he would have.
        float wait = Host.Chance.Between(config.attackRequestIntervalMin, config.attackRequestIntervalMax);
        _attackRequestTimer = _wasInterrupted ? Math.Clamp(_attackRequestTimer, 0f, wait) : wait;
        _wasInterrupted = false;
    }

    internal override void ChooseAttack()
    {
        (_turnBeganAt, _comesFromAfar, _walksToThrow) = (Time.Now, Host.Chance.Happens(_bossPattern is { enableHybridTactics: true } ? 1f : RunUpShare), false);
        if (_bossPattern == null)
        {
            base.ChooseAttack();
        }
    }

    /// <summary>He needs no word: what he does says it.</summary>
    internal override void AnnounceTurn() { }

    internal override void Taunt() { }

    /// <summary>Something that he does whether it is his turn or not.</summary>
    internal bool BeginByHimself(ComboStringSO combo)
    {
        if (CurrentState != State.Circling || !Body.IsFree || IsInAttackRecovery)
        {
            return false;
        }

        _ownWill = combo;
        TransitionToEnemyState(State.Attacking);
        return true;
    }

    /// <summary>Breaks off what he does, and answers at once.</summary>
    internal void Answer(string comboId)
    {
        if (CurrentState == State.Attacking && _patternController?.FindComboById(comboId) is { } combo)
        {
            BreakString();
            InterruptAttack();
            _string = Run(PlayString(combo));
        }
    }

    internal float PriceOf(Attack blow) => CalculateBaseDamage() * blow.DamageMultiplier;

    /// <summary>What comes after a blow that was only shown.</summary>
    internal string? TryConsumeFeintFollowup()
    {
        string? next = _feintFollowup;
        _feintFollowup = null;
        return next;
    }

    internal override void PerformAttack()
    {
        ComboStringSO? combo = _ownWill ?? (_pendingParryAttack == null && _patternController is { } controller ? Select(controller) : null);
        _ownWill = null;
        if (combo is { isSummon: true })
        {
            if (CallMinions())
            {
                return;
            }

            combo = null;
        }

        if (combo != null)
        {
            if (!combo.bypassAttackToken)
            {
                BroadcastCombatAction(CombatActionType.Attack, _currentFoe);
            }

            _string = Run(PlayString(combo));
            return;
        }

        _chosenAttack = CurrentStance?.GetRandomEnemyAttack(Host.Chance);
        base.PerformAttack();
    }

    /// <summary>Whether a blow of a string may begin now: somebody is there, and near enough.</summary>
    public bool CanExecutePatternAttack(ComboStringSO combo, BossAttackSO attack) => attack.emitsShockwave
        || (CombatTarget is { } target && Director.EnemyAIManager.IsLivingTarget(target) && _patternController!.CanCommitAttackAtCurrentRange(combo, attack));

    /// <summary>One blow: the sign, the blow itself, and the time in which he is open.</summary>
    public IEnumerator PlayBossAttack(BossAttackSO attack, ComboStringSO combo)
    {
        LastPatternAttackWhiffed = LastPatternAttackPhysicallyAborted = _hasConnected = false;
        if (attack.underlyingAttack is not { } blow)
        {
            Log.Warning($"[BossAI {Name}] BossAttackSO '{attack.attackId}' has no underlyingAttack assigned. Skipping.");
            yield break;
        }

        EndPose();
        StandStill();
        FaceTarget(CombatTarget);
        PlayVoice(attack.tellAudioKey);
        if (attack.tellVFXKey.Length > 0)
        {
            _effects.Spawn(attack.tellVFXKey, Transform.Position, Transform.Rotation, _audio);
        }

        if (attack.emitsShockwave)
        {
            ShowRing();
        }

        float tell = TellOf(attack);
        if (tell > 0f)
        {
            ShowAlert();
            (_told, _tellEndsAt) = (blow, Time.Now + tell);
            for (float elapsed = 0f; elapsed < tell; elapsed += Time.FrameTime)
            {
                Tint(attack.usesGrapplePipeline && elapsed % 0.2f >= 0.1f ? new Color(1f, 0f, 0f, 0.35f) : Color.Clear);
                yield return null;
            }

            _told = null;
            Tint(Color.Clear);
            if (Feints(attack))
            {
                RemoveAlert();
                yield return Wait.Seconds(_bossPattern!.feintDelay);
                yield break;
            }

            if (!CanExecutePatternAttack(combo, attack))
            {
                LastPatternAttackPhysicallyAborted = LastPatternAttackWhiffed = true;
                yield break;
            }
        }

        _isUnblockable = attack.usesGrapplePipeline;
        bool isOver = false;

        _habit?.OnBlow(blow);
        OnMoment?.Invoke(attack.attackId[(attack.attackId.IndexOf('_') + 1)..]);

        // The clip goes on to its end: hands on his knees, and no thought of a guard.
        TryAttack(blow, CombatTarget, () => isOver = IsPosing = true);
        if (attack.emitsShockwave)
        {
            // The ground shakes when his blow comes down, not when he begins to lift his arm.
            yield return Wait.Seconds(blow.hitEventTime / blow.Speed);
            if (Body.State == FighterState.Attacking)
            {
                ReleaseShockwave();
            }
        }

        while (!isOver && Body.State == FighterState.Attacking)
        {
            yield return null;
        }

        while (HasHold)
        {
            yield return null;
        }

        _isUnblockable = false;
        LastPatternAttackWhiffed = !_hasConnected && !blow.IsRangedProjectile;
        if (attack.RecoverySeconds > 0f)
        {
            _attackRecoveryEndTime = Time.Now + MathF.Max(PunishWindowFor(attack.RecoverySeconds, EngagedAttackerCount), IsTactical ? _bossPattern!.minimumAttackRecoverySeconds : 0f);
        }
    }

    internal override void OnAttackFinished()
    {
        base.OnAttackFinished();
        _isFedUp = false;
        _consecutiveHitsReceived = 0;
        float chance = LastPatternAttackWhiffed ? 1f : resetSpacingChance * Rules.GetResetSpacingChanceMultiplier(_phase);
        _resetSpacingTimer = Host.Chance.Happens(chance)
            ? Host.Chance.Between(resetSpacingDuration.X, resetSpacingDuration.Y) * Rules.GetResetSpacingDurationMultiplier(_phase) : 0f;
    }

    /// <summary>A blow on a guard has reached its man.</summary>
    protected override void OnAttackContact(Attack attack, bool contact)
    {
        _hasConnected |= contact;
        if (contact && CombatTarget?.Object.Get<FighterBody>() is { State: FighterState.Guarding })
        {
            _patternController?.TellGuarded();
        }
    }

    protected override bool IsCurrentAttackUnblockable => _isUnblockable || base.IsCurrentAttackUnblockable;

    private bool _isUnblockable;

    private protected override float RestAfterAttack() => CurrentPhaseConfig?.attackCooldown ?? base.RestAfterAttack();

    /// <summary>Answers first, then what he is in the mood for.</summary>
    private ComboStringSO? Select(BossPatternController controller) =>
        controller.TrySelectPatternCounterCombo()
        ?? AnswerWhatHeSaw(controller)
        ?? (IsFar ? controller.TrySelectEligibleGapCloserCombo() : controller.TrySelectGuardPressureCombo())
        ?? controller.TrySelectEligibleCombo(_bossPattern!.prioritizedReadyComboId)
        ?? controller.DecideNextCombo();

    private float TellOf(BossAttackSO attack)
    {
        if (attack.usesGrapplePipeline)
        {
            return attack.grappleTelegraphDuration;
        }

        return IsTactical && attack.attackId == _bossPattern!.variableTellAttackId
            ? BossAttackSO.SecondsOf(Host.Chance.WholeThrough(_bossPattern.variableTellFramesMin, Math.Max(_bossPattern.variableTellFramesMin, _bossPattern.variableTellFramesMax)))
            : attack.TellSeconds;
    }

    private bool Feints(BossAttackSO attack)
    {
        if (!IsTactical || attack.attackId != _bossPattern!.feintAttackId || Time.Now < _feintCooldownEndTime || !Host.Chance.Happens(_bossPattern.feintChance))
        {
            return false;
        }

        _feintFollowup = _bossPattern.feintFollowupComboId;
        _feintCooldownEndTime = Time.Now + _bossPattern.feintCooldown;
        return true;
    }

    private IEnumerator PlayString(ComboStringSO combo)
    {
        // He turns to nobody while he is open. Whoever uses that to get behind him is answered before he looks round.
        for (ComboStringSO? next = combo; next != null; next = next == combo ? _patternController!.TrySelectFlankingCombo() : null)
        {
            yield return _patternController!.ExecuteComboString(next);
            while (IsInAttackRecovery)
            {
                yield return null;
            }
        }

        EndPose();
        _string = null;
        OnAttackFinished();
    }

    /// <summary>Something has taken his turn from him.</summary>
    private void BreakString()
    {
        _string?.Stop();
        _string = null;
        _isUnblockable = false;
        _feintFollowup = null;
        _told = null;
        Tint(Color.Clear);
        _patternController?.AbortActiveCombo();
    }
}
