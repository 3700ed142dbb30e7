/*
 * Adds the habits that an enemy's archetype switches on: rage that grows as health falls, armour
 * that breaks and mends, a commander's aura, a medic's rounds and dirty tricks. StartTypeHabits
 * starts the aura and the healing routine, and EndAura ends both. Blows change the state kept
 * here, while gestures are only noted in _owesRoar and _owesLook for ShowWhatIsDue to play later.
 * A medic and his patient are tied by _patient and _helper, which KeepPlace and WantsToAttack read
 * to bring them together and hold the patient still.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Hazards;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What only some types do: grow wild, wear armour, lead, heal, and fight dirty.</content>
public partial class EnemyAI
{
    /// <summary>
    /// Seconds for which an answer from the list of enemies is kept before it is searched again.
    /// </summary>
    private const double CommanderInterval = 0.5, FriendsInterval = 1.0;

    /// <summary>A medic's seconds between two tries, after one that failed and for the way, and how near he has to be.</summary>
    private const float BetweenTries = 1f, AfterFailure = 6f, LongestWay = 5f, NextTo = 1.4f;

    /// <summary>How long somebody sways whose commander has fallen.</summary>
    private const float Leaderless = 2f;

    /// <summary>
    /// The first two are limits for one roll, not separate chances: below 0.5 blinds, from there to
    /// 0.8 poisons, which is a share of 0.3, and the rest leaves traps.
    /// </summary>
    private const float BlindShare = 0.5f, PoisonShare = 0.8f, AboveVictim = 1.5f;

    /// <summary>The colour of what goes on hurting after a dirty trick.</summary>
    private static readonly Color s_sick = new(0.62f, 0.85f, 0.25f, 1f);

    private static readonly Wait s_untilTrick = Wait.Seconds(0.5f), s_second = Wait.Seconds(1f);

    private float _berserkerSpeed = 1f;
    private BerserkerStage _berserkerStage;
    private float _debuffCooldownTimer;
    private int _armorHitCount;
    /// <summary>
    /// Above zero the armour is broken, and this is how many seconds are left until it is whole
    /// again.
    /// </summary>
    private float _armorBreakTimer;
    private EnemyAI? _commander;
    private double _commanderKnownUntil;
    private bool _hasFriends;
    private double _friendsKnownUntil;
    private Routine? _healing;

    /// <summary>Who is on his way to patch him up, or at it.</summary>
    private EnemyAI? _helper;
    private SceneObject? _aura;
    private EnemyArchetype? _dirtyType;
    private PlayerStats? _dirtyVictim;
    private RepeatedRoutine? _dirtyTrick;
    private Remains? _traps;

    public event Action<BerserkerStage>? OnBerserkerStageChanged;

    public BerserkerStage CurrentBerserkerStage => _berserkerStage;

    public bool IsArmorBroken => _armorBreakTimer > 0f;

    /// <summary>
    /// Both conditions count: a field commander whose archetype isn't marked as support leads
    /// nobody.
    /// </summary>
    internal bool IsCommander => _archetype is { IsSupport: true, Type: ArchetypeType.FieldCommander };

    /// <summary>Whether somebody else is left to do the fighting.</summary>
    public bool HasAliveNonSupportAllies()
    {
        // The answer may be up to a second old, so a support type can hold back a little longer
        // after his last fighter has fallen. WantsToAttack asks this for support types.
        if (Time.Now < _friendsKnownUntil)
        {
            return _hasFriends;
        }

        _friendsKnownUntil = Time.Now + FriendsInterval;
        _hasFriends = false;
        IReadOnlyList<EnemyAI> others = _enemies.GetActiveEnemies();
        for (int i = 0; i < others.Count && !_hasFriends; i++)
        {
            _hasFriends = others[i] != this && others[i].CurrentHealth > 0 && others[i].CanPerformCombatActions() && others[i]._archetype is not { IsSupport: true };
        }

        return _hasFriends;
    }

    /// <summary>Their leader is down: nobody knows whose turn it is.</summary>
    public void ApplyPanic(float duration)
    {
        if (CurrentState == State.Dead || !IsInCombat)
        {
            return;
        }

        // Whoever is in another body state, such as lying down, isn't torn out of it; he only gets
        // the longer wait below.
        if (Body.IsFree || Body.State == FighterState.Attacking)
        {
            InterruptAttack();
            TransitionToEnemyState(State.Circling);
            if (IsOrdinary)
            {
                LoseBalance(Leaderless);
            }
            else
            {
                Gesture(Host.Animation.ClipOf("fear_comes"));
            }
        }

        // Both timers are set because WantsToAttack needs both run down. The duration is for this
        // wait alone; the swaying has its own length, Leaderless.
        _attackRequestTimer = _attackCooldownTimer = duration;
    }

    private EnemyArchetype? CommanderNear()
    {
        if (Time.Now >= _commanderKnownUntil)
        {
            _commanderKnownUntil = Time.Now + CommanderInterval;
            _commander = null;
            IReadOnlyList<EnemyAI> others = _enemies.GetActiveEnemies();
            for (int i = 0; i < others.Count && _commander == null; i++)
            {
                EnemyAI other = others[i];
                bool leads = other != this && other.IsCommander && other.CurrentHealth > 0;
                // The first living commander in the list whose own radius covers him is taken, not
                // the nearest.
                _commander = leads && Vector3.Distance(other.Transform.Position, Transform.Position) <= other._archetype!.CommandRadius ? other : null;
            }
        }

        // Health is looked at on each call, so a fallen commander stops counting at once, even
        // before the next search.
        return _commander is { CurrentHealth: > 0 } ? _commander._archetype : null;
    }

    private void StartTypeHabits()
    {
        // The check for an aura keeps a second call from taking another out of the pool while he
        // still has one.
        if (IsCommander && _aura == null && _archetype!.CommandAuraVFX.Length > 0)
        {
            _aura = _effects.GetInactive(_archetype.CommandAuraVFX);
            _aura?.Transform.SetParent(Transform, false);
            _aura?.SetActive(true);
        }

        if (_archetype is { IsSupport: true, Type: ArchetypeType.Medic })
        {
            // An older round is stopped first, or two loops would heal side by side.
            _healing?.Stop();
            _healing = Run(MedicHealLoop(_archetype));
        }
    }

    private void EndAura()
    {
        if (_aura.IsAlive())
        {
            _effects.ReturnToPool(_aura);
        }

        // Forgotten here so that StartTypeHabits can take a new one.
        _aura = null;
        _healing?.Stop();
    }

    private void GrowWilder()
    {
        if (_archetype is not { HPScalingEnabled: true } type || CurrentHealth <= 0)
        {
            return;
        }

        float share = HealthShare;
        // Linear, with a factor of 1 and a cap of 1.5: at 0.4 of his health 1.6 is cut to 1.5.
        // Otherwise the speed slides from 1 at full health to HPScalingSpeedMax at none. Healing
        // lowers it again, unlike the stage.
        _berserkerSpeed = type.UseLinearHPScaling
            ? MathF.Min((1f - share) * type.HPScalingFactor + 1f, type.HPScalingCap)
            : Maths.Lerp(type.HPScalingSpeedMax, 1f, share);
        BerserkerStage stage = share >= type.BerserkerStageThreshold50 ? BerserkerStage.Normal
            : share >= type.BerserkerStageThreshold25 ? BerserkerStage.Escalated : BerserkerStage.Berserk;
        // Stages only rise. One heavy blow can skip Escalated, and then there is a single event
        // and a single roar.
        if (stage > _berserkerStage)
        {
            _berserkerStage = stage;
            _owesRoar = true;
            OnBerserkerStageChanged?.Invoke(stage);
        }
    }

    /// <returns>The share of a blow that gets through. The last one that the armour stops breaks it.</returns>
    private float PassThroughArmor(in HitData hit)
    {
        // Blows in a paired move pass in full and aren't counted against the armour.
        if (_archetype is not { ArmorEnabled: true } type || IsArmorBroken || Body.State == FighterState.Paired)
        {
            return 1f;
        }

        // With ArmorHitsToBreak at 3, two blows are weakened and the third breaks it and passes in
        // full. On an ordinary enemy a blow of kind Special or above breaks it at once, whatever
        // the count.
        if (++_armorHitCount < type.ArmorHitsToBreak && !(IsOrdinary && hit.Kind >= BlowKind.Special))
        {
            _effects.Spawn("BlockEffect", Transform.Position + Vector3.UnitY * 1.2f, Quaternion.Identity, _audio);
            return 1f - type.ArmorDamageReduction;
        }

        _armorHitCount = 0;
        _armorBreakTimer = type.ArmorBreakDuration;
        _audio.PlaySFXAtPosition(type.ArmorBreakSFX, Transform.Position);
        ShowArmor(false);
        // The lid stays on his arm for now; the alarm in ShowWhatIsDue hides it when the gesture
        // reaches its drop.
        _owesLook = true;
        return 1f;
    }

    private void MendArmor(float frame)
    {
        if (_armorBreakTimer > 0f)
        {
            _armorBreakTimer -= frame;
            // Reached once for each break, as the timer falls past zero. The count of hits was
            // cleared at the break, so the mended armour holds as many as before.
            if (_armorBreakTimer <= 0f)
            {
                _worn?.SetActive(true);
                ShowArmor(true);
            }
        }
    }

    private void ShowArmor(bool isWhole) => healthBar?.SetBarColor(isWhole ? Color.White : null);

    private IEnumerator MedicHealLoop(EnemyArchetype type)
    {
        var pause = new ChangingWait();
        while (CurrentHealth > 0)
        {
            yield return pause.For(type.HealCooldown);
            // HealCooldown is waited only before a new round. Within it he tries each second until
            // one heal succeeds, and a failed one costs AfterFailure on top.
            for (bool hasHealed = false; !hasHealed && CurrentHealth > 0;)
            {
                yield return pause.For(BetweenTries);
                if (!Body.IsFree || CurrentState != State.Circling || FindPatient(type.HealRadius) is not { } patient)
                {
                    continue;
                }

                (_patient, patient._helper) = (patient, this);
                // This loop only waits; KeepPlace does the walking, up to PatientMetres, which is
                // less than NextTo.
                for (double until = Time.Now + LongestWay; Time.Now < until && patient.CurrentHealth > 0 && DistanceTo(patient) > NextTo;)
                {
                    yield return null;
                }

                // He kneels while he works: that is the moment to stop him.
                MotionClip work = Host.Animation.ClipOf("medic_patch");
                // The wait also ends when time runs out or the patient dies, so nearness and his
                // own freedom are tested again.
                if (Body.IsFree && CurrentState == State.Circling && DistanceTo(patient) <= NextTo)
                {
                    Gesture(work);
                    yield return pause.For(work.TimeOf("heal") ?? work.Length);
                    // If his gesture was broken off he no longer poses, and nothing is healed. The
                    // patient may have drifted a metre farther, to 2.4.
                    hasHealed = IsPosing && patient.CurrentHealth > 0 && DistanceTo(patient) <= NextTo + 1f;
                }

                (_patient, patient._helper) = (null, null);
                if (hasHealed)
                {
                    // Rounded up: a quarter of 90 is 22.5 and heals 23, so a small share still
                    // gives at least one point.
                    patient.Heal((int)MathF.Ceiling(type.HealAmountPercent * patient.MaxEffectiveHealth));
                    ShowHealing(type, patient.Transform.Position);
                }
                else
                {
                    // Nobody waits for him for ever.
                    yield return pause.For(AfterFailure);
                }
            }
        }
    }

    private float DistanceTo(EnemyAI other) => Vector3.Distance(other.Transform.Position, Transform.Position);

    private void ShowHealing(EnemyArchetype type, Vector3 place)
    {
        if (type.HealVFX.Length > 0)
        {
            _effects.Spawn(type.HealVFX, place + Vector3.UnitY, Quaternion.Identity, _audio);
        }

        if (type.HealSFX.Length > 0)
        {
            _audio.PlaySFXAtPosition(type.HealSFX, place);
        }
    }

    private void Heal(int amount)
    {
        CurrentHealth = Math.Min(MaxEffectiveHealth, CurrentHealth + amount);
        healthBar?.UpdateHealth(CurrentHealth);
        healthBar?.FlashHeal();
    }

    /// <summary>Whoever is worst off of those who aren't at it just now.</summary>
    private EnemyAI? FindPatient(float radius)
    {
        EnemyAI? patient = null;
        // Starting at 1 with a strict comparison leaves out whoever is unhurt; of two equally hurt
        // the earlier in the list wins.
        float least = 1f;
        IReadOnlyList<EnemyAI> others = _enemies.GetActiveEnemies();
        for (int i = 0; i < others.Count; i++)
        {
            EnemyAI other = others[i];
            if (other != this && other is { CurrentHealth: > 0, CurrentState: State.Circling } && other.HealthShare < least && Vector3.Distance(other.Transform.Position, Transform.Position) <= radius)
            {
                (patient, least) = (other, other.HealthShare);
            }
        }

        return patient;
    }

    private void FightDirty()
    {
        if (_archetype is { DebuffsEnabled: true } type && _debuffCooldownTimer <= 0f && _currentFoe?.Object.Get<PlayerStats>() is { } victim)
        {
            // The cooldown runs from the start of the trick, not from its end.
            _debuffCooldownTimer = type.DebuffCooldown;
            (_dirtyVictim, _dirtyType) = (victim, type);
            (_dirtyTrick ??= new RepeatedRoutine(this, ApplyDirtyFighterDebuff)).Start();
        }
    }

    private IEnumerable ApplyDirtyFighterDebuff()
    {
        yield return s_untilTrick;
        EnemyArchetype type = _dirtyType!;
        // One roll serves the whole chain: 0.3 with no BlindDuration falls through to poison, and
        // with no DOTDuration either, to the traps.
        float roll = Host.Chance.Value;
        if (roll < BlindShare && type.BlindDuration > 0f)
        {
            _dirtyVictim!.ApplyBlind(type.BlindDuration, type.BlindVFX);
        }
        else if (roll < PoisonShare && type.DOTDuration > 0f)
        {
            // Counts ticks of one second: a duration of 2.5 hurts three times, at 1, 2 and 3
            // seconds. The damage loses its fraction, so 4.8 takes 4.
            for (float elapsed = 0f; elapsed < type.DOTDuration && _dirtyVictim.IsAlive(); elapsed++)
            {
                yield return s_second;
                _dirtyVictim.TakeDamage((int)type.DOTDamagePerSecond, false);
                _feel.ShowText(((int)type.DOTDamagePerSecond).ToString(CultureInfo.InvariantCulture), _dirtyVictim.Transform.Position + Vector3.UnitY * AboveVictim, s_sick);
            }
        }
        else if (type is { CaltropsEnabled: true, CaltropTrapPrefab: { } trap })
        {
            (_traps ??= new Remains(this)).Leave(trap, Transform.Position);
        }
    }
}

/// <summary>How far somebody's temper has gone. It never comes back.</summary>
public enum BerserkerStage
{
    /// <summary>
    /// GrowWilder compares these by number, so a wilder stage needs a higher value.
    /// </summary>
    Normal = 0,
    Escalated = 1,
    Berserk = 2,
}
