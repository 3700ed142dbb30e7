using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Blows;

public sealed partial class PlayerStats
{
    /// <summary>Whoever had at least this share of his health survives one deadly blow.</summary>
    public float MercyHealthRatio = 0.3f;

    private int _damageTakenCount;
    private bool _mercyUsed;

    /// <summary>A blow goes by the guard, then by the defence.</summary>
    public static float AfterDefense(float damage, float defense) => damage * 100f / MathF.Max(1f, defense + 100f);

    public bool TakeDamage(HitData hit)
    {
        if (IsDead || IsKnockedDown || _combat is { IsParryCounterAttacking: true })
        {
            return false;
        }

        if (_dodge is { IsInvincible: true })
        {
            _dodge.RegisterEvadedHit(hit.Attacker);
            return false;
        }

        float before = _currentHealth;
        if (!hit.IsUnblockable && _guard is { IsGuarding: true })
        {
            if (_guard.TryParry(hit))
            {
                return false;
            }

            Apply(AfterDefense(_guard.OnGuardHit(hit), Defense));
            _vfxEffectRegistry.Spawn("BlockEffect", BlockPlace(hit), Maths.Look(-hit.HitDirection), _audioRegistry);
            if (_currentHealth <= 0f && !TryMercySurvive(before))
            {
                _currentHealth = 0f;
                _guard.ForceExitGuard();
                Die(hit.HitDirection);
            }

            OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
            return false;
        }

        Apply(AfterDefense(hit.DamageAmount, Defense));
        if (_currentHealth <= 0f && !TryMercySurvive(before))
        {
            _currentHealth = 0f;
            Die(hit.HitDirection);
        }
        else
        {
            TakeHit(hit);
        }

        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        return true;
    }

    /// <summary>Damage that nobody deals: hazards, poison, the edge of an area. No defence helps.</summary>
    public void TakeDamage(int rawDamage, bool ignoreInvincibility)
    {
        if (IsDead || (!ignoreInvincibility && _dodge is { IsInvincible: true }))
        {
            return;
        }

        float before = _currentHealth;
        Apply(rawDamage);
        if (_currentHealth <= 0f && !TryMercySurvive(before))
        {
            _currentHealth = 0f;
            OnHealthChanged?.Invoke(0f, MaxHealth);
            Die(Vector3.Zero);
            return;
        }

        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
    }

    private Vector3 BlockPlace(in HitData hit) =>
        hit.HitPoint != default ? hit.HitPoint : Transform.Position + Vector3.UnitY * 1.2f + Maths.Normalize(Maths.Level(hit.HitDirection)) * 0.35f;

    private void Apply(float damage)
    {
        _damageTakenCount++;
        _currentHealth -= GameDebugConfig.UnlimitedHealth ? 0f : damage;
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
