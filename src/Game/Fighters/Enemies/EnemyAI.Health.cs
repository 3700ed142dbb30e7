using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Director;

namespace Corvane.Game.Fighters.Enemies;

/// <content>How much he can take, and what the difficulty makes of him.</content>
public partial class EnemyAI
{
    private float _baseMaxHealth;
    private float _baseAttackRange;
    private float _baseCirclingDistance;
    private float _baseAttackStopDistance;
    private int _explicitHpOverride;
    private float _damageMultiplier = 1f, _shareAtFirst = 1f;

    /// <summary>His health when nobody has hurt him.</summary>
    [Engine.Content.NotAuthored]
    public int MaxEffectiveHealth { get; private set; }

    /// <summary>Against his health before any difficulty, so it can be more than 1.</summary>
    public float HealthPercent => _baseMaxHealth > 0f ? CurrentHealth / _baseMaxHealth : 0f;

    /// <summary>How fast he goes when he is in no hurry.</summary>
    public virtual float MoveSpeed => (_archetype?.MoveSpeed ?? Difficulty?.moveSpeed ?? 3.5f) * _berserkerSpeed;

    private protected float HealthShare => MaxEffectiveHealth > 0 ? Maths.Clamp01((float)CurrentHealth / MaxEffectiveHealth) : 1f;

    /// <summary>Gives him a fixed health, whatever rank and difficulty say.</summary>
    public void SetExplicitHpOverride(int absoluteHP)
    {
        _explicitHpOverride = absoluteHP;
        if (absoluteHP > 0 && _baseMaxHealth > 0f)
        {
            _baseMaxHealth = absoluteHP;
            Fill(absoluteHP);
        }
    }

    /// <summary>The share of his health with which he has begun.</summary>
    protected float BeganWith => _shareAtFirst;

    /// <summary>Somebody has fought him before, and it shows.</summary>
    public void BeginWith(float share)
    {
        _shareAtFirst = share;
        if (_baseMaxHealth > 0f)
        {
            Fill(MaxEffectiveHealth);
        }
    }

    public void SetDamageMultiplier(float multiplier) => _damageMultiplier = multiplier > 0f ? multiplier : 1f;

    /// <summary>Takes up a difficulty, with full health.</summary>
    public virtual void ApplyDifficultySettings(DifficultySettings? settings)
    {
        if (CurrentState == State.Dead)
        {
            return;
        }

        float reach = settings?.aggroRangeMultiplier ?? 1f;
        circlingDistance = (_archetype?.CirclingDistance ?? _baseCirclingDistance) * reach;
        attackRange = _baseAttackRange * reach;
        attackStopDistance = _baseAttackStopDistance * reach;
        Fill(_explicitHpOverride > 0 ? _explicitHpOverride : (int)(_baseMaxHealth * (settings?.healthMultiplier ?? 1f)));
    }

    private void InitializeEnemyHealth()
    {
        float health = characterData?.HealthAt(characterData.initialVitality) ?? maxHealth;
        _baseMaxHealth = _explicitHpOverride > 0 ? _explicitHpOverride : health * RankFactors.Health(rank) * (_archetype?.HPModifier ?? 1f);
        (_baseAttackRange, _baseCirclingDistance, _baseAttackStopDistance) = (attackRange, circlingDistance, attackStopDistance);
        ApplyDifficultySettings(Difficulty);
        if (_archetype is { ArmorEnabled: true })
        {
            ShowArmor(true);
        }
    }

    private void Fill(int health)
    {
        MaxEffectiveHealth = Math.Max(1, health);
        CurrentHealth = Math.Max(1, (int)(MaxEffectiveHealth * _shareAtFirst));
        healthBar?.SetMaxHealth(MaxEffectiveHealth);
        if (_shareAtFirst < 1f)
        {
            healthBar?.UpdateHealth(CurrentHealth);
        }
    }
}
