/*
 * Decides how an enemy answers a blow and what it does to him. OnCombatAction hears of an attack
 * and may prepare a block or dodge; TakeDamage then alters the hit and hands it to Body, while the
 * IFighter members scale damage, take off health and parry. TakeHit chooses between reeling and
 * standing firm. OnBodyStateChanged turns each change of the body into an AI state. A counter
 * chosen during a defence waits in _afterDefence, which has to be set before the body is free
 * again, for it is read and cleared then.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Enemies;

/// <content>How he answers blows, and what they do to him.</content>
public partial class EnemyAI
{
    /// <summary>Least seconds between two parries; 0 for somebody who never parries.</summary>
    public float ParryCooldown;
    /// <summary>
    /// Seconds of stun that Parry passes to the attacker's ApplyStun; an ordinary enemy who
    /// receives it scales it by his own DazedShare.
    /// </summary>
    public float ParryStaggerDuration = 1.5f;

    [Inject] private TestSwitches _switches = null!;

    /// <summary>How somebody falls over his own blow.</summary>
    private const float ThrownAheadImpulse = 3f, ThrownUpImpulse = 1.5f, ThrownSeconds = 0.7f, OwnWeightFactor = 3f;

    /// <summary>Who stands so near stumbles with him.</summary>
    private const float StumbleMetres = 2.6f, StumbleSeconds = 1.2f;

    private double _nextParryTime;
    private double _shrugsUntil;
    /// <summary>
    /// Counts only blows suffered while lying with health left; each new knockdown sets it back to
    /// 0.
    /// </summary>
    private int _knockdownHitCount;
    /// <summary>
    /// The state he takes up once his body is free; null means circling. It serves one time, and
    /// LookOn drops it as well.
    /// </summary>
    private protected State? _afterDefence;

    /// <summary>
    /// Raised on entering Falling and also on entering Dead, so a listener can hear it twice for
    /// somebody who falls and then dies.
    /// </summary>
    public event Action? OnKnockdownInvoked;

    /// <summary>
    /// Raised when he leaves the floor for good: going from Lying to Rising doesn't count, nor does
    /// dying or falling again.
    /// </summary>
    public event Action? OnStandUpComplete;

    /// <summary>Whether he comes right after a blow that he has turned aside: then nobody announces anything.</summary>
    internal bool IsCountering { get; private set; }

    /// <summary>Whether he shows that a blow didn't move him.</summary>
    internal bool IsShruggingOff => IsPosing && Time.Now < _shrugsUntil;

    HitReactions? IFighter.Reactions => reactions;

    /// <summary>Friends don't finish each other off.</summary>
    float IFighter.HealthShare => IsInDuel ? 1f : HealthShare;

    /// <summary>
    /// Lying down protects him only with IsSparedOnFloor, whereas getting up always does.
    /// </summary>
    bool IFighter.IsUntouchable => (_hasDied && Body.State != FighterState.Dead) || IsLookingOn || IsOutOfFight || (IsSparedOnFloor && Body.IsDown) || Body.State == FighterState.Rising;

    public override void OnCombatAction(CombatAction action)
    {
        if (action.Attacker == null || action.Attacker == Transform || action.Type != CombatActionType.Attack || CurrentState == State.Dead)
        {
            return;
        }

        bool isMeant = action.Target == Transform;
        if (isMeant && CurrentState is State.Idle or State.Circling or State.RequestingAttack)
        {
            _courtesyPauseTimer = CourtesyPauseSeconds;
        }

        if (action.Attacker == _players.PlayerTransform)
        {
            // A blow of the player's either threatens him or, if meant for another, opens his
            // window to punish it; the other time stays as it was.
            _threatenedUntil = isMeant ? Time.Now + ThreatSeconds : _threatenedUntil;
            _punishWindowUntil = isMeant ? _punishWindowUntil : Time.Now + PunishSeconds;
        }

        if (IsInCombat && isMeant && IsOrdinary && action.IsSpecial && SeesThrough(action.Attacker))
        {
            return;
        }

        // A teacher is left out here, because TakeDamage raises his guard itself, and so is
        // anybody in the middle of his own attack.
        if (IsInCombat && isMeant && !IsBusyAttacking && Lesson == FightLesson.None)
        {
            AnswerBlow(action.Attacker, BlockChance, DodgeChance);
        }
    }

    /// <summary>
    /// True only if Body.Take accepts the blow. What changes the hit has to run before that call,
    /// and what follows from a landed blow after it.
    /// </summary>
    public override bool TakeDamage(HitData hit)
    {
        if (IsShowing)
        {
            ShowBlocked(hit);
            SayWhatHelps(hit.HitPoint);
            return false;
        }

        // This doesn't return: the blow goes on to Body.Take, with Block already called.
        if (Lesson > FightLesson.Hit && hit.Attacker != null && Body.IsFree)
        {
            Block(hit.Attacker);
            SayWhatHelps(hit.HitPoint);
        }

        if (!IsInCombat && _enemies.HasJustEnded)
        {
            // The last blow of a fight begins no other one.
            return false;
        }

        if (CatchesKnownString(hit.Attacker))
        {
            return false;
        }

        bool isRising = Body.State == FighterState.Rising;
        // Read before Body.Take, which can change the very states that are asked for here. Caught
        // loading, open or attacking, he takes threefold damage: 10 becomes 30.
        bool isThrown = hit.ThrowsAttacker && IsOrdinary && !Body.IsDown && (IsLoading || IsOpen || CurrentState == State.Attacking);
        float surprised = hit is { IsFromRest: true, Kind: BlowKind.Quick } && IsOrdinary && IsLoading && !_isAnswering ? _archetype!.SurprisedSeconds : 0f;
        hit.DamageAmount *= isThrown ? OwnWeightFactor : 1f;
        bool isPierced = AnswerInTime(ref hit);
        AimAtFriends(ref hit);
        // Measured after the damage has been changed but before the blow is taken, so BeginSweep
        // gets the share that held when he was struck.
        float felt = hit.DamageAmount * ShareOf(hit);
        bool landed = Body.Take(hit);
        if (landed && !Body.IsDown)
        {
            LoseBalance(isPierced ? PiercedSwaySeconds : surprised);
        }

        if (landed)
        {
            Feel(hit.Power);
            BeginSweep(hit, felt);
        }

        if (isThrown && landed)
        {
            FallOverOwnBlow(hit);
        }

        if (isRising)
        {
            ShowBlocked(hit);
        }

        return landed;
    }

    /// <summary>Whoever stands close by stumbles over him.</summary>
    private void FallOverOwnBlow(in HitData hit)
    {
        ApplyKnockdown(hit with { KnockdownForwardForce = ThrownAheadImpulse, KnockdownUpwardForce = ThrownUpImpulse }, true, ThrownSeconds);
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count; i++)
        {
            EnemyAI other = all[i];
            if (other != this && other is { IsOrdinary: true, IsDead: false } && Vector3.Distance(other.Transform.Position, Transform.Position) < StumbleMetres)
            {
                other.LoseBalance(StumbleSeconds);
            }
        }
    }

    public override void TakeHit(HitData hit)
    {
        LessonHits++;
        RetargetToAttacker(hit.Attacker);
        EnterCombatModeFunction(false);
        // Slipping out comes before the flash and any reeling, but the blow has already been
        // counted and its attacker made his target.
        if (Lesson == FightLesson.None && BreaksOut(hit.Attacker, 1f))
        {
            return;
        }

        FlashWhite();
        if (IsOrdinary)
        {
            // HoldsOut is asked first; if it says yes, ShrugsOff isn't called and its gesture
            // doesn't play.
            if (!HoldsOut(hit) && !ShrugsOff(hit))
            {
                Body.Reel(hit);
            }

            return;
        }

        if (Lesson == FightLesson.None && ShrugsOff(hit))
        {
            return;
        }

        // Either a duel counter under way or a running combo keeps him upright. In a combo, a blow
        // whose power equals the threshold does make him reel.
        bool isArmored = IsResolved || CurrentState is State.Attacking or State.Throwing && IsInCombo && hit.Power < (Difficulty?.enemyAttackArmorBreakPower ?? HitPower.Strong);
        if (!isArmored)
        {
            Body.Reel(hit);
        }
    }

    /// <summary>Some blows from the front don't move him. From behind, or once his armour is broken, everything does.</summary>
    private bool ShrugsOff(in HitData hit)
    {
        // With armour, anything but a Strong blow is stopped until the armour breaks; without it,
        // only a Light one.
        bool isStopped = _archetype is { ArmorEnabled: true } ? !IsArmorBroken && hit.Power != HitPower.Strong : hit.Power == HitPower.Light;
        if (_archetype?.ShrugsOff is not { } clip || !isStopped || !Body.IsFree || HitSides.Of(hit.HitDirection, Transform) != HitSide.Front)
        {
            return false;
        }

        // On his way to the player he doesn't even look up.
        if (CurrentState != State.Approaching)
        {
            Gesture(clip);
            _shrugsUntil = Time.Now + clip.Length;
        }

        return true;
    }

    public virtual void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        // Refusing somebody who is down already keeps a second knockdown from restarting his fall
        // and the count of blows on the floor.
        if (!isKnockdownAttack || Body.IsDown || Body.State == FighterState.Paired || CurrentHealth <= 0 || (IsOrdinary && (HasJustRisen || IsReady(hit.Attacker) || (hit.Kind == BlowKind.SpecialAgain && !IsSpecial(hit)))))
        {
            return;
        }

        _knockdownHitCount = 0;
        Feel(HitPower.Strong);
        AimAtFriends(ref hit);
        float fall = Body.Fall(hit);
        Body.GetUpAfter(fall, MathF.Max(0f, knockdownDuration), hit.HitDirection);
        BeginSweep(hit, hit.DamageAmount);
    }

    public void ApplyStun(float duration)
    {
        // The shortened time counts for both the opening and the stun: 2 seconds at a share of 0.5
        // leave 1 second of each.
        duration *= IsOrdinary ? _archetype!.DazedShare : 1f;
        StayOpen(duration);
        Body.Stun(duration);
    }

    public void ReleaseStun()
    {
        // The smaller time can only bring the end forward, so an opening that is already over
        // isn't begun again.
        _openUntil = Math.Min(_openUntil, Time.Now);
        Body.EndStun();
    }

    /// <summary>
    /// The factors multiply. In a lesson at 80% health, LeftForLesson is (0.8 - 0.6) / 0.4 = 0.5,
    /// so 20 damage becomes 10 if the other shares are 1.
    /// </summary>
    float IFighter.Resist(float damage, HitData hit) => damage * ShareOf(hit) * PassThroughArmor(hit) * LeftForLesson;

    bool IFighter.Suffer(float damage)
    {
        // Fractions of damage are dropped. In a lesson, 65 of 100 health less 20 stops at 60.
        // One-hit kill overrides that floor, but a duel still leaves him 1.
        CurrentHealth = Math.Max(IsInDuel ? 1 : 0, _switches.IsOneHitKillOn ? 0 : Math.Max(LeastHealth, CurrentHealth - (int)damage));
        healthBar?.UpdateHealth(CurrentHealth);
        GrowWilder();
        // Equality lets this happen once per knockdown: the blow that reaches the limit gets him
        // up without further waiting.
        if (Body.State == FighterState.Lying && CurrentHealth > 0 && ++_knockdownHitCount == maxKnockdownHits)
        {
            Body.GetUpAfter(0f, 0f, -Transform.Forward);
        }

        return CurrentHealth > 0;
    }

    float IFighter.Guard(HitData hit)
    {
        ShowBlocked(hit);
        return 0f;
    }

    /// <summary>Turns a blow back and answers it at once.</summary>
    bool IFighter.Parry(HitData hit)
    {
        // The longer of the two cooldowns counts: 0 and 4 give 4. Only if neither is above 0 does
        // he never parry.
        float cooldown = MathF.Max(ParryCooldown, _archetype?.ParryCooldown ?? 0f);
        if (CurrentStance?.ParryAttack is not { } counter || cooldown <= 0f || Time.Now < _nextParryTime)
        {
            return false;
        }

        _nextParryTime = Time.Now + cooldown;
        RetargetToAttacker(hit.Attacker, true);
        FaceTarget(hit.Attacker);
        hit.Attacker?.Object.Get<IDamageable>()?.ApplyStun(ParryStaggerDuration);
        _effects.Spawn("ParryEffect", Transform.Position + Vector3.UnitY * 1.2f + Transform.Forward * 0.5f, Quaternion.Identity, _audio);
        // If the counter is refused, the parry still stands: the cooldown runs and the attacker is
        // stunned, but he goes back to circling.
        if (_enemies.RequestCounter(this))
        {
            _pendingParryAttack = counter;
            _afterDefence = State.Attacking;
        }

        // Comes after _afterDefence is set, since the change to Free is what reads it.
        Body.End(FighterState.Guarding);
        return true;
    }

    private protected override void OnDefended(FighterState by, Transform? attacker)
    {
        // Cleared before any return, so that a promise to strike back can't outlive this defence.
        bool strikesBack = _strikesBack;
        _strikesBack = false;
        if (IsLookingOn || Lesson > FightLesson.Hit)
        {
            ShowAfterDefence();
            return;
        }

        if (strikesBack && attacker != null && IsOrdinary)
        {
            StrikeBack(attacker);
            return;
        }

        float chance = IsInDuel ? _duelCounterChance : (by == FighterState.Guarding ? _archetype?.CounterAfterBlockChance : _archetype?.CounterAfterDodgeChance) ?? 0f;
        // RequestCounter stands last, so the director is asked only once chance has said yes.
        if (attacker != null && chance > 0f && Host.Chance.Happens(chance) && _enemies.RequestCounter(this))
        {
            ChooseAttack();
            _afterDefence = State.Approaching;
            // Only matters in a duel, where IsResolved keeps blows from making him reel during
            // these 1.5 seconds.
            _resolvedUntil = Time.Now + DuelResolveSeconds;
        }
    }

    /// <summary>The body does one thing at a time, and his state follows it.</summary>
    private protected override void OnBodyStateChanged(FighterState before, FighterState now)
    {
        base.OnBodyStateChanged(before, now);
        // While he leads a pair, his turn, his state and both events stay untouched.
        if (IsHolding)
        {
            // It is still his turn.
            return;
        }

        if (before == FighterState.Paired)
        {
            // A pair that is over ends his turn as finished; any other state but Free or Attacking
            // ends it as broken.
            EndTurn(wasBroken: false);
        }
        else if (now is not (FighterState.Free or FighterState.Attacking))
        {
            EndTurn(wasBroken: true);
        }

        if (now is FighterState.Falling or FighterState.Dead)
        {
            OnKnockdownInvoked?.Invoke();
        }
        else if (before is FighterState.Lying or FighterState.Rising && now is not (FighterState.Lying or FighterState.Rising))
        {
            _stoodUpAt = Time.Now;
            OnStandUpComplete?.Invoke();
        }

        switch (now)
        {
            case FighterState.Hit or FighterState.Stunned or FighterState.Paired:
                TransitionToEnemyState(State.HitStun);
                break;
            case FighterState.Falling or FighterState.Lying:
                TransitionToEnemyState(State.Knockdown);
                break;
            case FighterState.Dead:
                TransitionToEnemyState(State.Dead);
                break;
            case FighterState.Rising:
                TransitionToEnemyState(State.StandUp);
                break;
            case FighterState.Guarding:
                TransitionToEnemyState(State.Blocking);
                break;
            case FighterState.Dodging:
                TransitionToEnemyState(State.Dodging);
                break;
            // After his own attack nothing happens here, so the state he is in stays.
            case FighterState.Free when before != FighterState.Attacking:
                // Runs before _afterDefence is read, so that whatever it leaves there still
                // counts.
                AnswerOnceFree(before);
                State next = IsInCombat ? _afterDefence ?? State.Circling : RestState;
                // True only during the transition below. After a parry, Attacking is taken up with
                // this set; the next time he gets free, _afterDefence is empty and he circles.
                IsCountering = _afterDefence != null;
                _afterDefence = null;
                TransitionToEnemyState(next);
                IsCountering = false;
                break;
        }
    }
}
