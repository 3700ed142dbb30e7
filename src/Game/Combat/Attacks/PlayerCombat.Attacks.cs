using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Attacks;

public sealed partial class PlayerCombat
{
    private const float FinisherReach = 2.5f, FarthestComing = 4f;

    /// <summary>He runs after whoever was thrown so far, at this pace, if there is time for a blow before he gets up.</summary>
    private const float FarthestFallen = 4.5f, NearFallen = 1.2f, RunningPace = 5f;
    private const float BroadcastCooldown = 0.2f;

    /// <summary>How far an opener is helped along, in metres. Farther off the gap closer opens.</summary>
    public float MaxApproachStepDistance = 1f;

    private double _lastBroadcast = -1.0;

    private protected override float Warning => 0f;

    private protected override float LongestStretch =>
        _currentAttack is { IsLungeAttack: true } ? TargetingRadius : _currentAttack is { NoApproachStep: true } ? 0.4f : MaxApproachStepDistance;

    /// <summary>Tells the fighters around what the player does.</summary>
    public void BroadcastCombatAction(CombatActionType type, Transform? target, bool isSpecial = false)
    {
        if (Time.Now - _lastBroadcast < BroadcastCooldown)
        {
            return;
        }

        _lastBroadcast = Time.Now;
        var action = new CombatAction { Type = type, Attacker = Transform, Target = target, Position = Transform.Position, Direction = Transform.Forward, Strength = 1f, IsSpecial = isSpecial };
        int count = Host.Physics.OverlapSphere(Transform.Position, 1.5f * TargetingRadius, Layers.Fighters, _found);
        for (int i = 0; i < count; i++)
        {
            if (_found[i].Transform != Transform)
            {
                _found[i].GetAbove<ICombatEventListener>()?.OnCombatAction(action);
            }
        }
    }

    private void PrepareAndExecuteAttack(ComboTiming timing, Transform? target)
    {
        CombatStance? stance = CurrentStance;
        Attack? attack = stance?.GetStartingAttack(timing);
        if (target != null && stance != null)
        {
            float distance = Maths.Level(GetTargetPosition(target) - Transform.Position).Length();
            bool lies = Lies(target);
            bool isGrounded = _player?.Grounded ?? true;
            if (stance.GapCloserAttack != null && !lies && !(stance.ThrowsAttackers && isGrounded && IsComing(target, distance)) && (distance > stance.MinDistanceForGapCloser || !isGrounded) && HasLineOfSight(Transform.Position, GetTargetPosition(target)))
            {
                attack = stance.GapCloserAttack;
            }
            else if (FinisherFor(target, distance) is { } finisher)
            {
                attack = finisher;
            }
            else if (lies && timing == ComboTiming.Delayed && distance <= FarthestFallen)
            {
                if (stance.KnockDownAttack == null)
                {
                    Log.Warning($"[PlayerCombat] Target is knocked down, but '{stance.Key}' has no KnockDownAttack.");
                }

                attack = stance.KnockDownAttack ?? attack;
            }
        }

        if (attack == null)
        {
            BecomeIdle();
            return;
        }

        BeginChain();
        CountOpening(timing);
        TryAttack(attack, target, BecomeIdle);
        if (target != null)
        {
            BroadcastCombatAction(CombatActionType.Attack, target, timing == ComboTiming.Delayed);
        }
    }

    /// <summary>Whoever waits for a blow lets the other one come.</summary>
    private static bool IsComing(Transform target, float distance) => distance < FarthestComing && target.Object.GetAbove<EnemyAI>() is { SecondsToContact: > 0f };

    /// <summary>The end of a fight, for somebody near who has hardly any health left, or whose posture is broken.</summary>
    private Attack? FinisherFor(Transform target, float distance)
    {
        if (CurrentStance is not { FinisherAttack: { } finisher } stance || distance > FinisherReach || Lies(target)
            || MathF.Abs(target.Position.Y - Transform.Position.Y) > MaxFinisherYDelta || target.Object.GetAbove<IFighter>() is not { HealthShare: > 0f } other)
        {
            return null;
        }

        bool isWeak = other.HealthShare <= stance.FinisherHPThreshold;
        PendingFinisherNonLethal = !isWeak && other.IsPostureBroken;
        return isWeak || other.IsPostureBroken ? finisher : null;
    }

    /// <summary>Whether somebody on the ground gets up before a blow could reach him there.</summary>
    private bool StandsBeforeBlow(Transform? target)
    {
        if (target?.Object.GetAbove<FighterBody>() is not { State: FighterState.Lying or FighterState.Rising } body)
        {
            return false;
        }

        float way = MathF.Max(0f, Maths.Level(GetTargetPosition(target) - Transform.Position).Length() - NearFallen);
        return body.IsAboutToStandWithin(way / RunningPace);
    }

    /// <summary>The nearest who is on his feet, for a press while the one who was meant lies there.</summary>
    private Transform? NextStanding()
    {
        Transform? next = null;
        float least = TargetingRadius;
        int count = Host.Physics.OverlapSphere(Transform.Position, TargetingRadius, HittableLayers, _found);
        for (int i = 0; i < count; i++)
        {
            Transform other = _found[i].Transform;
            float distance = Maths.Level(other.Position - Transform.Position).Length();
            if (other.Object.Tag == "Enemy" && distance < least && GetCachedCombatState(other) is { IsDead: false, IsKnockedDown: false } && IsTargetReachable(other))
            {
                (next, least) = (other, distance);
            }
        }

        return next;
    }

    /// <summary>Quick blows are for those who stand: whoever lies there is only struck by somebody who means it.</summary>
    private bool LetsHimStand(Transform? target, ComboTiming timing) => StandsBeforeBlow(target) || (timing == ComboTiming.Quick && target != null && Lies(target));

    /// <summary>Somebody who is getting up is met by an ordinary blow when he stands.</summary>
    private static bool Lies(Transform target) =>
        GetCachedCombatState(target) is { IsKnockedDown: true } && target.Object.GetAbove<FighterBody>() is not { State: FighterState.Rising };

    /// <returns>Whether the press has become the next move; it has to come neither too early nor too late.</returns>
    private bool QueueNextAttack(ComboTiming timing)
    {
        if (_currentAttack == null || _trackedAttack != _currentAttack)
        {
            return false;
        }

        float elapsed = (float)(Time.Now - _trackedStart);
        if (elapsed < _currentAttack.InputWindow.X || elapsed > _currentAttack.InputWindow.Y + StepInTime)
        {
            return false;
        }

        bool lies = _currentTarget.IsHere() && Lies(_currentTarget) && !IsTargetDeadOrKnockedDown(_currentTarget);
        if (lies && timing == ComboTiming.Quick)
        {
            // He lets him get up.
            return false;
        }

        if (lies && CurrentStance?.KnockDownAttack is { } onLying && Maths.Level(GetTargetPosition(_currentTarget) - Transform.Position).Length() <= FarthestFallen && !StandsBeforeBlow(_currentTarget))
        {
            _nextAttack = onLying;
            return true;
        }

        _nextAttack = (_currentTarget.IsHere() ? FinisherFor(_currentTarget, Maths.Level(GetTargetPosition(_currentTarget) - Transform.Position).Length()) : null)
            ?? FollowUp(_currentAttack, timing);
        if (_nextAttack == null)
        {
            return false;
        }

        GoOn();
        return true;
    }
}
