using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Styles;

namespace Corvane.Game.Combat.Attacks;

/// <content>What he has learned decides what his hands can do.</content>
public sealed partial class PlayerCombat
{
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private CharacterManager _characters = null!;

    /// <summary>The style this person was authored with.</summary>
    private CombatStance? _ownStyle;

    /// <summary>Whoever a quest lends to the player fights as he always has.</summary>
    public bool IsPlayerOwnCharacter() => IsPlayerOwnCharacter(_characters.GetPlayerSelectedCharacter(), SpawnedCharacter);

    public bool IsStyleTreeGated() => IsStyleTreeGated(_characters.GetPlayerSelectedCharacter(), SpawnedCharacter);

    public static bool IsPlayerOwnCharacter(CharacterBaseStats? selected, CharacterBaseStats? spawned) =>
        selected == null || spawned == null || selected == spawned || selected.characterId.Length == 0 || spawned.characterId.Length == 0
        || selected.characterId.Equals(spawned.characterId, StringComparison.OrdinalIgnoreCase);

    public static bool IsStyleTreeGated(CharacterBaseStats? selected, CharacterBaseStats? spawned) =>
        IsPlayerOwnCharacter(selected, spawned) && spawned is not { styleTreeFullyUnlocked: true };

    private CharacterBaseStats? SpawnedCharacter => _stats?.characterData ?? _player?.character;

    /// <summary>Takes up the style of this name, also in the middle of a fight. One that nobody teaches changes nothing.</summary>
    public void ApplyEquippedStyle(string? styleId)
    {
        if (_styles.Catalog?.Resolve(styleId) is not { } style || style == CurrentStance)
        {
            return;
        }

        InterruptAttack();
        CurrentStance = style;
        if (_combatModeService.IsCombatModeEnabled && style.IdleCombatAnimation != null)
        {
            _player?.SetCombatIdle(new ClipTransition(style.IdleCombatAnimation));
            _player?.Animator?.PlayIdle();
        }
    }

    protected override float DamageMultiplierFor(Attack? attack) => base.DamageMultiplierFor(attack) * (IsPlayerOwnCharacter() ? _styles.DamageMultiplierFor(CurrentStance, attack) : 1f);

    protected override void OnAttackLanded(Attack attack)
    {
        base.OnAttackLanded(attack);
        if (IsPlayerOwnCharacter())
        {
            _styles.NotifyNodeLanded(CurrentStance, attack, _stats?.CombatMastery ?? 0f);
        }
    }

    private void FollowStyles()
    {
        _ownStyle ??= CurrentStance;
        if (IsPlayerOwnCharacter())
        {
            _styles.EnsureBootstrapped(_ownStyle);
            _styles.OnEquippedStyleChanged += ApplyEquippedStyle;
            ApplyEquippedStyle(_styles.EquippedStyleId);
        }
    }

    private Attack? FollowUp(Attack attack, ComboTiming timing) =>
        attack.GetFollowUpByTiming(timing) is { } next && (!IsStyleTreeGated() || _styles.IsNodeUnlocked(CurrentStance, next)) ? next : null;
}
