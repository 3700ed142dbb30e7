using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>Whoever strikes and meets nobody sways: that is the moment to hit him.</content>
public partial class EnemyAI
{
    /// <summary>From the blow that met nobody until he sways, and how long nobody falls again who has stood up.</summary>
    private const float UntilSway = 0.15f, SteadyAfterRising = 3f;

    private double _openUntil = -999.0;
    private double _swaysAt = double.PositiveInfinity;
    private double _stoodUpAt = -999.0;
    private bool _isSwinging;
    private bool _hasLanded;

    /// <summary>Whether he can't defend himself just now, and every blow hurts more.</summary>
    public bool IsOpen => IsOrdinary && Time.Now < _openUntil;

    /// <summary>The blow that he is about to deal, from the first colour on.</summary>
    public Attack? ComingBlow => _telegraph is { IsRunning: true } ? _warning.Attack : SecondsToTouch > 0f ? CurrentAttack : null;

    /// <summary>Until his present blow touches; 0 without one, and after it.</summary>
    public virtual float SecondsToContact => _telegraph is { IsRunning: true } ? MathF.Max(0f, (float)(_strikesAt - Time.Now)) + TimeToTouch(_warning.Attack) : SecondsToTouch;

    private protected override float SecondsToStrike => SecondsToContact;

    private protected override bool IsBeyondGuard => IsCurrentAttackUnblockable || (ComingBlow ?? _chosenAttack) is { IsRangedProjectile: true } or { IsBeyondGuard: true };

    private bool IsLoading => _telegraph is { IsRunning: true } || (CurrentState is State.Attacking or State.Throwing && SecondsToTouch > 0f);

    private protected bool HasJustRisen => Time.Now - _stoodUpAt < SteadyAfterRising;

    /// <summary>Nobody throws himself into a blow against somebody who rolls all the time.</summary>
    private bool ExpectsRoll => !IsInStory && _currentFoe == _players.PlayerTransform && Player is { RollsAllTheTime: true };

    private void StayOpen(float seconds) => _openUntil = Math.Max(_openUntil, Time.Now + seconds);

    private void WatchOwnBlow()
    {
        if (_isSwinging && SecondsToTouch <= 0f)
        {
            _isSwinging = false;
            if (!_hasLanded && IsOrdinary && IsInCombo && !ExpectsRoll)
            {
                _swaysAt = Time.Now + UntilSway;
                StayOpen(UntilSway);
            }
        }

        if (Time.Now >= _swaysAt)
        {
            _swaysAt = double.PositiveInfinity;
            LoseBalance(_archetype?.SwayDuration ?? 0f);
        }
    }

    private void LoseBalance(float seconds)
    {
        if (seconds <= 0f || Body.IsDown || Body.State == FighterState.Paired)
        {
            return;
        }

        StayOpen(seconds);
        if (Body.State == FighterState.Attacking)
        {
            // It was his own fault: the others needn't wait.
            InterruptAttack();
            OnAttackFinished();
        }

        Body.Stun(seconds, afterReeling: true);
    }
}
