using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Fighters.Enemies;

/// <content>When he wants to strike, with what, and how one sees it coming.</content>
public partial class EnemyAI
{
    private const int CrowdPacingReference = 4;
    private const float CourtesyPauseSeconds = 0.4f, ThreatSeconds = 0.45f, PunishSeconds = 0.6f;
    private const float SecondsAfterAttack = 1f, SecondsBetweenLessons = 2.2f;
    private const float GruntChance = 0.6f;

    /// <summary>From the first colour to the touch.</summary>
    private const float LeastWarning = 0.6f;

    /// <summary>A blow makes up so much of the way by itself.</summary>
    private const float AttackStretch = 0.35f;

    /// <summary>What everybody strikes with against whom a guard would stop anything else.</summary>
    private const string RoundGuard = "enemy/tackle";

    private static readonly Color s_grabColor = new(1f, 0f, 0f, 0.55f);

    private float _courtesyPauseTimer;
    private float _grabCooldownTimer;
    private double _threatenedUntil = -999.0;
    private double _punishWindowUntil = -999.0;
    private double _lastOwnAttackTime = -999.0;
    private bool _isGrabAttack;
    private protected Attack? _chosenAttack;
    private protected Attack? _pendingParryAttack;
    private RepeatedRoutine? _telegraph;
    private (Attack Attack, float Seconds) _warning;
    private double _strikesAt;

    private bool _isSwingingChain;
    private int _blowsInChain;
    private bool _isImpatient;
    private Action? _goBack;

    public event Action? OnAttackStart;

    /// <summary>Raised when a blow with a chain is over, however it ended.</summary>
    public event Action? OnChainSwingFinished;

    /// <summary>Somebody whom the player has just chosen holds still for a moment, so that the first blow meets him.</summary>
    public bool IsInCourtesyPause => _courtesyPauseTimer > 0f && !PlayerSwingIsOver && !IsInDuel;

    /// <summary>The player's blow is coming his way: no time to begin one.</summary>
    public bool IsThreatenedNow => Time.Now < _threatenedUntil && !PlayerSwingIsOver && !IsInDuel;

    /// <summary>The player has his hands full with somebody else.</summary>
    public virtual bool HasPunishWindow => Time.Now < _punishWindowUntil || Player is { IsInAttackRecovery: true }
        || (Player is { IsInCombo: true, ComboTarget: { } victim } && victim.Root != Transform.Root);

    /// <summary>Whether he is at it: striking, or standing there coloured because he is about to.</summary>
    public virtual bool IsBusyAttacking => IsInCombo || HasHold || _telegraph is { IsRunning: true };

    protected override bool IsCurrentAttackUnblockable => _isGrabAttack || Lesson == FightLesson.Dodge || (ComingBlow ?? CurrentAttack) is { IsBeyondGuard: true };

    private bool PlayerSwingIsOver => Player is { IsInAttackRecovery: true };

    /// <summary>How much of his patience somebody has when so many wait with him.</summary>
    public static float CrowdPacingMultiplier(int candidates, float lowFactor) =>
        lowFactor >= 1f ? 1f : lowFactor + (1f - lowFactor) * Maths.Clamp01((Math.Max(candidates, 1) - 1f) / (CrowdPacingReference - 1f));

    /// <summary>The least time between two turns against his target; a leader asks for less.</summary>
    public virtual float CooldownBefore(float globalCooldown) =>
        IsInDuel ? 0f : Lesson != FightLesson.None ? SecondsBetweenLessons : _isAnswering ? MathF.Min(globalCooldown, BeforeAnswer) : globalCooldown;

    public virtual bool CanSelfAttackAgain() =>
        rank == EnemyRank.Boss || Time.Now - _lastOwnAttackTime >= (Difficulty?.sameEnemyAttackRecovery ?? 2f) * CrowdPacing();

    /// <summary>From how far off the chosen blow begins.</summary>
    public virtual float AttackStartDistance =>
        _chosenAttack is { ContactDistance: > 0f } attack ? ReachOf(attack) : _chosenAttack is { IsRangedProjectile: true } ? FarthestThrowMetres : attackStopDistance + PathfindingConfig.GuardMargin;

    /// <summary>How far off somebody may stand for a blow to touch him, with the way that its clip makes.</summary>
    internal static float ReachOf(Attack attack)
    {
        float way = attack.Animation?.Clip is { Length: > 0f } clip ? clip.Move(0.0, attack.hitEventTime / clip.Length, false).Move.Z : 0f;
        return attack.ContactDistance + MathF.Max(0f, way) + AttackStretch;
    }

    public virtual void ResetAttackRequestTimer()
    {
        Vector2 range = _archetype?.AttackInterval ?? Difficulty?.attackRequestInterval ?? attackRequestInterval;
        float delay = Host.Chance.Between(range.X, range.Y);
        if (_archetype is { HPScalingEnabled: true } scaling)
        {
            delay *= MathF.Max(HealthShare, scaling.HPScalingMinFactor);
        }

        _attackRequestTimer = delay * (CommanderNear()?.AllyAttackIntervalMultiplier ?? 1f) * CrowdPacing() * (_isBrave ? BravePatience : 1f);
    }

    /// <summary>
    /// How long he waits until he wants to strike. Until he has struck, blows that he takes don't make him wait anew: one
    /// every two seconds would keep him busy for ever.
    /// </summary>
    internal void DrawPatience()
    {
        if (_isImpatient && rank != EnemyRank.Boss)
        {
            _attackRequestTimer = MathF.Max(_attackRequestTimer, RetrySeconds);
            return;
        }

        _isImpatient = true;
        ResetAttackRequestTimer();
    }

    /// <summary>Chooses the next blow before he comes, so that he knows how near he has to be.</summary>
    internal virtual void ChooseAttack()
    {
        if (LessonAttack is { } shown)
        {
            _chosenAttack = shown;
            return;
        }

        _isGrabAttack = _archetype is { GrabEnabled: true } && _grabCooldownTimer <= 0f;
        Attack? weighted = _archetype is { WeightedAttackSelectionEnabled: true } ? PickWeightedAttack(_archetype.WeightedAttackPool, HealthPercent < _archetype.LowHPThreshold) : null;
        _chosenAttack = (_isGrabAttack ? _archetype!.GrabAttack : weighted) ?? (IsThrower && IsBeset ? CurrentStance?.CloseAttack : null) ?? CurrentStance?.GetRandomEnemyAttack(Host.Chance);
        if (IsOrdinary && !IsBeyondGuard && _currentFoe == _players.PlayerTransform && _enemies.SeesThroughGuard)
        {
            _chosenAttack = Host.Assets.Get<Attack>(RoundGuard) ?? _chosenAttack;
        }
    }

    internal virtual void PerformAttack()
    {
        Attack? counter = _pendingParryAttack;
        _pendingParryAttack = null;
        Attack? attack = counter ?? _chosenAttack;
        if (attack == null)
        {
            ChooseAttack();
            attack = _chosenAttack;
        }

        if (attack == null || _currentFoe == null)
        {
            OnAttackFinished();
            return;
        }

        FaceTarget(_currentFoe);
        float warning = counter != null || attack.IsRangedProjectile ? 0f : _isGrabAttack ? _archetype!.GrabTelegraphDuration : _archetype?.AttackTelegraphDuration ?? 0f;
        if (_isGrabAttack)
        {
            _grabCooldownTimer = _archetype!.GrabCooldown;
        }

        if (IsOrdinary && counter == null && !attack.IsRangedProjectile)
        {
            warning = MathF.Max(warning, LeastWarning - TimeToTouch(attack));
        }

        if (warning > 0f)
        {
            (_warning, _strikesAt) = ((attack, warning), Time.Now + warning);
            (_telegraph ??= new RepeatedRoutine(this, WarnThenStrike)).Start();
        }
        else
        {
            Strike(attack);
        }
    }

    /// <summary>Somebody has told him to, and it is that one's turn.</summary>
    internal void StrikeNow(Attack attack)
    {
        _pendingParryAttack = attack;
        TransitionToEnemyState(State.Attacking);
    }

    /// <summary>Back among the others, after a blow that he could finish.</summary>
    internal virtual void OnAttackFinished()
    {
        EndTurn(wasBroken: false);
        if (CurrentState is State.Attacking or State.Throwing)
        {
            TransitionToEnemyState(IsInCombat ? State.Circling : RestState);
        }
    }

    internal void ReleaseCurrentAttackToken(bool wasBroken = false)
    {
        if (HasAttackToken)
        {
            _enemies.ReleaseAttackToken(this, wasBroken);
            HasAttackToken = false;
        }
    }

    /// <summary>The sign over somebody who is coming for the player: what his friends have to deal with says nothing to him.</summary>
    internal void ShowAlert()
    {
        if (_currentFoe != null && _currentFoe == _players.PlayerTransform && ShowSign() && rank != EnemyRank.Boss)
        {
            _audio.PlaySFXAtPosition(Voice.grunt, Transform.Position);
        }
    }

    internal void RemoveAlert() => HideSign();

    protected override float CalculateBaseDamage()
    {
        float damage = characterData?.DamageAt(characterData.initialStrength) ?? RankFactors.Damage(rank) * 10f;
        damage *= (Difficulty?.damageMultiplier ?? 1f) * _damageMultiplier * LessonDamageFactor * (CommanderNear()?.AllyDamageMultiplier ?? 1f);
        if (_archetype is not { } type)
        {
            return damage;
        }

        damage *= type.DamageModifier * (type.HPScalingEnabled ? Maths.Lerp(type.HPScalingDamageMax, 1f, HealthShare) : 1f);
        return _isGrabAttack ? damage * type.GrabDamageMultiplier : damage;
    }

    /// <summary>Seconds until he may want to strike again.</summary>
    private protected virtual float RestAfterAttack()
    {
        Vector2 pause = CurrentStance is { PreferredSlotType: SlotPreference.Outer } thrower ? thrower.ThrowCooldownRange : new Vector2(SecondsAfterAttack);
        return Host.Chance.Between(pause.X, pause.Y);
    }

    private static Attack? PickWeightedAttack(List<WeightedAttack> pool, bool isHurt, float roll)
    {
        float total = 0f;
        foreach (WeightedAttack entry in pool)
        {
            total += isHurt ? entry.LowHPWeight : entry.NormalWeight;
        }

        float sum = 0f;
        foreach (WeightedAttack entry in pool)
        {
            sum += isHurt ? entry.LowHPWeight : entry.NormalWeight;
            if (total <= 0f || sum > roll * total)
            {
                return entry.Attack;
            }
        }

        return pool.Count > 0 ? pool[^1].Attack : null;
    }

    private Attack? PickWeightedAttack(List<WeightedAttack> pool, bool isHurt) => PickWeightedAttack(pool, isHurt, Host.Chance.Value);

    private float CrowdPacing()
    {
        if (rank == EnemyRank.Boss || _currentFoe == null || _currentFoe != _players.PlayerTransform)
        {
            return 1f;
        }

        return CrowdPacingMultiplier(_enemies.CountAttackCandidates(_currentFoe, null), Difficulty?.lowCountPacingFactor ?? 0.45f);
    }

    private IEnumerable WarnThenStrike()
    {
        (Attack attack, float seconds) = _warning;
        Color color = _isGrabAttack ? s_grabColor : _archetype!.AttackTelegraphColor;
        try
        {
            for (float elapsed = 0f; elapsed < seconds; elapsed += Time.FrameTime)
            {
                // Somebody who is about to grab blinks: no guard will help.
                Tint(_isGrabAttack && elapsed % 0.2f >= 0.1f ? Color.Clear : color with { A = MathF.Min(color.A, 0.35f) });
                yield return null;
            }
        }
        finally
        {
            Tint(Color.Clear);
        }

        // The warning is over; from here on the blow itself keeps him busy.
        _telegraph!.Stop();
        if (CurrentState is State.Attacking or State.Throwing && _currentFoe != null)
        {
            Strike(attack);
        }
        else
        {
            OnAttackFinished();
        }
    }

    private void Strike(Attack attack)
    {
        if (Host.ShowChance.Happens(GruntChance))
        {
            _audio.PlaySFXAtPosition(attackGruntSFX.Length > 0 ? attackGruntSFX : Voice.grunt, Transform.Position);
        }

        _blowsInChain = 1;
        _isSwingingChain = Array.IndexOf(attack.ActiveHitboxes, HitboxId.Chain) >= 0;
        OnAttackStart?.Invoke();
        _hasLanded = false;
        TryAttack(attack, _currentFoe, _goBack ??= OnAttackFinished);
        _isSwinging = IsInCombo && !attack.IsRangedProjectile;
        BroadcastCombatAction(CombatActionType.Attack, _currentFoe);
    }

    /// <summary>Whatever ends a turn: the next one may have it, and he needs a rest.</summary>
    private void EndTurn(bool wasBroken)
    {
        RemoveAlert();
        _telegraph?.Stop();
        _chosenAttack = null;
        _isAnswering = _isSwinging = _hasCaughtHim = false;
        if (_isSwingingChain)
        {
            _isSwingingChain = false;
            OnChainSwingFinished?.Invoke();
        }

        if (CurrentState is State.Attacking or State.Throwing)
        {
            _isImpatient = false;
            _lastOwnAttackTime = Time.Now;
            _attackCooldownTimer = RestAfterAttack();
        }

        ReleaseCurrentAttackToken(wasBroken);
    }
}
