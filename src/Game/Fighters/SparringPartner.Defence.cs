using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters;

/// <content>What he does against somebody who only hammers on him.</content>
public sealed partial class SparringPartner
{
    private const float ReactionSeconds = 0.12f, GuardSeconds = 0.9f, StaggerSeconds = 0.8f;
    private const float GuardChance = 0.4f;
    private const float RollMetres = 2.1f;

    /// <summary>So many blows he only blocks. The next one he turns back.</summary>
    private const int PatientBlocks = 2;

    private const int LongestChain = 4;

    /// <summary>Whoever has hammered on him once meets a guard for so long.</summary>
    private const double AlertSeconds = 6.0;

    private double _guardsUntil = -1.0;
    private double _alertUntil = -1.0;
    private int _blocked;
    private int _chain;
    private bool _hasLanded;

    /// <summary>He strikes back, and nothing stops that.</summary>
    private bool _isResolved;

    private bool WantsGuard => role == SparringRole.Guard || Time.Now < _guardsUntil || (Time.Now < _alertUntil && role == SparringRole.FightBack);

    /// <summary>Sees a blow of the player begin, and may have his hands up in time.</summary>
    public void OnCombatAction(CombatAction action)
    {
        if (action is { Type: CombatActionType.Attack } && action.Target == Transform && role == SparringRole.FightBack && _isProvoked && Host.Chance.Happens(GuardChance))
        {
            Host.Routines.After(this, ReactionSeconds, RaiseGuard);
        }
    }

    bool IFighter.Parry(HitData hit)
    {
        if (role != SparringRole.FightBack || _blocked < PatientBlocks || hit.Attacker == null)
        {
            return false;
        }

        _guardsUntil = -1.0;
        _blocked = 0;
        _effects.Spawn("ParryEffect", (Transform.Position + hit.Attacker.Position) * 0.5f + Vector3.UnitY * 1.25f, Quaternion.Identity, _audio);
        hit.Attacker.Object.GetAbove<IDamageable>()?.ApplyStun(StaggerSeconds);
        StrikeBack(CurrentStance?.ParryAttack);
        return true;
    }

    /// <summary>A blow that doesn't stop him: one too many, or one while he strikes back after that.</summary>
    private bool Shrugs(HitData hit)
    {
        if (_isResolved && Body.State == FighterState.Attacking)
        {
            return true;
        }

        if (role != SparringRole.FightBack || !Body.IsHammered || hit.Attacker == null)
        {
            return false;
        }

        _alertUntil = Time.Now + AlertSeconds;
        Body.ForgetBlows();
        Body.Recover();
        switch (Host.Chance.WholeThrough(0, 2))
        {
            case 0:
                RaiseGuard();
                break;
            case 1 when Body.Begin(FighterState.Dodging):
                FaceTarget(hit.Attacker);
                Run(RollBack());
                break;
            default:
                StrikeBack(Host.Assets.Get<Attack>("street/push"));
                break;
        }

        return true;
    }

    /// <summary>One blow leads to the next, like the player's.</summary>
    private void GoOn()
    {
        if (!IsInCombo)
        {
            _chain = 0;
            _isResolved = false;
        }
        else if (role == SparringRole.FightBack && _chain < LongestChain && CanQueueComboInput() && _hasLanded)
        {
            _hasLanded = false;
            _chain++;
            QueueNextAttack();
        }
    }

    protected override void OnAttackLanded(Attack attack) => _hasLanded = true;

    private void RaiseGuard()
    {
        if (Body.Begin(FighterState.Guarding))
        {
            _guardsUntil = Time.Now + GuardSeconds;
            _blocked = 0;
            if (guardIdle?.Motion is { } guard)
            {
                _animationPlayer?.Play(guard, 0.06f);
            }
        }
    }

    private void StrikeBack(Attack? attack)
    {
        _beatTimer = 0f;
        StartSpecificAttack(attack ?? CurrentStance?.GetRandomEnemyAttack(Host.Chance), _players.PlayerTransform, null);
        _isResolved = IsInCombo;
    }

    private IEnumerator RollBack()
    {
        MotionClip roll = Host.Animation.ClipOf("roll_back");
        _animationPlayer?.Play(roll, 0.05f, fromStart: true);
        Vector3 way = -Transform.Forward * RollMetres;
        for (float elapsed = 0f; elapsed < roll.Length; elapsed += Time.FrameTime)
        {
            ApplyMovement(way * (Time.FrameTime / roll.Length));
            yield return null;
        }

        Body.End(FighterState.Dodging);
        StrikeBack(CurrentStance?.GapCloserAttack);
    }
}
