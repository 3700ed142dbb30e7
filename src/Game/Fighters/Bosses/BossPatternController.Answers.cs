using System.Numerics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>What he has an answer to: always the same attack, leaping in and out, and hiding behind a guard.</content>
public sealed partial class BossPatternController
{
    private double _lungeRetreatWindowStartedAt = double.NegativeInfinity;
    private double _guardHoldStartedAt = double.PositiveInfinity;
    private double _guardPressureCooldownEndTime = double.NegativeInfinity;
    private int _completedLungeRetreatCount;
    private double _lastGuardedHitAt = double.NegativeInfinity;
    private int _guardedHits;

    /// <summary>He has seen through the leaps; the next turn is meant for them.</summary>
    public bool HasPendingLungePunish { get; private set; }

    public ComboStringSO? TrySelectPatternCounterCombo() =>
        _recognizer is { IsCounterReady: true } && (TakeHim(_pattern!.patternCounterGrappleRange, _pattern.patternCounterGrappleComboId)
            ?? TrySelectEligibleCombo(_pattern.patternCounterComboId) ?? TrySelectEligibleCombo(_pattern.patternCounterFallbackComboId)) is { } combo && Answered() ? combo : null;

    /// <summary>Somebody near him has struck the air.</summary>
    public ComboStringSO? TrySelectWhiffPunishCombo() => TakeHim(_pattern!.whiffPunishGrappleRange, _pattern.whiffPunishGrappleComboId)
        ?? TrySelectEligibleCombo(_pattern.whiffPunishComboId) ?? TrySelectEligibleCombo(_pattern.patternCounterFallbackComboId);

    /// <summary>Against somebody who stands there with his arms up: blows that break a guard together.</summary>
    public ComboStringSO? TrySelectGuardPressureCombo()
    {
        bool isHiding = Time.Now - _guardHoldStartedAt >= _rules.guardPressureHoldDuration
            || (_guardedHits >= _rules.guardPressureRequiredHits && Time.Now - _lastGuardedHitAt <= _rules.guardPressureHitWindow);
        if (!MaySelect || !isHiding || Time.Now < _guardPressureCooldownEndTime)
        {
            return null;
        }

        _eligible.Clear();
        foreach (ComboStringSO combo in Combos)
        {
            bool breaksGuard = combo.attacks.Count > 1 || combo.attacks is [{ usesGrapplePipeline: true }];
            if (combo is { isSummon: false, bypassAttackToken: false } && breaksGuard && IsEligible(combo))
            {
                _eligible.Add(combo);
            }
        }

        ComboStringSO? chosen = Register(SelectWeightedCombo(_eligible, null, Host.Chance.Value));
        if (chosen != null)
        {
            _guardPressureCooldownEndTime = Time.Now + _rules.guardPressureCooldown;
            _guardHoldStartedAt = double.PositiveInfinity;
            _guardedHits = 0;
        }

        return chosen;
    }

    /// <summary>One of his blows has met a raised guard: after some he goes for the guard itself.</summary>
    public void TellGuarded()
    {
        _guardedHits = Time.Now - _lastGuardedHitAt > _rules.guardPressureHitWindow ? 1 : _guardedHits + 1;
        _lastGuardedHitAt = Time.Now;
    }

    /// <summary>One more leap at him.</summary>
    /// <returns>Whether he knows the trick by now.</returns>
    public bool RegisterLungeRetreat()
    {
        if (Time.Now - _lungeRetreatWindowStartedAt > _rules.lungeRetreatWindow)
        {
            (_completedLungeRetreatCount, _lungeRetreatWindowStartedAt, HasPendingLungePunish) = (0, Time.Now, false);
        }

        HasPendingLungePunish |= ++_completedLungeRetreatCount >= _rules.lungeRetreatRequiredCount;
        return HasPendingLungePunish;
    }

    public void ClearLungePunish() => (_completedLungeRetreatCount, _lungeRetreatWindowStartedAt, HasPendingLungePunish) = (0, double.NegativeInfinity, false);

    private ComboStringSO? TakeHim(float range, string comboId) =>
        _boss.PlayerTarget is { } player && Vector3.Distance(player.Position, Transform.Position) <= range ? TrySelectEligibleCombo(comboId) : null;

    private bool Answered()
    {
        _recognizer!.NotifyCounterFired();
        return true;
    }

    private void WatchGuard()
    {
        bool isHiding = _boss.PlayerTarget is { } player && player.Object.Get<FighterBody>() is { State: FighterState.Guarding }
            && Vector3.Distance(player.Position, Transform.Position) <= _rules.guardPressureRange;
        _guardHoldStartedAt = !isHiding ? double.PositiveInfinity : double.IsPositiveInfinity(_guardHoldStartedAt) ? Time.Now : _guardHoldStartedAt;
    }
}
