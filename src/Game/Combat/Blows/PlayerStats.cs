/*
 * Holds the player's level, experience, stat points and health, and computes stats from them on
 * demand. A stat is the character's initial value plus _bonuses, which are saved, plus _buffs,
 * which are not; MaxHealth, damage and critical chance follow from those sums. OnWake gathers the
 * neighbouring components and hooks up the FighterBody, then OnStart settles the character, loads
 * its save and fills health. GainXp drives LevelUp, and changes to progress end in Store, which
 * hands a snapshot to the save system. Events tell the interface about new values, so code that
 * changes a value has to raise its event too.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Combat.Blows;

/// <summary>The player's level, stats and health, and everything that happens to him in a fight.</summary>
[StepOrder(Frame = -20)]
public sealed partial class PlayerStats : Component, IPlayerStats, IFighter, ICombatStateProvider, IGuarding
{
    public const int HighestLevel = 99;

    public bool debugPlayerStats;

    /// <summary>Who it is; without it the body's own character.</summary>
    public CharacterBaseStats? characterData;
    public string HitEffectName = "";
    public float baseXpRequirement = 100f;
    public float xpScalingFactor = 1.3f;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private VFXEffectPooler _effects = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    /// <summary>
    /// Indexed by the number of the StatType, like _buffs; the bounds checks elsewhere use the same
    /// length of 6.
    /// </summary>
    private readonly float[] _bonuses = new float[6];
    private readonly float[] _buffs = new float[6];
    /// <summary>
    /// Stored, while MaxHealth is computed anew at each read. Whatever can lower MaxHealth
    /// therefore has to clamp this afterwards.
    /// </summary>
    private float _currentHealth;
    private Routine? _celebration;
    /// <summary>
    /// Keeps OnStart from fetching the save again when UpdateStatsFromSave has already been called
    /// from elsewhere.
    /// </summary>
    private bool _statsLoadedFromSave;
    /// <summary>
    /// This and the components below are looked up in OnWake and may be missing, hence the null
    /// checks wherever they are used.
    /// </summary>
    private PlayerManager? _player;
    private PlayerCombat? _combat;
    private PlayerDodge? _dodge;
    private PlayerGuard? _guard;
    private ClipPlayer? _clips;

    public event Action<int>? OnLevelUp;

    /// <summary>
    /// Passes the current experience and the amount the level needs, not what was gained; it is
    /// also raised on loading and on a new level.
    /// </summary>
    public event Action<float, float>? OnXpGained;

    public event Action<int>? OnStatPointsChanged;

    public event Action<float, float>? OnHealthChanged;

    [NotAuthored]
    public int CurrentLevel { get; private set; } = 1;

    [NotAuthored]
    public float CurrentXP { get; private set; }

    [NotAuthored]
    public float XPToNextLevel { get; private set; } = 100f;

    [NotAuthored]
    public int AvailableStatPoints { get; private set; }

    public string XpProgressText => $"{CurrentXP:F0} / {XPToNextLevel:F0}";

    public float Vitality => GetTotalStatLevel(StatType.Vitality);

    public float Strength => GetTotalStatLevel(StatType.Strength);

    public float Defense => GetTotalStatLevel(StatType.Defense);

    public float Dexterity => GetTotalStatLevel(StatType.Dexterity);

    public float Charm => GetTotalStatLevel(StatType.Charm);

    public float CombatMastery => GetTotalStatLevel(StatType.CombatMastery);

    /// <summary>
    /// Without character data this is 0, and so are the two values below.
    /// </summary>
    public float MaxHealth => characterData?.HealthAt(Vitality) ?? 0f;

    public float BaseDamage => characterData?.DamageAt(Strength) ?? 0f;

    public float CriticalChance => characterData?.CritAt(Dexterity) ?? 0f;

    /// <summary>
    /// A bonus of 20 gives 1.2. The floor of 0.1 keeps heavy slowing from stopping or reversing
    /// him: -95 gives 0.1, not 0.05.
    /// </summary>
    public float SpeedMultiplier => MathF.Max(0.1f, 1f + _speedBuff / 100f);

    public float CurrentHealth => _currentHealth;

    /// <summary>
    /// Health starts at 0, so this is true until OnStart has filled it.
    /// </summary>
    public bool IsDead => _currentHealth <= 0f;

    public Vector3 RagdollCenterPosition => Transform.Position;

    public bool IsGuarding => _guard is { IsGuarding: true };

    /// <summary>With buffs.</summary>
    public float GetTotalStatLevel(StatType stat) => (uint)stat < 6 ? GetPermanentStat(stat) + _buffs[(int)stat] : 0f;

    /// <summary>Without buffs: what a save keeps.</summary>
    public float GetPermanentStat(StatType stat) => (uint)stat < 6 ? InitialOf(stat) + _bonuses[(int)stat] : 0f;

    /// <summary>
    /// A share of what the whole level needs, not of what is still missing: 10 percent of 130 is
    /// 13.
    /// </summary>
    public float XpShare(float percent) => XPToNextLevel * percent / 100f;

    public void GainXp(float amount)
    {
        // Written as a negation so that NaN is turned away along with zero and negative amounts.
        if (!(amount > 0f) || CurrentLevel >= HighestLevel)
        {
            return;
        }

        // A multiplier of 50 turns 100 experience into 150.
        CurrentXP += _expBuffMultiplier > 0f ? amount * (1f + _expBuffMultiplier / 100f) : amount;
        OnXpGained?.Invoke(CurrentXP, XPToNextLevel);
        int before = CurrentLevel;
        // One gain may carry him over several levels. With the default curve, 250 at level 1 pays
        // 100 and then 130, which leaves him at level 3 with 20 of 169. LevelUp is called without
        // its effect, since Celebrate shows it once for all of them.
        while (CurrentLevel < HighestLevel && CurrentXP >= XPToNextLevel)
        {
            LevelUp(false);
        }

        if (CurrentLevel > before)
        {
            // Whoever grows stands there like new.
            if (!IsDead)
            {
                Heal(MaxHealth, false);
            }

            // A celebration still waiting is dropped; the new one reads the level only when it
            // speaks, so a single message covers both.
            _celebration?.Stop();
            _celebration = Run(Celebrate());
        }

        Store();
    }

    /// <summary>Not while somebody talks or fights, nor in the silence after a last scene: what is told then still has to be true.</summary>
    private IEnumerator Celebrate()
    {
        yield return null;
        // The effect may appear as soon as news is allowed, even in a fight; the text below also
        // waits for the fight to end.
        yield return Wait.Until(() => _notices.MayTellNews);
        _effects.Spawn("LevelUpEffect", Transform.Position, Quaternion.Identity, _audio);
        yield return Wait.Until(() => _notices.MayTellNews && !_fights.IsCombatModeEnabled);
        string news = Host.Texts.Get("LEVEL_UP", values: [CurrentLevel]);
        // Health is checked again because he may have been hurt during the waits, and the line
        // about being whole would then be untrue.
        if (CurrentHealth >= MaxHealth)
        {
            // By now he may have new ones.
            news += " " + Host.Texts.Get("LEVEL_UP_WHOLE");
        }

        if (AvailableStatPoints > 0)
        {
            // In one line it would reach into the middle of the picture, where signs hang over people.
            news += "\n" + Host.Texts.Get("LEVEL_UP_POINTS", values: [AvailableStatPoints]);
        }

        _uiRegistry.ShowLeaderboardToast(news, true);
    }

    /// <summary>
    /// Doesn't ask whether the experience suffices; GainXp checks that beforehand. Called directly
    /// with too little, it still raises the level and leaves experience at 0.
    /// </summary>
    public void LevelUp(bool playSFX)
    {
        if (CurrentLevel >= HighestLevel)
        {
            return;
        }

        // The price of the old level has to be taken off before ComputeXpToNextLevel replaces it
        // with the next one.
        CurrentXP = MathF.Max(0f, CurrentXP - XPToNextLevel);
        CurrentLevel++;
        // At the highest level nothing is left to collect, so the rest is dropped; GainXp then
        // returns early.
        CurrentXP = CurrentLevel == HighestLevel ? 0f : CurrentXP;
        AvailableStatPoints++;
        ComputeXpToNextLevel();
        OnLevelUp?.Invoke(CurrentLevel);
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        OnXpGained?.Invoke(CurrentXP, XPToNextLevel);
        Debug($"LEVEL UP! Reached level {CurrentLevel}. You have {AvailableStatPoints} stat points.");
        if (playSFX)
        {
            _effects.Spawn("LevelUpEffect", Transform.Position, Quaternion.Identity, _audio);
        }

        Store();
    }

    /// <summary>Gives points without a new level.</summary>
    public void AddStatPoints(int points)
    {
        // A negative number counts as 0, so this can't take points away.
        AvailableStatPoints += Math.Max(0, points);
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        Store();
    }

    [Callable]
    public void UpgradeStat(StatType stat)
    {
        // The cast to uint turns negative values into huge ones, so one comparison guards both
        // ends of the array.
        if (AvailableStatPoints <= 0 || (uint)stat >= 6)
        {
            Debug("Not enough stat points to upgrade!");
            return;
        }

        AvailableStatPoints--;
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        float before = MaxHealth;
        _bonuses[(int)stat]++;
        // Only a stat that moves MaxHealth gets here. The gain is added to current health, so 80
        // of 100 becomes 90 of 110 and the missing part stays the same.
        if (MaxHealth != before)
        {
            _currentHealth += MaxHealth - before;
            OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        }

        Debug($"UPGRADED: {stat} to a total level of {GetTotalStatLevel(stat)}.");
        Store();
    }

    /// <summary>Takes all points back and tells how many.</summary>
    public int ResetStatPoints()
    {
        float sum = 0f;
        foreach (float bonus in _bonuses)
        {
            sum += bonus;
        }

        // The bonuses are floats while points are whole, so the sum is rounded once and not stat
        // by stat. With nothing to refund, the method leaves everything as it is.
        int refund = Maths.Round(sum);
        if (refund <= 0)
        {
            return 0;
        }

        Array.Clear(_bonuses);
        AvailableStatPoints += refund;
        // Clearing the bonuses may have lowered MaxHealth, so the clamp has to follow it.
        _currentHealth = MathF.Min(_currentHealth, MaxHealth);
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        Store();
        return refund;
    }

    public void UpdateStatsFromSave(CharacterStatsData saved)
    {
        // A level outside the range is pulled into it: 0 becomes 1 and 120 becomes 99. It has to
        // be set before ComputeXpToNextLevel, which reads it.
        CurrentLevel = Math.Clamp(saved.currentLevel, 1, HighestLevel);
        AvailableStatPoints = saved.availableStatPoints;
        CurrentXP = CurrentLevel >= HighestLevel ? 0f : saved.currentXP;
        ComputeXpToNextLevel();
        // The order has to match the numeric values of StatType, because the loop casts its index
        // to that type.
        ReadOnlySpan<float> totals = [saved.vitality, saved.strength, saved.defense, saved.dexterity, saved.charm, saved.combatMastery];
        for (int i = 0; i < _bonuses.Length && characterData != null; i++)
        {
            // A save holds totals including the initial value, as ToSave writes them. A saved
            // strength of 8 with an initial 5 gives a bonus of 3. Without character data there is
            // nothing to subtract, so the loop doesn't run.
            _bonuses[i] = totals[i] - InitialOf((StatType)i);
        }

        // Only trims health and doesn't fill it; on a first load OnStart does that afterwards.
        _currentHealth = MathF.Min(_currentHealth, MaxHealth);
        _statsLoadedFromSave = true;
        OnLevelUp?.Invoke(CurrentLevel);
        OnXpGained?.Invoke(CurrentXP, XPToNextLevel);
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
    }

    /// <summary>
    /// Swaps the initial values and curves under the same level, bonuses and buffs. Health is cut
    /// to the new maximum but doesn't grow with a larger one.
    /// </summary>
    public void ChangeCharacterData(CharacterBaseStats? data)
    {
        if (data == null)
        {
            Log.Error("Cannot change to null character data!");
            return;
        }

        float before = MaxHealth;
        characterData = data;
        Object.Name = data.characterName;
        _currentHealth = MathF.Min(_currentHealth, MaxHealth);
        if (MathF.Abs(MaxHealth - before) > 0.01f)
        {
            OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        }
    }

    /// <summary>What a save keeps of this character.</summary>
    public CharacterStatsData ToSave() => new()
    {
        characterId = characterData?.characterId ?? "",
        currentLevel = CurrentLevel,
        currentXP = CurrentXP,
        availableStatPoints = AvailableStatPoints,
        vitality = GetPermanentStat(StatType.Vitality),
        strength = GetPermanentStat(StatType.Strength),
        defense = GetPermanentStat(StatType.Defense),
        dexterity = GetPermanentStat(StatType.Dexterity),
        charm = GetPermanentStat(StatType.Charm),
        combatMastery = GetPermanentStat(StatType.CombatMastery),
    };

    protected override void OnWake()
    {
        _player = Get<PlayerManager>();
        _combat = Get<PlayerCombat>();
        _dodge = Get<PlayerDodge>();
        _guard = Get<PlayerGuard>();
        _clips = Get<ClipPlayer>();
        // _fighter is declared without a real value, so nothing that touches it, such as
        // IsKnockedDown or Die, may run before this.
        _fighter = FighterBody.Of(Object);
        _fighter.ThrownBy = PlayerThrownBy;
        _fighter.StateChanged += OnBodyChanged;
        _fighter.StoodUp += () => OnStandUpCompleted?.Invoke();
    }

    protected override void OnStart()
    {
        // A character assigned to the field wins over the one PlayerManager carries.
        characterData ??= _player?.character;
        if (characterData == null)
        {
            Log.Error($"CharacterBaseStats is not assigned on {Name}! Disabling component.");
            Enabled = false;
            return;
        }

        if (!_statsLoadedFromSave && _saves.GetCharacterStats(characterData.characterId) is { } saved)
        {
            UpdateStatsFromSave(saved);
        }

        // Needed for a new game too: without a save XPToNextLevel would still be its initial 100,
        // whatever baseXpRequirement says.
        ComputeXpToNextLevel();
        OnStatPointsChanged?.Invoke(AvailableStatPoints);
        OnXpGained?.Invoke(CurrentXP, XPToNextLevel);
        // Has to come after the save is applied, since MaxHealth depends on the loaded vitality.
        _currentHealth = MaxHealth;
        Object.Name = characterData.characterName;
        OnHealthChanged?.Invoke(_currentHealth, MaxHealth);
        _uiRegistry.InitializePlayerStatsUI(this);
    }

    /// <summary>
    /// Gives 0 without character data, so stats can be read before OnStart has settled who he is.
    /// </summary>
    private float InitialOf(StatType stat) => characterData == null ? 0f : stat switch
    {
        StatType.Vitality => characterData.initialVitality,
        StatType.Strength => characterData.initialStrength,
        StatType.Defense => characterData.initialDefense,
        StatType.Dexterity => characterData.initialDexterity,
        StatType.Charm => characterData.initialCharm,
        StatType.CombatMastery => characterData.initialCombatMastery,
        _ => 0f,
    };

    /// <summary>
    /// Grows by the same factor with each level. The defaults give 100 at level 1, 130 at level 2
    /// and 169 at level 3.
    /// </summary>
    private void ComputeXpToNextLevel() => XPToNextLevel = baseXpRequirement * MathF.Pow(xpScalingFactor, CurrentLevel - 1);

    private void Store()
    {
        // A character with an empty id has no key to be stored under, so its progress isn't handed
        // over.
        if (characterData is { characterId.Length: > 0 })
        {
            _saves.UpdateCharacterStats(ToSave());
        }
    }

    private void Debug(string text)
    {
        if (debugPlayerStats)
        {
            Log.Info($"[PlayerStats] {text}");
        }
    }
}
