/*
 * Chooses and plays a leader's attack strings and moves him through his phases. OnWake finds
 * BossAI, and OnStart fills the string lists and cooldown timers; until then nothing can be
 * selected. The selecting methods filter the current phase's strings through IsEligible and record
 * their choice with Register, and ExecuteComboString plays a string blow by blow through BossAI.
 * OverlayState and _pendingPhaseTarget are the shared gate: while a string, a phase change or
 * exhaustion holds the overlay, MaySelect is false. RequestPhaseTransition runs ChangePhase as a
 * separate routine.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <summary>Makes a leader's pattern into deeds: which phase he is in, which string comes next, and what has to rest.</summary>
public sealed partial class BossPatternController : Component
{
    private const float PhaseTransitionTime = 1.5f;

    /// <summary>
    /// When left empty, OnStart takes the pattern of BossAI instead.
    /// </summary>
    [Authored] private BossPatternSO? _pattern = null;

    /// <summary>
    /// Seconds left by cooldown id. The set of ids is fixed in OnStart, and _cooldownIds holds the
    /// same ids for the countdown.
    /// </summary>
    private readonly Dictionary<string, float> _cooldownTimers = [];
    private readonly List<string> _cooldownIds = [];
    private readonly Dictionary<string, int> _nextAlternationOrderByGroup = [];
    /// <summary>
    /// Scratch lists, cleared before each use; they hold nothing worth keeping between two
    /// decisions.
    /// </summary>
    private readonly List<ComboStringSO> _eligible = [], _flanking = [];
    /// <summary>
    /// Indexed by the phase number itself, so slot 0 stays unfilled and CurrentPhase must lie
    /// between 1 and 3.
    /// </summary>
    private readonly List<ComboStringSO>[] _combosByPhase = new List<ComboStringSO>[4];
    private BossAI _boss = null!;
    private BossPatternRecognizer? _recognizer;
    private BossGlobalConfig _rules = null!;
    private ComboStringSO? _lastSelectedNormalCombo;
    private int _pendingPhaseTarget;
    private Routine? _transition;
    private bool _isInitialized;

    public event Action<int>? OnPhaseTransition;

    public event Action<BossOverlayState>? OnOverlayStateChanged;

    public BossPatternSO? Pattern => _pattern;

    [NotAuthored] public int CurrentPhase { get; private set; } = 1;

    [NotAuthored] public BossOverlayState OverlayState { get; private set; }

    [NotAuthored] public int ConsecutiveSelectedRangedCombos { get; private set; }

    [NotAuthored] public ComboStringSO? ActiveCombo { get; private set; }

    /// <summary>
    /// Also true when no string is active.
    /// </summary>
    public bool CanInterruptActiveCombo => ActiveCombo is not { isUninterruptible: true };

    /// <summary>
    /// The two overlays form one pattern, so the check for a pending phase applies to both of them.
    /// </summary>
    private bool MaySelect => _isInitialized && OverlayState is BossOverlayState.None or BossOverlayState.Frenzy && _pendingPhaseTarget == 0;

    /// <summary>
    /// One projectile anywhere in the string is enough, whereas a gap closer is judged by its first
    /// blow alone.
    /// </summary>
    public static bool IsRangedCombo(ComboStringSO combo) => combo.attacks.Exists(static attack => attack.underlyingAttack is { IsRangedProjectile: true });

    /// <summary>Begins with a run-up.</summary>
    public static bool IsGapCloserCombo(ComboStringSO combo) => combo.attacks.Count > 0 && combo.attacks[0].underlyingAttack is { IsLungeAttack: true };

    public static bool IsNormalOffensiveCombo(ComboStringSO combo) =>
        combo is { isSummon: false, countsAsSpecialMechanic: false, bypassAttackToken: false } && !combo.attacks.Exists(static attack => attack.usesGrapplePipeline);

    /// <summary>One of them by weight; the excluded one only when there is no other.</summary>
    public static ComboStringSO? SelectWeightedCombo(List<ComboStringSO> combos, ComboStringSO? excluded, float roll)
    {
        // With only the excluded string in the list, the exclusion is dropped so that he still has
        // something to do.
        excluded = combos.Exists(combo => combo != excluded) ? excluded : null;
        float total = 0f, sum = 0f;
        ComboStringSO? last = null;
        foreach (ComboStringSO combo in combos)
        {
            total += combo == excluded ? 0f : combo.selectionWeight;
        }

        foreach (ComboStringSO combo in combos)
        {
            if (combo == excluded || total <= 0f)
            {
                continue;
            }

            last = combo;
            sum += combo.selectionWeight;
            // Weights 1 and 3 with a roll of 0.5 give a mark of 2: the first sum, 1, falls short,
            // the second, 4, reaches it, so the second string is taken.
            if (total * roll <= sum)
            {
                return combo;
            }
        }

        // Reached with a string only if rounding kept the sum below the mark; an empty list or a
        // total of zero gives null.
        return last;
    }

    /// <summary>What he does next, when nothing special calls for an answer.</summary>
    public ComboStringSO? DecideNextCombo()
    {
        if (!MaySelect)
        {
            return null;
        }

        _eligible.Clear();
        _flanking.Clear();
        foreach (ComboStringSO combo in Combos)
        {
            if (!IsEligible(combo))
            {
                continue;
            }

            _eligible.Add(combo);
            if (IsForFlank(combo))
            {
                _flanking.Add(combo);
            }
        }

        // Any eligible flanking string shuts out the ordinary ones. The last normal string is left
        // out of the draw unless it is the only candidate.
        return Register(SelectWeightedCombo(_flanking.Count > 0 ? _flanking : _eligible, _lastSelectedNormalCombo, Host.Chance.Value));
    }

    /// <summary>For whoever went round him while he was open; nothing for anybody before him.</summary>
    public ComboStringSO? TrySelectFlankingCombo()
    {
        // Takes the first match in list order, without weights or a roll.
        foreach (ComboStringSO combo in Combos)
        {
            if (MaySelect && IsForFlank(combo) && IsEligible(combo))
            {
                return Register(combo);
            }
        }

        return null;
    }

    private static bool IsForFlank(ComboStringSO combo) => combo.triggerConditions.Exists(static condition => condition is FlankedCondition);

    /// <summary>The string of that name, if it may begin now.</summary>
    public ComboStringSO? TrySelectEligibleCombo(string comboId) => MaySelect ? Register(FindEligible(comboId)) : null;

    /// <summary>Whether that string may begin from where the two stand.</summary>
    public bool HasEligibleCombo(string comboId) => MaySelect && FindEligible(comboId) != null;

    /// <summary>
    /// Register passes null through without touching its records. The Has methods search without
    /// Register, so merely asking does not change what is chosen next.
    /// </summary>
    public ComboStringSO? TrySelectEligibleGapCloserCombo() => Register(FindEligibleGapCloserCombo());

    public bool HasEligibleGapCloserCombo() => FindEligibleGapCloserCombo() != null;

    public bool HasEligibleRangedCombo()
    {
        foreach (ComboStringSO combo in Combos)
        {
            if (MaySelect && IsRangedCombo(combo) && IsEligible(combo))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Looks through the pattern's own lists, the latest phase first, and ignores the current
    /// phase, weight, triggers and cooldown. Whoever uses the result has to check those.
    /// </summary>
    public ComboStringSO? FindComboById(string id) =>
        _pattern?.phase3Combos.Find(combo => combo.comboId == id) ?? _pattern?.phase2Combos.Find(combo => combo.comboId == id) ?? _pattern?.phase1Combos.Find(combo => combo.comboId == id);

    /// <summary>Whether a blow may begin from where the two stand.</summary>
    public bool CanCommitAttackAtCurrentRange(ComboStringSO combo, BossAttackSO attack)
    {
        if (attack.underlyingAttack is not { } blow || _pattern == null)
        {
            return false;
        }

        bool hasEnd = false;
        foreach (ComboTrigger condition in combo.triggerConditions)
        {
            if (condition is DistanceCondition distance)
            {
                hasEnd |= distance.HasEnd;
                // The distance conditions are tested only for the string's opening blow; later
                // blows have already moved the two. An attack that shares the opening blow's
                // underlyingAttack is tested as well.
                if (blow == combo.attacks[0].underlyingAttack && !distance.Evaluate(_boss, this))
                {
                    return false;
                }
            }
        }

        if (blow.ActiveHitboxes.Length == 0)
        {
            // He only looks round, or mends his fence: for that nobody has to stand before him.
            return true;
        }

        if (blow.IsLungeAttack || blow.IsRangedProjectile)
        {
            // Melee reach is not measured here. A lunge that is no projectile needs a distance
            // condition with HasEnd somewhere in its string, or it is refused.
            return hasEnd || blow.IsRangedProjectile;
        }

        Transform? target = attack.usesGrapplePipeline ? _boss.PlayerTarget ?? _boss.CombatTarget : _boss.CombatTarget;
        // A grapple uses its own range and prefers the player as target. Other blows take the
        // larger value: a commit distance of 2 and a reach of 2.5 allow 2.5.
        float reach = attack.usesGrapplePipeline ? attack.grappleRange : MathF.Max(_pattern.meleeCommitDistance, Enemies.EnemyAI.ReachOf(blow));
        return target != null && Vector3.Distance(_boss.Transform.Position, target.Position) <= reach;
    }

    public float GetCooldownRemaining(string id) => _cooldownTimers.GetValueOrDefault(id);

    /// <summary>Only for what a string of the pattern names.</summary>
    public void TriggerCooldown(string id, float duration)
    {
        // Ids without a timer are ignored. A known one is overwritten, not extended, so a shorter
        // duration can cut a longer rest.
        if (_cooldownTimers.ContainsKey(id))
        {
            _cooldownTimers[id] = MathF.Max(duration, 0f);
        }
    }

    /// <summary>Goes on to a later phase, once the present change is over.</summary>
    public void RequestPhaseTransition(int newPhase)
    {
        if (newPhase <= CurrentPhase)
        {
            return;
        }

        // Only the highest request is kept. If phase 3 is asked for while the change to 2 is
        // running, no second routine starts; the loop in ChangePhase goes on to 3 by itself.
        _pendingPhaseTarget = Math.Max(_pendingPhaseTarget, newPhase);
        if (_transition is not { IsRunning: true })
        {
            _transition = Run(ChangePhase());
        }
    }

    public void SetOverlay(BossOverlayState newState)
    {
        if (OverlayState != newState)
        {
            // Stored before the event, so listeners that read OverlayState see the new value.
            // Setting the same state again raises nothing.
            OverlayState = newState;
            OnOverlayStateChanged?.Invoke(newState);
        }
    }

    /// <summary>Plays the blows of a string, each next one by chance.</summary>
    public IEnumerator ExecuteComboString(ComboStringSO combo)
    {
        ActiveCombo = combo;
        SetOverlay(BossOverlayState.PlayingComboString);
        // A cooldown of the string's own starts here, even if no blow comes off; a shared one
        // waits until a blow has been played through.
        if (combo is { countsAsSpecialMechanic: true, UsesSharedCooldown: false, cooldownAfterFire: > 0f })
        {
            TriggerCooldown(combo.comboId, combo.cooldownAfterFire);
        }

        // Fixed once for the whole string, so a frenzy that ends midway does not change it. An
        // override above zero beats both shared values.
        float chain = combo.comboChainProbabilityOverride > 0f ? combo.comboChainProbabilityOverride : IsInFrenzy ? _rules.frenzyChainProbability : _rules.comboChainProbability;
        int played = 0;
        BeginSpeedBurst(combo);
        // The first blow needs no roll. With a maxComboLength of 3, a string of five blows stops
        // after the third at the latest.
        while (played < Math.Min(combo.attacks.Count, _rules.maxComboLength) && (played == 0 || Host.Chance.Value <= chain))
        {
            BossAttackSO attack = combo.attacks[played];
            if (!_boss.CanExecutePatternAttack(combo, attack))
            {
                break;
            }

            yield return _boss.PlayBossAttack(attack, combo);
            // Leaving before the count goes up means that a string aborted on its first blow costs
            // no shared cooldown and no alternation turn.
            if (_boss.LastPatternAttackPhysicallyAborted)
            {
                break;
            }

            // FindEligible is called directly, because TrySelectEligibleCombo gives null while the
            // overlay is PlayingComboString. The follow-up does its own ending, so the rest of
            // this string, with its shared cooldown, alternation and later overlay, is skipped.
            if (_boss.TryConsumeFeintFollowup() is { } next && FindEligible(next) is { } followUp)
            {
                yield return ExecuteComboString(followUp);
                yield break;
            }

            played++;
        }

        if (played > 0 && combo is { countsAsSpecialMechanic: true, UsesSharedCooldown: true, cooldownAfterFire: > 0f })
        {
            TriggerCooldown(combo.cooldownId, combo.cooldownAfterFire);
        }

        // After order 0 the group waits for order 1, and after any other order for 0 again. If the
        // last blow whiffed, the same order stays due.
        if (played > 0 && !_boss.LastPatternAttackWhiffed && combo.UsesAlternation)
        {
            _nextAlternationOrderByGroup[combo.alternationGroupId] = combo.alternationOrder == 0 ? 1 : 0;
        }

        AbortActiveCombo();
        if (combo.postExecutionOverlay == BossOverlayState.Frenzy)
        {
            _frenzy = Run(Rage());
        }
    }

    /// <summary>The string is over, or something has ended it: then it costs neither its pause nor its turn.</summary>
    public void AbortActiveCombo()
    {
        ActiveCombo = null;
        // Only the string's own overlay is given back; a phase change or exhaustion that has
        // replaced it stays. A cooldown already started keeps running.
        if (OverlayState == BossOverlayState.PlayingComboString)
        {
            SetOverlay(IsInFrenzy ? BossOverlayState.Frenzy : BossOverlayState.None);
        }
    }

    /// <summary>Nothing more comes of him.</summary>
    public void StopForGood()
    {
        // Cleared first, or AbortActiveCombo would put the overlay back to Frenzy.
        IsInFrenzy = false;
        AbortActiveCombo();
        _transition?.Stop();
        _frenzy?.Stop();
        // The stopped routine can no longer reset this itself.
        _pendingPhaseTarget = 0;
        SetOverlay(BossOverlayState.None);
    }

    protected override void OnWake()
    {
        _boss = Get<BossAI>()!;
        _recognizer = Get<BossPatternRecognizer>();
    }

    protected override void OnStart()
    {
        _pattern ??= _boss.Pattern;
        if (_pattern == null)
        {
            Log.Error($"[BossPatternController] {Name}: BossPatternSO is not assigned. Disabling.");
            Enabled = false;
            return;
        }

        _rules = _boss.Rules;
        for (int phase = 1; phase <= 3; phase++)
        {
            _combosByPhase[phase] = _pattern.GetCombosForPhase(phase);
        }

        // Ids are gathered from the phase 3 list alone, so a string's cooldown counts only if its
        // id occurs there. TryAdd gives strings with a common id one timer, which is then counted
        // down once a frame.
        foreach (ComboStringSO combo in _combosByPhase[3])
        {
            if (combo is { countsAsSpecialMechanic: true, EffectiveCooldownId.Length: > 0 } && _cooldownTimers.TryAdd(combo.EffectiveCooldownId, 0f))
            {
                _cooldownIds.Add(combo.EffectiveCooldownId);
            }
        }

        if (_pattern.hasRageRoar && _cooldownTimers.TryAdd(RageRoarId, 0f))
        {
            _cooldownIds.Add(RageRoarId);
        }

        // Set only when the lists and timers are filled, since Combos and MaySelect rely on it.
        _isInitialized = true;
        _recognizer?.Initialize(_pattern, CurrentPhase);
    }

    protected override void OnFrame()
    {
        // Timers run down before RoarWhenDue, so a roar can begin in the very frame its rest
        // reaches zero.
        foreach (string id in _cooldownIds)
        {
            _cooldownTimers[id] = MathF.Max(0f, _cooldownTimers[id] - Time.FrameTime);
        }

        WatchGuard();
        RoarWhenDue();
    }

    private List<ComboStringSO> Combos => _isInitialized ? _combosByPhase[CurrentPhase] : [];

    /// <summary>
    /// A group not yet played counts as 0, so its string of order 0 has to come first.
    /// </summary>
    private bool IsAlternationOrderEligible(ComboStringSO combo) =>
        !combo.UsesAlternation || combo.alternationOrder == _nextAlternationOrderByGroup.GetValueOrDefault(combo.alternationGroupId);

    /// <summary>
    /// A weight of zero or less takes a string out of every choice made through here, even one by
    /// name.
    /// </summary>
    private bool IsEligible(ComboStringSO combo) => combo.selectionWeight > 0f && IsAlternationOrderEligible(combo) && combo.EvaluateAllTriggers(_boss, this);

    private ComboStringSO? FindEligible(string comboId)
    {
        foreach (ComboStringSO combo in Combos)
        {
            // The first string with this name and a positive weight decides; if it is not
            // eligible, later ones of the same name are not tried.
            if (comboId.Length > 0 && combo.comboId == comboId && combo.selectionWeight > 0f)
            {
                return IsEligible(combo) ? combo : null;
            }
        }

        return null;
    }

    private ComboStringSO? FindEligibleGapCloserCombo()
    {
        foreach (ComboStringSO combo in Combos)
        {
            if (MaySelect && IsGapCloserCombo(combo) && IsEligible(combo))
            {
                return combo;
            }
        }

        return null;
    }

    private ComboStringSO? Register(ComboStringSO? combo)
    {
        if (combo != null)
        {
            // Ranged strings in a row are counted, and any other string sets the count back to 0.
            // A string that is not a normal one also clears the remembered one, so the normal
            // string before it may be drawn again.
            ConsecutiveSelectedRangedCombos = IsRangedCombo(combo) ? ConsecutiveSelectedRangedCombos + 1 : 0;
            _lastSelectedNormalCombo = IsNormalOffensiveCombo(combo) ? combo : null;
        }

        return combo;
    }

    private IEnumerator ChangePhase()
    {
        // The target stays above zero through the waits, which keeps MaySelect false. A jump from
        // 1 to 3 applies only phase 3, without passing through 2.
        while (_pendingPhaseTarget > CurrentPhase)
        {
            // Changed before the calls below, so BossAI and the listeners already find the new
            // phase.
            CurrentPhase = _pendingPhaseTarget;
            ClearLungePunish();
            SetOverlay(BossOverlayState.PhaseTransition);
            _recognizer?.OnPhaseChanged(CurrentPhase);
            _boss.ApplyPhaseConfig(_pattern!.GetPhaseConfig(CurrentPhase));
            _boss.PlayPhaseTransitionVFX(CurrentPhase);
            OnPhaseTransition?.Invoke(CurrentPhase);
            yield return Wait.Seconds(PhaseTransitionTime);
        }

        _pendingPhaseTarget = 0;
        if (OverlayState == BossOverlayState.PhaseTransition)
        {
            SetOverlay(BossOverlayState.None);
        }
    }
}
