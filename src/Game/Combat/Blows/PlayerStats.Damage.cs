using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Blows;

public sealed partial class PlayerStats
{
    /// <summary>Whoever had at least this share of his health survives one deadly blow.</summary>
    public float MercyHealthRatio = 0.3f;

    private int _damageTakenCount;
    private bool _mercyUsed;

    /// <summary>Among friends nobody loses more than this leaves him; 0 in every other fight.</summary>
    [NotAuthored]
    public float SparedHealth { get; set; }

    HitReactions? IFighter.Reactions => Reactions;

    bool IFighter.IsUntouchable => IsDead || IsKnockedDown || _combat is { IsParryCounterAttacking: true } or { IsCinematicActive: true };

    bool IFighter.HoldsGuard => _guard is { IsGuarding: true };

    /// <summary>Whether he is striking himself.</summary>
    public bool IsStriking => _fighter.State == FighterState.Attacking;

    public bool MayBeStruck => _fighter is { IsDown: false } && (_fighter.State != FighterState.Dodging || _dodge is { IsRollingIdly: true }) && !NeedsMoment;

    /// <summary>Whose blow has hurt him last.</summary>
    [NotAuthored]
    public Transform? LastAttacker { get; private set; }

    /// <summary>Somebody has hurt him, through his guard or without it.</summary>
    public event Action<Transform>? WasHit;

    [NotAuthored]
    public double FoughtAt { get; private set; } = -999.0;

    [NotAuthored]
    public double StruckAt { get; private set; } = -999.0;

    /// <summary>When a blow has last cost him health.</summary>
    [NotAuthored]
    public double HurtAt { get; private set; } = -999.0;

    /// <summary>One of his own blows has met somebody.</summary>
    public void TellContact() => FoughtAt = StruckAt = Time.Now;

    public bool TakeDamage(HitData hit)
    {
        FoughtAt = Time.Now;
        LastAttacker = hit.Attacker ?? LastAttacker;
        if (hit.IsFair && NeedsMoment)
        {
            return false;
        }

        float before = _currentHealth;
        bool hasLanded = _fighter.Take(hit);
        HurtAt = _currentHealth < before ? Time.Now : HurtAt;
        if ((hasLanded || _currentHealth < before) && hit.Attacker != null)
        {
            WasHit?.Invoke(hit.Attacker);
        }

        return hasLanded;
    }

    void IFighter.Evade(HitData hit) => _dodge?.RegisterEvadedHit(hit.Attacker);

    bool IFighter.Parry(HitData hit) => _guard is { } guard && guard.TryParry(hit);

    float IFighter.Guard(HitData hit)
    {
        _effects.Spawn("BlockEffect", BlockPlace(hit), Maths.Look(-hit.HitDirection), _audio);
        return _guard?.OnGuardHit(hit) ?? hit.DamageAmount;
    }

    float IFighter.Resist(float damage, HitData hit) => FighterBody.AfterDefense(damage, Defense);

    bool IFighter.Suffer(float damage)
    {
        float before = _currentHealth;
        Apply(damage);
        _currentHealth = MathF.Max(_currentHealth, MathF.Min(before, SparedHealth));
        if (_currentHealth <= 0f && !TryMercySurvive(before))
        {
            _currentHealth = 0f;
        }

        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        return !IsDead;
    }

    void IFighter.Die(HitData hit) => Die(hit.HitDirection);

    /// <summary>Damage that nobody deals: hazards, poison, the edge of an area. No defence helps.</summary>
    public void TakeDamage(int rawDamage, bool ignoreInvincibility)
    {
        if (IsDead || (!ignoreInvincibility && _dodge is { IsInvincible: true }))
        {
            return;
        }

        if (!((IFighter)this).Suffer(rawDamage))
        {
            Die(Vector3.Zero);
        }
    }

    /// <summary>Knocks him out, however strong he is and whatever else would save him.</summary>
    public void Defeat()
    {
        if (!IsDead)
        {
            _currentHealth = 0f;
            OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
            Die(Vector3.Zero);
        }
    }

    private Vector3 BlockPlace(in HitData hit) =>
        hit.HitPoint != default ? hit.HitPoint : Transform.Position + Vector3.UnitY * 1.2f + Maths.Normalize(Maths.Level(hit.HitDirection)) * 0.35f;

    private void Apply(float damage)
    {
        _damageTakenCount++;
        _currentHealth -= _switches.IsHealthUnlimited ? 0f : damage;
    }

    private bool TryMercySurvive(float healthBefore)
    {
        if (_mercyUsed || MercyHealthRatio <= 0f || healthBefore < MaxHealth * MercyHealthRatio)
        {
            return false;
        }

        _mercyUsed = true;
        _currentHealth = 1f;
        return true;
    }
}
