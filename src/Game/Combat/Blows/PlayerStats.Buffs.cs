/*
 * Runs what items do to the player: healing, experience and timed boosts to his stats, speed or
 * experience gain. ApplyBuff splits on the duration; a timed effect gets an ActiveBuff entry in
 * _activeBuffs and a routine, TimedBuff or HealOverTime, which finds its entry again by id and
 * removes it through Forget. Boosts go through AddBuff as signed amounts, so the same call that
 * gives one takes it back. After the list gains or loses an entry, RefreshAura must run so that
 * the visible aura matches it.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;

namespace Corvane.Game.Combat.Blows;

public sealed partial class PlayerStats
{
    /// <summary>What he gets back in a fight is shown from this share of his health on, over his head.</summary>
    private const float SeenGain = 0.04f, OverHead = 1.95f, GainSize = 0.7f;

    private static readonly Color s_gain = new(0.45f, 0.95f, 0.45f, 1f);

    /// <summary>
    /// In order of application, since ApplyBuff appends; SelectBuffAura relies on that to find the
    /// newest.
    /// </summary>
    private readonly List<ActiveBuff> _activeBuffs = [];
    /// <summary>
    /// In percent, summed over the running buffs; GainXp reads it, and 0 means no bonus.
    /// </summary>
    private float _expBuffMultiplier;
    /// <summary>
    /// In percent as well; SpeedMultiplier turns it into a factor.
    /// </summary>
    private float _speedBuff;
    private int _nextBuffId;
    /// <summary>
    /// Name of the aura now running, or null; RefreshAura compares against it so that an unchanged
    /// aura isn't started again.
    /// </summary>
    private string? _activeAura;

    public IReadOnlyList<ActiveBuff> ActiveBuffs => _activeBuffs;

    public static bool IsHealEffect(ItemEffectType type) => type is ItemEffectType.HEAL or ItemEffectType.HEAL_PERCENT;

    public static string? AuraEffectName(ItemEffectType type) => type switch
    {
        ItemEffectType.HEAL or ItemEffectType.HEAL_PERCENT => "BuffAuraHeal",
        ItemEffectType.STRENGTH_BUFF => "BuffAuraStrength",
        ItemEffectType.DEFENSE_BUFF => "BuffAuraDefense",
        ItemEffectType.SPEED_BUFF => "BuffAuraSpeed",
        ItemEffectType.CRITICAL_BUFF => "BuffAuraCritical",
        ItemEffectType.EXP_BUFF => "BuffAuraExp",
        ItemEffectType.CHARM_BUFF => "BuffAuraCharm",
        ItemEffectType.VITALITY_BUFF => "BuffAuraVitality",
        _ => null,
    };

    /// <summary>The newest buff shows.</summary>
    public static string? SelectBuffAura(IReadOnlyList<ActiveBuff> buffs)
    {
        // Goes from the back because new entries are appended. A buff that is only prolonged keeps
        // its place, so its aura doesn't come forward again.
        for (int i = buffs.Count - 1; i >= 0; i--)
        {
            if (AuraEffectName(buffs[i].Type) is { } name)
            {
                return name;
            }
        }

        return null;
    }

    /// <summary>
    /// A percentage counts against MaxHealth at the time of the call: 25 with a MaxHealth of 200
    /// gives 50, while a plain HEAL of 25 stays 25.
    /// </summary>
    public float ResolveHealAmount(ItemEffectType type, float value) => type == ItemEffectType.HEAL_PERCENT ? MaxHealth * value / 100f : value;

    /// <param name="duration">In seconds; at 0 it works at once, below 0 for as long as the item is worn.</param>
    public void ApplyBuff(ItemEffectType type, float value, float duration, Asset? source)
    {
        if (type == ItemEffectType.NONE)
        {
            return;
        }

        if (duration < 0f)
        {
            // Writes to _bonuses, the part GetPermanentStat counts, and not to _buffs. Types
            // without a stat, such as speed or healing, change nothing here.
            if (StatOf(type) is { } worn and not StatType.Charm and not StatType.Vitality)
            {
                _bonuses[(int)worn] += value;
                Debug($"Permanent Buff Applied: {type} ({value})");
            }

            return;
        }

        // At once only healing and experience have an effect; other types fall through without
        // one.
        if (duration == 0f)
        {
            if (IsHealEffect(type))
            {
                Heal(ResolveHealAmount(type, value), true);
            }
            else if (type == ItemEffectType.EXP_BUFF)
            {
                GainXp(value);
            }

            return;
        }

        // Merges only with an entry of the same type and the same source. Healing and effects
        // without a source get an entry and a routine of their own each time, so they add up.
        if (source != null && !IsHealEffect(type) && _activeBuffs.FindIndex(buff => buff.Type == type && buff.Source == source) is >= 0 and var same)
        {
            // More of the same lasts longer, and does no more.
            _activeBuffs[same] = _activeBuffs[same] with { EndTime = Time.Now + duration };
            return;
        }

        // The entry has to be in the list before TimedBuff looks up its EndTime; without it the
        // lookup yields a default entry whose EndTime is 0, and the buff would end after its first
        // wait.
        int id = _nextBuffId++;
        _activeBuffs.Add(new ActiveBuff(id, type, source, duration, Time.Now + duration));
        RefreshAura();
        Run(IsHealEffect(type) ? HealOverTime(type, value, duration, id) : TimedBuff(type, value, duration, id));
    }

    /// <summary>What a worn thing gives; a negative value takes it back. It counts only while the body lives: it is neither saved nor part of the spent points.</summary>
    public void Wear(ItemEffectType type, float value) => AddBuff(type, value);

    public void Heal(float healAmount, bool spawnVfx)
    {
        // Only what fits below MaxHealth counts: 90 of 100 healed by 30 gains 10, and the number
        // shown is 10 as well.
        float gained = MathF.Min(_currentHealth + healAmount, MaxHealth) - _currentHealth;
        _currentHealth += gained;
        // With a MaxHealth of 200 a gain below 8 shows no number, which keeps small regeneration
        // ticks from filling the picture.
        if (_fights.IsCombatModeEnabled && gained >= MaxHealth * SeenGain)
        {
            // In the middle of a fight nobody looks at his bar.
            _feel.ShowText(string.Create(CultureInfo.InvariantCulture, $"+{gained:0}"), Transform.Position + Vector3.UnitY * OverHead, s_gain, GainSize);
        }

        // The one survived deadly blow is given back only at full health; a partial heal leaves it
        // used.
        _mercyUsed &= _currentHealth < MaxHealth;
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        if (spawnVfx)
        {
            _effects.Spawn("HealConsume", Transform.Position + Vector3.UnitY, Quaternion.Identity, _audio);
        }
    }

    /// <summary>He has slept, or eaten with others.</summary>
    [Callable]
    public void Recover() => Heal(MaxHealth, false);

    /// <summary>
    /// Health grows by as much as the maximum does: at 50 of 100, a maximum raised to 120 gives 70
    /// of 120. MaxHealth is computed from _buffs, so it has to be read before the change.
    /// </summary>
    public void ApplyVitalityBuff(float points)
    {
        float before = MaxHealth;
        _buffs[(int)StatType.Vitality] += points;
        Heal(MaxHealth - before, false);
    }

    /// <summary>
    /// Takes only what no longer fits: 70 of 120 becomes 70 of 100, but 115 of 120 becomes 100 of
    /// 100.
    /// </summary>
    public void RemoveVitalityBuff(float points)
    {
        _buffs[(int)StatType.Vitality] -= points;
        _currentHealth = MathF.Min(_currentHealth, MaxHealth);
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
    }

    /// <summary>
    /// Null means that no stat stands behind the type; speed and experience have fields of their
    /// own. Critical goes to Dexterity, from which CriticalChance is computed.
    /// </summary>
    private static StatType? StatOf(ItemEffectType type) => type switch
    {
        ItemEffectType.STRENGTH_BUFF => StatType.Strength,
        ItemEffectType.DEFENSE_BUFF => StatType.Defense,
        ItemEffectType.CRITICAL_BUFF => StatType.Dexterity,
        ItemEffectType.CHARM_BUFF => StatType.Charm,
        ItemEffectType.VITALITY_BUFF => StatType.Vitality,
        _ => null,
    };

    /// <summary>
    /// Adds a signed amount, so calling it with value and later with -value cancels out. Vitality
    /// is split by sign because current health must follow the maximum differently on the way up
    /// and down.
    /// </summary>
    private void AddBuff(ItemEffectType type, float value)
    {
        switch (type)
        {
            case ItemEffectType.EXP_BUFF:
                _expBuffMultiplier += value;
                break;
            case ItemEffectType.SPEED_BUFF:
                _speedBuff += value;
                break;
            case ItemEffectType.VITALITY_BUFF when value >= 0f:
                ApplyVitalityBuff(value);
                break;
            case ItemEffectType.VITALITY_BUFF:
                RemoveVitalityBuff(-value);
                break;
            default:
                if (StatOf(type) is { } stat)
                {
                    _buffs[(int)stat] += value;
                }

                break;
        }
    }

    private IEnumerator TimedBuff(ItemEffectType type, float value, float duration, int id)
    {
        AddBuff(type, value);
        // Looks at EndTime again after each wait, since ApplyBuff may have moved it. A buff of 10
        // seconds begun at 100 and renewed at 106 ends at 116: at 110 the loop finds 6 seconds
        // left and waits once more.
        for (double left = duration; left > 0.0; left = _activeBuffs.Find(buff => buff.Id == id).EndTime - Time.Now)
        {
            yield return Wait.Seconds((float)left);
        }

        Forget(id);
        AddBuff(type, -value);
        Debug($"Buff Expired: {type}");
    }

    /// <summary>Any damage ends it; what was healed stays.</summary>
    private IEnumerator HealOverTime(ItemEffectType type, float value, float duration, int id)
    {
        // About one tick a second and at least one: 30 health over 2.6 seconds makes 3 ticks of
        // 10, some 0.87 seconds apart. A percentage is resolved once here, so a later change of
        // MaxHealth doesn't alter the ticks.
        int ticks = Math.Max(1, Maths.Round(duration));
        float perTick = ResolveHealAmount(type, value) / ticks;
        int damageBefore = _damageTakenCount;
        Wait interval = Wait.Seconds(duration / ticks);
        for (int done = 0; done < ticks; done++)
        {
            yield return interval;
            // Checked after the wait and before the heal, so the tick during which damage came is
            // lost too. The counter rises in Apply even when unlimited health keeps the damage
            // from costing anything.
            if (_damageTakenCount != damageBefore)
            {
                Debug($"Regen interrupted by damage after {done}/{ticks} ticks");
                break;
            }

            if (IsDead)
            {
                break;
            }

            Heal(perTick, false);
        }

        Forget(id);
    }

    /// <summary>
    /// Goes by id and not by index, because other entries may have been removed in the meantime and
    /// moved this one.
    /// </summary>
    private void Forget(int id)
    {
        _activeBuffs.RemoveAll(buff => buff.Id == id);
        RefreshAura();
    }

    private void RefreshAura()
    {
        string? name = SelectBuffAura(_activeBuffs);
        if (name == _activeAura)
        {
            return;
        }

        // The old aura is stopped by its stored name, so this has to come before _activeAura is
        // overwritten.
        if (_activeAura != null)
        {
            _effects.StopPersistent(_activeAura, true, 1f);
        }

        _activeAura = name;
        if (name != null)
        {
            _effects.Spawn(name, Transform.Position, Quaternion.Identity, _audio);
        }
    }
}

/// <summary>An item's effect that runs for a while.</summary>
public readonly record struct ActiveBuff(int Id, ItemEffectType Type, Asset? Source, float Duration, double EndTime)
{
    /// <summary>The share of it that is left.</summary>
    public float Remaining01(double now) => Duration <= 0f ? 0f : Engine.Maths.Clamp01((float)(EndTime - now) / Duration);
}
