/*
 * Notes what the player does and turns it into moments at which the boss may answer. WatchPlayer
 * keeps the event subscriptions on the current player and times how long he stays away; the two
 * handlers set the due times for a missed blow and for getting up. While an answer is owed,
 * WatchPlayer clears the attack timers so that he can strike without waiting, and AnswerWhatHeSaw
 * then picks the combo and uses up the mark. Never, as positive infinity, stands for "nothing
 * noted" and makes each time comparison fail without a separate flag.
 */
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>He watches the player: a blow into the air, getting up and always keeping away each have their answer.</content>
public sealed partial class BossAI
{
    private const float WatchedRange = 3.5f, ElbowRoom = 0.45f, WallStun = 0.6f;

    /// <summary>An answer that can't be given by then isn't one any more.</summary>
    private const double AnswerPatience = 1.5, Never = double.PositiveInfinity;

    private PlayerCombat? _watchedBlows;
    private PlayerStats? _watchedBody;
    private double _whiffAnswerAt = Never, _wakeUpAnswerAt = Never, _awaySince = Never;
    private double _nextRunAt;

    private bool IsTactical => _bossPattern is { enableAntiCheeseTactics: true };

    /// <summary>He has had enough of somebody who always keeps away, and there is a way to him.</summary>
    private bool RunsAfterHim =>
        IsTactical && Time.Now - _awaySince >= _bossPattern!.antiKiteDuration && _patternController?.HasEligibleCombo(_bossPattern.antiKiteComboId) == true;

    private bool OwesAnswer => _recognizer is { IsCounterReady: true } || IsDue(_whiffAnswerAt) || IsDue(_wakeUpAnswerAt) || RunsAfterHim;

    /// <summary>Whoever runs after somebody into a wall has to find out first where he is.</summary>
    protected override void OnLungeBlocked(Attack attack)
    {
        // If the target himself stopped the lunge, he is within contact distance plus ElbowRoom:
        // at 1.2 that is anything under 1.65, and no stun follows.
        bool isTarget = CombatTarget is { } target && Maths.Level(target.Position - Transform.Position).Length() < attack.ContactDistance + ElbowRoom;
        if (!_hasConnected && !isTarget && IsTactical && _patternController?.ActiveCombo?.comboId == _bossPattern!.antiKiteComboId)
        {
            InterruptAttack();
            Body.Stun(WallStun);
        }
    }

    /// <summary>
    /// Noted for second 20, an answer is due from 20 until just before 21.5.
    /// </summary>
    private bool IsDue(double at) => Time.Now >= at && Time.Now < at + AnswerPatience;

    private void WatchPlayer()
    {
        if (IsTactical)
        {
            if (Player != _watchedBlows)
            {
                Watch(Player);
            }

            bool isAway = _phase > 1 && Time.Now >= _nextRunAt && !IsBusyAttacking && PlayerTarget is { } player
                && (player.Position - Transform.Position).Length() > _bossPattern!.antiKiteDistance;
            // Min keeps the first moment of an unbroken absence. One frame near him, or busy with
            // an attack, sets it back to Never and the count starts over.
            _awaySince = !isAway ? Never : Math.Min(_awaySince, Time.Now);
        }

        if (CurrentState == State.Circling && !IsInAttackRecovery && OwesAnswer)
        {
            _attackRequestTimer = _attackCooldownTimer = 0f;
        }
    }

    private void Watch(PlayerCombat? player)
    {
        // The old player is let go before the new one is taken, so no handler stays behind;
        // OnDisable passes null to do only the first half.
        if (_watchedBlows.IsAlive())
        {
            _watchedBlows.OnAttackResolved -= OnPlayerAttackResolved;
        }

        if (_watchedBody.IsAlive())
        {
            _watchedBody.OnStandUpCompleted -= OnPlayerStandUpCompleted;
        }

        (_watchedBlows, _watchedBody) = (player, player?.Get<PlayerStats>());
        if (_watchedBlows != null)
        {
            _watchedBlows.OnAttackResolved += OnPlayerAttackResolved;
        }

        if (_watchedBody != null)
        {
            _watchedBody.OnStandUpCompleted += OnPlayerStandUpCompleted;
        }
    }

    private void OnPlayerAttackResolved(int sequence, Attack attack, bool contact)
    {
        // WatchPlayer subscribes this only under IsTactical, so the pattern is there. A miss out
        // of range leaves an earlier mark as it was.
        if (!contact && IsInCombat && PlayerTarget is { } player && (player.Position - Transform.Position).Length() <= WatchedRange)
        {
            _whiffAnswerAt = Time.Now + _bossPattern!.whiffPunishDelay;
        }
    }

    private void OnPlayerStandUpCompleted() => _wakeUpAnswerAt = IsInCombat ? Time.Now + _bossPattern!.wakeUpPunishDelay : Never;

    private ComboStringSO? AnswerWhatHeSaw(BossPatternController controller)
    {
        if (!IsTactical)
        {
            return null;
        }

        // The run goes first and leaves the other two marks standing. Until _nextRunAt has passed,
        // WatchPlayer counts no new absence.
        if (RunsAfterHim && controller.TrySelectEligibleCombo(_bossPattern!.antiKiteComboId) is { } run)
        {
            (_awaySince, _nextRunAt) = (Never, Time.Now + _bossPattern.antiKiteCooldown);
            return run;
        }

        (bool whiffed, bool stoodUp) = (IsDue(_whiffAnswerAt), IsDue(_wakeUpAnswerAt));
        // Both marks were read above, because they are cleared here whether or not a combo is
        // found. If both were due, the missed blow goes first, and getting up is answered only
        // when that yields no combo.
        _whiffAnswerAt = _wakeUpAnswerAt = Never;
        return (whiffed ? controller.TrySelectWhiffPunishCombo() : null) ?? (stoodUp ? controller.TrySelectEligibleCombo(_bossPattern!.wakeUpPunishComboId) : null);
    }
}
