/*
 * Leads a blow on the boss from the moment it is announced to what it leaves behind.
 * OnCombatAction may answer with a guard or a dodge before it lands, TakeDamage charges health and
 * posture, and TakeHit or ApplyKnockdown settle whether he reels, shrugs it off, slips away or
 * falls. Body.Reel, Stun and the knockdown move the body between states, and OnBodyStateChanged
 * cleans up from there: it breaks his string, ends a sway, and starts the ring that strikes as he
 * gets up. The hit count, _isFedUp and _isSwaying are shared by these steps, so the order in which
 * they are read and set matters.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>What blows do to him: posture, a knockdown now and then, and an answer to whoever hammers on.</content>
public sealed partial class BossAI
{
    /// <summary>What somebody says whom the same string doesn't surprise any more.</summary>
    private const string KnowsStart = "KNOWS_STRING_", KnowsAny = "KNOWS_STRING";

    /// <summary>
    /// HalfUpSeconds is the least time from the start of rising to the ring's strike. The knockdown
    /// length, the moment the ring is drawn and the strike itself all reckon with it, so they only
    /// fit together while they use the same value.
    /// </summary>
    private const float ComboResetSeconds = 2f, SecondsToTurn = 0.35f, HalfUpSeconds = 0.35f;
    private const float RollMetres = 3f;

    /// <summary>What he gains with each phase, what a blow still does while he is braced, and how much sooner he is himself again from the third phase on.</summary>
    private const float DodgeChancePerPhase = 0.1f, BracedShare = 0.4f, LatePhaseHitstunShare = 0.15f;

    /// <summary>How long the ring may still be looked at when its time is over.</summary>
    private const float RingLinger = 0.1f;

    /// <summary>What is left of a special blow right after another one.</summary>
    private const float ExpectedShare = 0.6f;

    /// <summary>
    /// Added on top of the guard chance, and raised by DodgeChancePerPhase: 0.1 in the first phase,
    /// 0.3 in the third.
    /// </summary>
    public float bossDodgeChance = 0.1f;

    /// <summary>From which hit in a row on he may slip out, how likely, and from which one on always.</summary>
    public int hitsBeforeComboBreak = 2;
    public float baseComboBreakChance = 0.3f;
    public int guaranteedComboBreakHitCount = 4;

    /// <summary>The share of a blow's hold that he doesn't feel.</summary>
    public float hitstunReduction = 0.5f;
    public float counterAttackAfterBlockChance = 0.45f;
    public float counterAttackAfterDodgeChance = 0.3f;
    [Authored] private bool _enableShockwaveAttacks = true;

    /// <summary>
    /// The three -999 values lie far enough back that the first hit starts a new count, the first
    /// knockdown finds no immunity, and the first rise finds no ring already drawn.
    /// </summary>
    private double _lastHitTime = -999.0;
    private double _lastKnockdownTime = -999.0;
    private double _untouchableUntil;
    private double _warnedAt = -999.0;
    private Vector3 _ringAt;
    private bool _hasToldRing;
    private int _consecutiveHitsReceived;
    private bool _isSwaying;
    private bool _hasRolled, _hasToldString;

    /// <summary>Until he has had his turn no blow stops him.</summary>
    private bool _isFedUp;

    /// <summary>He sways: one may finish him off, and he survives it.</summary>
    public bool IsPostureBroken => _isSwaying && _postureMeter.IsBroken;

    /// <summary>
    /// Rising covers him however long it takes; the timer can outlast it, so the later of the two
    /// ends his protection.
    /// </summary>
    bool IFighter.IsUntouchable => Body.State == FighterState.Rising || Time.Now < _untouchableUntil;

    /// <summary>
    /// Several attackers share the wear between them: 20 damage at a ratio of 0.5 and a scalar of
    /// 0.4 costs 4 posture from one attacker, 2 when two are engaged. Math.Max keeps a count of
    /// zero from dividing by zero.
    /// </summary>
    public static float PostureDamageFor(float hpDamage, float postureRatio, float guardScalar, int engagedAttackers) =>
        hpDamage * postureRatio * guardScalar / Math.Max(1, engagedAttackers);

    /// <summary>
    /// More attackers make him guard more often, but never below the floor: a cooldown of 2 seconds
    /// against four gives 0.5, which a floor of 0.8 lifts to 0.8.
    /// </summary>
    public static float GuardSpacingFor(float authoredCooldown, int engagedAttackers, float floor) => MathF.Max(floor, authoredCooldown / Math.Max(1, engagedAttackers));

    /// <summary>Never in the first phase, never out of a finisher, and never twice in a row.</summary>
    public static bool ShouldUseTechRoll(int phase, float chance, bool rolledLastKnockdown, float roll) => phase > 1 && !rolledLastKnockdown && roll < Maths.Clamp01(chance);

    public override void OnCombatAction(CombatAction action)
    {
        if (action.Type != CombatActionType.Attack || action.Attacker is not { } attacker || action.Target != Transform || CurrentState == State.Dead || !IsInCombat)
        {
            return;
        }

        // A leap is registered with the controller even while he is busy, since
        // RegisterLungeRetreat is asked before his own readiness. The answer to it passes over the
        // guard cooldown, and _answersForSure spares it the dice in OnDefended.
        bool isLeap = action.Attacker.Object.Get<CharacterCombat>()?.IsCurrentAttackLunge() == true;
        if (isLeap && _patternController?.RegisterLungeRetreat() == true && Body.IsFree && !IsBusyAttacking && !IsInAttackRecovery)
        {
            _patternController.ClearLungePunish();
            _answersForSure = true;
            // Without a forward dodge he can only guard, so the guard share becomes 1 instead of
            // 0.
            AnswerBlow(attacker, dodgeForward == null ? 1f : 0f, 1f);
            return;
        }

        if (!_blockCooldown.IsReady || IsBusyAttacking || IsInAttackRecovery)
        {
            return;
        }

        // One roll decides both. In phase 2 with a guard chance of 0.15 and no bonus, the limit is
        // 0.15 + 0.1 + 0.1 = 0.35: a roll of 0.12 guards, 0.3 dodges, 0.5 does nothing.
        float block = (CurrentPhaseConfig?.blockChancePostCooldown ?? 0.15f) + (_habit?.GuardBonus ?? 0f), roll = Host.Chance.Value;
        if (roll < block + bossDodgeChance + DodgeChancePerPhase * (_phase - 1))
        {
            // The duration must be set before Reset, which copies it into the time remaining. A
            // dodge uses up the cooldown just as a guard does.
            _blockCooldown.SetDuration(GuardSpacingFor(CurrentPhaseConfig?.blockCooldown ?? 2f, EngagedAttackerCount, Rules.globalMinBlockCooldown));
            _blockCooldown.Reset();
            AnswerBlow(attacker, roll < block ? 1f : 0f, 1f);
        }
    }

    public override bool TakeDamage(HitData hit)
    {
        if (hit.Attacker?.Object.Get<CharacterCombat>() is { } attacker)
        {
            _recognizer?.RegisterPlayerAttack(attacker.CurrentAttackId);
        }

        // This comes before the share is worked out, because a disturbed ceremony makes him
        // steady: the very blow that disturbs it already counts as one on a braced man.
        DisturbCeremony(hit.Attacker);
        if (_habit?.IsOpenedBy(hit) == true)
        {
            Body.End(FighterState.Guarding);
        }

        // Read before the base call, which may change the state that IsBraced looks at.
        float share = IsBraced(hit) ? BracedShare : 1f;
        bool landed = base.TakeDamage(hit);
        if (landed && CurrentState != State.Dead)
        {
            _habit?.OnStruck(hit);
            _postureMeter.ApplyDamage(PostureDamageFor(hit.DamageAmount, Rules.postureDamageRatio, share, EngagedAttackerCount));
        }

        return landed;
    }

    /// <summary>Weak blows don't stop him once he has begun.</summary>
    public override void TakeHit(HitData hit)
    {
        RetargetToAttacker(hit.Attacker, true);
        EnterCombatModeFunction(false);
        FlashWhite();
        // The order matters: HasEnough counts the hit, so blows taken while braced or in a speed
        // burst don't bring him nearer to slipping out. Target, combat mode and flash have been
        // dealt with by then, whether he reels or not.
        if (_patternController is { IsInSpeedBurstIFrames: true } || IsBraced(hit) || HasEnough(hit.Attacker))
        {
            return;
        }

        // Lets ResetAttackRequestTimer keep what was left of his wait: with 0.5 seconds left and a
        // new wait of 3, he still waits only 0.5.
        _wasInterrupted = CurrentState != State.Attacking;
        Body.Reel(hit);
    }

    public override void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (!isKnockdownAttack || Body.IsDown || CurrentHealth <= 0)
        {
            return;
        }

        // A knockdown that comes too soon is turned into an ordinary hit. It doesn't touch
        // _lastKnockdownTime, so refused knockdowns can't prolong the immunity.
        if (Time.Now - _lastKnockdownTime < Rules.knockdownImmunityWindow || HasJustRisen || IsSteady)
        {
            TakeHit(hit);
            return;
        }

        _lastKnockdownTime = Time.Now;
        // The duration passed in is not used. He lies 0.3 to 0.6 seconds in phase 1, 0.24 to 0.48
        // in phase 2 and 0.15 to 0.3 later; the next line adds what the ring's warning needs
        // beyond HalfUpSeconds.
        float lying = Host.Chance.Between(0.3f, 0.6f) * (_phase switch { 1 => 1f, 2 => 0.8f, _ => 0.5f });
        base.ApplyKnockdown(hit, true, lying + (_enableShockwaveAttacks ? Rules.shockwaveWarningDuration - HalfUpSeconds : 0f));
    }

    /// <summary>A blow into his wind-up does little: the time to strike is after it.</summary>
    float IFighter.Resist(float damage, HitData hit) => damage * (IsBraced(hit) ? BracedShare : 1f) * (hit.Kind == BlowKind.SpecialAgain ? ExpectedShare : 1f);

    /// <summary>
    /// Returns 0 whatever the blow, and wears down posture by the guarded scalar in place of the
    /// braced share.
    /// </summary>
    float IFighter.Guard(HitData hit)
    {
        ShowBlocked(hit);
        _postureMeter.ApplyDamage(PostureDamageFor(hit.DamageAmount, Rules.postureDamageRatio, Rules.guardedPostureDamageScalar, EngagedAttackerCount));
        return 0f;
    }

    (float Seconds, float FreeFrom) IFighter.HeldBy(HitData hit, float answer) =>
        (answer * (1f - hitstunReduction - (_phase > 2 ? LatePhaseHitstunShare : 0f)), 1f);

    private protected override void OnDefended(FighterState by, Transform? attacker)
    {
        // A guard in phase 1 earns no answer by chance. From phase 3 on the chance grows by 1.3,
        // so 0.45 after a guard becomes 0.585.
        float chance = by == FighterState.Guarding ? (_phase == 1 ? 0f : counterAttackAfterBlockChance) : counterAttackAfterDodgeChance;
        bool answers = _answersForSure || Host.Chance.Happens(chance * (_phase > 2 ? 1.3f : 1f));
        _answersForSure = false;
        // RequestCounter comes last, so the manager is asked only when he really means to strike
        // back.
        if (attacker != null && answers && _enemies.RequestCounter(this))
        {
            ChooseAttack();
            _afterDefence = State.Approaching;
        }
    }

    /// <summary>
    /// Set for the answer to a leap and used up by the next defence, whether or not a counter comes
    /// of it.
    /// </summary>
    private bool _answersForSure;

    /// <summary>Who leads a gang says so, once: the player shall know why it doesn't work any more.</summary>
    private protected override void OnStringKnown()
    {
        if (!_hasToldString)
        {
            _hasToldString = true;
            _talks.CallOut(characterData?.characterName ?? Name, Host.Texts.Has(KnowsStart + PersonId.ToUpperInvariant()) ? KnowsStart + PersonId.ToUpperInvariant() : KnowsAny);
        }
    }

    private protected override void OnBodyStateChanged(FighterState before, FighterState now)
    {
        // A hold is part of his own attack, so the states it brings don't break the string.
        if (now is not (FighterState.Free or FighterState.Attacking) && !IsHolding)
        {
            BreakString();
            StopCalling();
            // Being fed up outlasts a hit, a guard or a dodge; any other state here, such as a
            // stun or a fall, clears it.
            _isFedUp &= now is FighterState.Hit or FighterState.Guarding or FighterState.Dodging;
        }

        if (now == FighterState.Free && _isSwaying && before is FighterState.Stunned or FighterState.Hit or FighterState.Rising or FighterState.Paired)
        {
            StopSwaying();
        }

        if (before == FighterState.Rising)
        {
            // What he has counted before he fell still counts.
            _lastHitTime = Time.Now;
        }

        if (now == FighterState.Lying && CurrentHealth > 0)
        {
            LieDown();
        }

        if (now == FighterState.Rising)
        {
            _untouchableUntil = Time.Now + Rules.postKnockdownInvulnerabilityDuration;
            StrikeWhenHalfUp();
        }

        SoundDefence(now);
        base.OnBodyStateChanged(before, now);
        if (now == FighterState.Paired && Body.Pair is { } pair && pair.Victim == Body)
        {
            TurnFinisher(pair);
        }
    }

    /// <summary>Now and then a finisher is what he has been waiting for.</summary>
    private void TurnFinisher(FighterPair pair)
    {
        if (Host.Chance.Happens(CurrentPhaseConfig?.finisherParryEscapeChance ?? 0f))
        {
            // By the time this runs the finisher may be over or another may have begun, hence the
            // check for the same pair. If Parry refuses, the finisher simply goes on.
            Host.Routines.After(this, SecondsToTurn, () =>
            {
                if (Body.Pair == pair && CurrentHealth > 0 && ((IFighter)this).Parry(new HitData { Attacker = pair.Leader.Transform }))
                {
                    pair.End();
                    pair.Leader.Stun(ParryStaggerDuration);
                }
            });
        }
    }

    /// <summary>
    /// Steady or fed up, he withstands strong blows too. A combo or a summoning braces him only
    /// against weaker ones, and no longer once he is in recovery.
    /// </summary>
    private bool IsBraced(in HitData hit) =>
        IsSteady || _isFedUp || ((IsInCombo || _isSummoning) && !IsInAttackRecovery && hit.Power < HitPower.Strong);

    private void LieDown()
    {
        bool isBeaten = _isSwaying;
        bool rolls = !isBeaten && DodgeBack != null && ShouldUseTechRoll(_phase, CurrentPhaseConfig?.techRollChance ?? 0f, _hasRolled, Host.Chance.Value);
        // Each fall without a roll clears this, so the next one may roll again.
        _hasRolled = rolls;
        if (rolls)
        {
            Run(RollAway());
        }
        else
        {
            Run(WarnBeforeRising());
        }
    }

    private IEnumerator WarnBeforeRising()
    {
        // Waits at least one frame, then until the rest of the warning fits. With a warning of 1.2
        // seconds the ring appears 0.85 before he rises, and the strike follows 0.35 after. If he
        // is up earlier, StrikeWhenHalfUp draws it instead.
        do
        {
            yield return null;
        }
        while (Body.State == FighterState.Lying && Body.SecondsToRise + HalfUpSeconds > Rules.shockwaveWarningDuration);

        if (Body.State == FighterState.Lying)
        {
            ShowRing();
        }
    }

    /// <summary>Somebody may have hurried him to his feet, or kept him in the air: everyone gets the whole warning, and no ring vanishes before it strikes.</summary>
    private void StrikeWhenHalfUp()
    {
        float warned = (float)(Time.Now - _warnedAt);
        // With a warning of 1.2 seconds: a ring drawn 0.85 ago strikes in 0.35, one drawn 0.4 ago
        // in 0.8. One drawn 1.5 ago has outlived its linger, so a new one is drawn and gets the
        // full 1.2.
        if (warned + HalfUpSeconds > Rules.shockwaveWarningDuration + RingLinger)
        {
            ShowRing();
            warned = 0f;
        }

        Host.Routines.After(this, MathF.Max(HalfUpSeconds, Rules.shockwaveWarningDuration - warned), ReleaseShockwave);
    }

    private Engine.Animation.ClipTransition? DodgeBack => dodgeBackward;

    private IEnumerator RollAway()
    {
        // He is still inside the change to Lying when this is started; the frame lets that finish,
        // and the state is then checked afresh.
        yield return null;
        if (Body.State != FighterState.Lying || CombatTarget is not { } target)
        {
            yield break;
        }

        Body.Recover();
        _untouchableUntil = Time.Now + Rules.postKnockdownInvulnerabilityDuration;
        Dodge(PickClearEscapeDir(Transform.Position - target.Position, RollMetres), RollMetres, null);
    }

    /// <summary>Whoever hits him again and again hits air, or somebody who no longer cares and strikes back.</summary>
    private bool HasEnough(Transform? attacker)
    {
        if (IsInAttackRecovery || attacker == null || _isSwaying)
        {
            return false;
        }

        _consecutiveHitsReceived = Time.Now - _lastHitTime > ComboResetSeconds ? 1 : _consecutiveHitsReceived + 1;
        _lastHitTime = Time.Now;
        int least = _phase > 2 ? 1 : hitsBeforeComboBreak;
        // With the default values the second hit in a row frees him with 0.3, the third with 0.6,
        // and the fourth for certain. From phase 3 on the first hit already counts: 0.39, then
        // 0.78, then more than 1.
        float chance = baseComboBreakChance * Math.Min(_consecutiveHitsReceived - least + 1, 3) * (_phase > 2 ? 1.3f : 1f);
        if (_consecutiveHitsReceived < least || (_consecutiveHitsReceived < guaranteedComboBreakHitCount && !Host.Chance.Happens(chance)))
        {
            return false;
        }

        _consecutiveHitsReceived = 0;
        _isFedUp = true;
        // With both waits gone he can ask for his turn at once.
        _attackRequestTimer = _attackCooldownTimer = 0f;
        if (dodgeForward == null)
        {
            return true;
        }

        InterruptAttack();
        Body.End(FighterState.Hit);
        Dodge(PickClearEscapeDir(Transform.Position - attacker.Position, escapeDodgeDistance), escapeDodgeDistance, attacker);
        // If the dodge didn't start, false lets TakeHit make him reel after all; he stays fed up
        // even so, and is braced against the next blow.
        return Body.State == FighterState.Dodging;
    }

    /// <summary>Nothing is left of his posture.</summary>
    private void Sway()
    {
        _patternController?.ClearLungePunish();
        _effects.Spawn(Rules.postureBreakVFXKey.Length > 0 ? Rules.postureBreakVFXKey : "PostureBreak", Transform.Position + Vector3.UnitY * 1.2f, Quaternion.Identity, _audio);
        // Where the phase has no stagger, or he is down or dead, there is no sway that could
        // refill the meter at its end, so it is refilled here.
        if (CurrentPhaseConfig is { postureBreakStagger: > 0f } config && CurrentHealth > 0 && !Body.IsDown)
        {
            _isSwaying = true;
            InterruptAttack();
            Body.Stun(config.postureBreakStagger);
            _patternController?.SetOverlay(BossOverlayState.PostureBreakStagger);
        }
        else
        {
            _postureMeter.ResetToMax();
        }
    }

    private void StopSwaying()
    {
        _isSwaying = false;
        _postureMeter.ResetToMax();
        // Only the sway's own overlay is taken away; one that has replaced it stays.
        if (_patternController is { OverlayState: BossOverlayState.PostureBreakStagger } controller)
        {
            controller.SetOverlay(BossOverlayState.None);
        }
    }

    /// <summary>
    /// Time and place are kept together: the strike lands where the ring was drawn, even if he has
    /// moved since.
    /// </summary>
    private void ShowRing()
    {
        if (_enableShockwaveAttacks)
        {
            (_warnedAt, _ringAt) = (Time.Now, Transform.Position);
            Tell("ring");
            _effects.Spawn("ShockwaveWarn", _ringAt, Quaternion.Identity, _audio);
            if (!_hasToldRing)
            {
                // Nobody has to lose first to learn what it means.
                _hasToldRing = true;
                Note("FIGHT_RING", _ringAt);
            }
        }
    }

    /// <summary>Whoever still stands where the ring was drawn falls, once, on whichever side he is.</summary>
    private void ReleaseShockwave()
    {
        // He may have died between the warning and the strike.
        if (!_enableShockwaveAttacks || CurrentHealth <= 0)
        {
            return;
        }

        _effects.Spawn("ShockwaveRing", _ringAt, Quaternion.Identity, _audio);
        Strike(PlayerTarget);
        foreach (BaseCharacterAI ally in _enemies.GetActiveAllies())
        {
            Strike(ally.Transform);
        }

        // His own gang is struck as well; Strike leaves out only himself.
        foreach (Enemies.EnemyAI other in _enemies.GetActiveEnemies())
        {
            Strike(other.Transform);
        }
    }

    private void Strike(Transform? other)
    {
        // "is var way" always matches and merely names the distance vector inside the condition,
        // for use below.
        if (other == null || other == Transform || Maths.Level(other.Position - _ringAt) is var way && way.Length() > Rules.shockwaveKnockbackRadius || other.Object.Get<IDamageable>() is not { } fighter)
        {
            return;
        }

        // Somebody almost exactly at the centre has no direction to be thrown in, so he is thrown
        // the way the boss faces.
        way = way.LengthSquared() < 1e-3f ? Transform.Forward : Maths.Normalize(way);
        var hit = new HitData
        {
            DamageAmount = Rules.shockwaveDamage, KnockbackForce = way * Rules.shockwaveKnockbackForce, KnockbackDuration = 0.5f, HitDirection = -way, Position = HitPosition.Mid,
            Power = HitPower.Strong, Attacker = Transform, HitPoint = other.Position + Vector3.UnitY, OverrideHitSound = "", OverrideHitVFX = "",
        };
        // Whoever refuses the damage isn't knocked down either.
        if (fighter.TakeDamage(hit))
        {
            fighter.ApplyKnockdown(hit, true, 2f);
            _effects.Spawn("HitEffect", hit.HitPoint, Quaternion.Identity, _audio);
            _feel.Shake(other, hit.DamageAmount, hit.HitPoint, false, HitPower.Strong);
        }
    }
}
