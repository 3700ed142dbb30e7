/*
 * Runs the last phase's roar, the frenzy it leads to and the exhaustion that pays for it. OnFrame
 * calls RoarWhenDue, which asks BossAI to begin the roar; when a string ends whose
 * postExecutionOverlay is Frenzy, ExecuteComboString starts Rage as a routine of its own. Rage
 * shares IsInFrenzy and OverlayState with the string code, which reads them for the chain chance
 * and for selection.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Bosses;

/// <content>Letting go of everything, and what it costs him afterwards.</content>
public sealed partial class BossPatternController
{
    private const string RageRoarId = "RageRoar";
    private const float FramesASecond = 60f;
    private const int MostRoars = 2, LastPhase = 3;

    private Routine? _frenzy;
    private int _roars;
    private double _speedBurstEndTime = double.NegativeInfinity;

    /// <summary>Quicker, and hardly to be stopped from going on.</summary>
    [NotAuthored] public bool IsInFrenzy { get; private set; }

    /// <summary>Too quick for a blow to do more than hurt.</summary>
    public bool IsInSpeedBurstIFrames => Time.Now < _speedBurstEndTime;

    private void RoarWhenDue()
    {
        // BeginByHimself stands last, so it is asked only when all else holds, and a refusal does
        // not use up a roar.
        if (CurrentPhase >= LastPhase && _pattern!.hasRageRoar && _roars < MostRoars && OverlayState == BossOverlayState.None && _pendingPhaseTarget == 0
            && GetCooldownRemaining(RageRoarId) <= 0f && (_roars == 0 || _boss.CurrentHpFraction <= _pattern.rageSecondTriggerHpFraction)
            && FindComboById(RageRoarId) is { } roar && _boss.BeginByHimself(roar))
        {
            _roars++;
        }
    }

    private void BeginSpeedBurst(ComboStringSO combo)
    {
        if (_pattern!.hasSpeedBurst && CurrentPhase >= LastPhase && combo.attacks.Count > 0 && Array.IndexOf(_pattern.speedBurstAttackIds, combo.attacks[0].attackId) >= 0)
        {
            // Frames become seconds: 30 would give 30 / 60 = 0.5.
            _speedBurstEndTime = Time.Now + (_pattern.speedBurstFramesP3 / FramesASecond);
        }
    }

    private IEnumerator Rage()
    {
        IsInFrenzy = true;
        SetOverlay(BossOverlayState.Frenzy);
        yield return Wait.Seconds(_pattern!.rageFrenzyDuration);
        // Cleared before the wait below, so a string still playing ends in None and not back in
        // Frenzy.
        IsInFrenzy = false;
        while (OverlayState is not (BossOverlayState.Frenzy or BossOverlayState.None))
        {
            yield return null;
        }

        SetOverlay(BossOverlayState.Exhaustion);
        _boss.GetBreathBack(_pattern.rageExhaustionDuration);
        yield return Wait.Seconds(_pattern.rageExhaustionDuration);
        TriggerCooldown(RageRoarId, _pattern.rageRoarCooldown);
        // Another overlay, such as a phase change, may have taken over during the wait; it is left
        // alone.
        if (OverlayState == BossOverlayState.Exhaustion)
        {
            SetOverlay(BossOverlayState.None);
        }
    }
}
