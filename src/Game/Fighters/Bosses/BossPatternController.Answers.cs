using System.Numerics;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>What he has an answer to: always the same attack, leaping in and out, and hiding behind a guard.</content>
public sealed partial class BossPatternController
{
    private const float LungeRetreatWindow = 5f, GuardHoldTime = 0.75f, GuardRange = 4f, GuardPressureCooldown = 4f, GuardedHitWindow = 2.5f;
    private const int GuardedHits = 2;

    private double _lungeRetreatWindowStartedAt = double.NegativeInfinity;
    private double _guardHoldStartedAt = double.PositiveInfinity;
    private double _guardPressureCooldownEndTime = double.NegativeInfinity;
    private int _completedLungeRetreatCount;
    private double _lastGuardedHitAt = double.NegativeInfinity;
    private int _guardedHits;

    /// <summary>He has seen through the leaps; the next turn is meant for them.</summary>
    public bool HasPendingLungePunish { get; private set; }

    public ComboStringSO? TrySelectPatternCounterCombo() =>
        _recognizer is { IsCounterReady: true } && (TakeHim() ?? TrySelectEligibleCombo(_pattern!.patternCounterComboId)) is { } combo && Answered() ? combo : null;

    /// <summary>Against somebody who stands there with his arms up: blows that break a guard together.</summary>
    public ComboStringSO? TrySelectGuardPressureCombo()
    {
        bool isHiding = Time.Now - _guardHoldStartedAt >= GuardHoldTime || (_guardedHits >= GuardedHits && Time.Now - _lastGuardedHitAt <= GuardedHitWindow);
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
            _guardPressureCooldownEndTime = Time.Now + GuardPressureCooldown;
            _guardHoldStartedAt = double.PositiveInfinity;
            _guardedHits = 0;
        }

        return chosen;
    }

    /// <summary>One of his blows has met a raised guard: after two he goes for the guard itself.</summary>
    public void TellGuarded()
    {
        _guardedHits = Time.Now - _lastGuardedHitAt > GuardedHitWindow ? 1 : _guardedHits + 1;
        _lastGuardedHitAt = Time.Now;
    }

    /// <summary>One more leap at him.</summary>
    /// <returns>Whether he knows the trick by now.</returns>
    public bool RegisterLungeRetreat()
    {
        if (Time.Now - _lungeRetreatWindowStartedAt > LungeRetreatWindow)
        {
            (_completedLungeRetreatCount, _lungeRetreatWindowStartedAt, HasPendingLungePunish) = (0, Time.Now, false);
        }

        HasPendingLungePunish |= ++_completedLungeRetreatCount > 1;
        return HasPendingLungePunish;
    }

    public void ClearLungePunish() => (_completedLungeRetreatCount, _lungeRetreatWindowStartedAt, HasPendingLungePunish) = (0, double.NegativeInfinity, false);

    private ComboStringSO? TakeHim() =>
        _boss.PlayerTarget is { } player && Vector3.Distance(player.Position, Transform.Position) <= _pattern!.patternCounterGrappleRange ? TrySelectEligibleCombo(_pattern.patternCounterGrappleComboId) : null;

    private bool Answered()
    {
        _recognizer!.NotifyCounterFired();
        return true;
    }

    private void WatchGuard()
    {
        bool isHiding = _boss.PlayerTarget is { } player && player.Object.Get<FighterBody>() is { State: FighterState.Guarding }
            && Vector3.Distance(player.Position, Transform.Position) <= GuardRange;
        _guardHoldStartedAt = !isHiding ? double.PositiveInfinity : double.IsPositiveInfinity(_guardHoldStartedAt) ? Time.Now : _guardHoldStartedAt;
    }
}
