using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Allies;

/// <content>What blows do to him. Nobody dies of them: he lies there until somebody has time for him.</content>
public sealed partial class AllyAI
{
    private const float CarefulFactor = 1.2f, RecoverySharePerSecond = 0.08f;

    /// <summary>A beaten friend gets up when the player is so near for so long, or after a rest.</summary>
    private const float HelpMetres = 1.7f, HelpSeconds = 1f, LongestRestSeconds = 2.5f, HealthShareWhenHelped = 0.5f;

    public int maxKnockdownHits = 3;

    private int _knockdownHitCount;
    private float _helped;

    /// <summary>Whether the key has been pressed for him, from however far its sign reaches.</summary>
    private bool _isCalledUp;
    private float _restedFor;
    private float _breath;

    HitReactions? IFighter.Reactions => reactions;

    float IFighter.HealthShare => 1f;

    bool IFighter.IsUntouchable => Body.State == FighterState.Rising;

    public override bool TakeDamage(HitData hit) => !SeesItInTime(hit) && Body.Take(hit);

    public override void TakeHit(HitData hit)
    {
        FlashWhite();
        if (!BreaksOut(hit.Attacker, 1f))
        {
            Body.Reel(hit);
        }
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration)
    {
        if (isKnockdownAttack && !Body.IsDown && Body.State != FighterState.Paired && CurrentHealth > 0)
        {
            _knockdownHitCount = 0;
            _audio.PlaySFXAtPosition(Voice.hurt, Transform.Position);
            Body.GetUpAfter(Body.Fall(hit), MathF.Max(0f, knockdownDuration), hit.HitDirection);
        }
    }

    public void ApplyStun(float duration) => Body.Stun(duration);

    public void ReleaseStun() => Body.EndStun();

    public override void OnCombatAction(CombatAction action)
    {
        if (action is { Type: CombatActionType.Attack, Attacker: { } attacker } && action.Target == Transform && !IsDead && !IsInCombo)
        {
            (float block, float dodge) = IsMaster
                ? (CanBlockAgain ? _bossBlockChance : 0f, _bossDodgeChance)
                : ((Difficulty?.BlockChance ?? 0.5f) * CarefulFactor, (Difficulty?.DodgeChance ?? 0.3f) * CarefulFactor);
            AnswerBlow(attacker, block, dodge);
        }
    }

    bool IFighter.Suffer(float damage)
    {
        if (Body.State == FighterState.Lying)
        {
            // Nobody is hurt on the ground; whoever was only knocked down and is kicked there gets up sooner.
            if (++_knockdownHitCount == maxKnockdownHits)
            {
                Body.GetUpAfter(0f, 0f, -Transform.Forward);
            }

            return true;
        }

        CurrentHealth = Math.Max(0, CurrentHealth - (int)damage);
        healthBar?.UpdateHealth(CurrentHealth);
        return CurrentHealth > 0;
    }

    float IFighter.Guard(HitData hit)
    {
        ShowBlocked(hit);
        return 0f;
    }

    void IFighter.Die(HitData hit)
    {
        InterruptAttack();
        GiveBackTurn();
        (_helped, _restedFor, _isCalledUp, TargetEnemy) = (0f, 0f, false, null);
        _audio.PlaySFXAtPosition(Voice.hurt, Transform.Position);
        Body.Die(hit);
    }

    private protected override void OnBodyStateChanged(FighterState before, FighterState now)
    {
        base.OnBodyStateChanged(before, now);
        _nextBlockAllowedTime = now == FighterState.Guarding ? Time.Now + _bossBlockCooldown : _nextBlockAllowedTime;
        if (now is not (FighterState.Free or FighterState.Attacking) && HasAttackToken)
        {
            GiveBackTurn();
        }
    }

    /// <summary>A beaten friend lies until the player has been beside him for a moment, or the fight is over for a while.</summary>
    private void WaitForHelp()
    {
        bool isNear = Player is { } player && Vector3.Distance(player.Position, Transform.Position) < HelpMetres && player.Object.Get<FighterBody>() is { IsFree: true };
        _helped = isNear ? _helped + Time.FrameTime : 0f;
        _restedFor = _enemies.IsFightOn ? 0f : _restedFor + Time.FrameTime;
        if (CurrentHealth > 0 || (!_isCalledUp && _helped < HelpSeconds && _restedFor < LongestRestSeconds))
        {
            return;
        }

        CurrentHealth = Math.Max(1, (int)(MaxHealth * HealthShareWhenHelped));
        healthBar?.UpdateHealth(CurrentHealth);
        Body.GetUpAfter(0f, 0f, Transform.Forward);
    }

    /// <summary>Somebody holds out a hand to him.</summary>
    internal void HelpUp() => _isCalledUp = true;

    private void CatchBreath()
    {
        _breath += Time.FrameTime * RecoverySharePerSecond * MaxHealth;
        if (_breath >= 1f && CurrentHealth < MaxHealth)
        {
            CurrentHealth = Math.Min(MaxHealth, CurrentHealth + (int)_breath);
            _breath = 0f;
        }
    }
}
