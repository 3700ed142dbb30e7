using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>Arms as wide as the street: whoever is in them when they shut is thrown or shaken.</content>
public partial class EnemyAI
{
    private const float ThrowShare = 0.5f, LyingAfterThrow = 0.1f;

    private Routine? _hold;

    private protected bool IsHolding => Body.Pair is { } pair && pair.Leader == Body;

    /// <summary>From the moment when his arms shut until both are free again.</summary>
    private protected bool HasHold => IsHolding || _hold is { IsRunning: true };

    /// <summary>What a throw does, as a share of a blow.</summary>
    private protected virtual float HoldShare => 1f;

    private protected void TakeHold(Transform? foe)
    {
        if (foe?.Object.Get<FighterBody>() is { } victim)
        {
            _hold = Run(Hold(victim));
        }
    }

    protected override void OnAttackLanded(Attack attack)
    {
        _hasLanded = true;
        if (attack.Power == HitPower.Light && Lesson == FightLesson.None)
        {
            // It is in the sand.
            FightDirty();
        }

        if (_isGrabAttack && attack == _archetype?.GrabAttack && _currentFoe != null && Maths.Level(_currentFoe.Position - Transform.Position).Length() <= _archetype.GrabRange)
        {
            TakeHold(_currentFoe);
        }
        else if (_blowsInChain < LongestChain && CanQueueComboInput())
        {
            _blowsInChain++;
            QueueNextAttack();
        }
    }

    private IEnumerator Hold(FighterBody victim)
    {
        // The blow that opened it has to be over first.
        yield return null;
        MotionClip clip = Host.Animation.ClipOf(Host.Chance.Happens(ThrowShare) ? "throw" : "grab");
        bool isThrow = clip.Name == "throw";
        var hit = new HitData
        {
            DamageAmount = FighterBody.DamageOf(CalculateBaseDamage() * HoldShare, 1f, false), Attacker = Transform, HitDirection = -Transform.Forward, Power = HitPower.Strong,
            IsUnblockable = true, OverrideHitSound = "", OverrideHitVFX = "",
        };
        IDamageable? receiver = victim.Get<IDamageable>();
        yield return PairedMove.Play(this, victim, clip, isThrow ? "fall" : "release", () =>
        {
            receiver?.TakeDamage(hit);
            _audio.PlaySFXAtPosition(isThrow ? "Drop" : "PunchStrong", victim.Transform.Position);
            if (!isThrow)
            {
                // The shove itself throws him down.
                Body.Pair?.LetGo();
                receiver?.ApplyKnockdown(hit, true, LyingAfterThrow);
            }
        });
        if (isThrow && victim.Object is { IsDestroyed: false, IsActive: true })
        {
            receiver?.ApplyKnockdown(hit, true, LyingAfterThrow);
        }
    }
}
