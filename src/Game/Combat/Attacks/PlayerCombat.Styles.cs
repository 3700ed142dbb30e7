using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Kit;

namespace Corvane.Game.Combat.Attacks;

/// <content>What he has learned decides what his hands can do.</content>
public sealed partial class PlayerCombat
{
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    /// <summary>From so many blows on, the next ones are felt as harder ones.</summary>
    private const int HeavyLoad = 3;

    /// <summary>Seconds without a blow after which the next one comes from a quiet stance.</summary>
    private const double Rest = 0.5;

    /// <summary>Nobody hears the difference to the moment of the touch.</summary>
    private const float JustBefore = 0.05f;

    private int _loaded, _inTime, _presses;
    private bool _isRested;
    private double _struckUntil = double.NegativeInfinity;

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
        if (_fights.IsCombatModeEnabled && style.IdleCombatAnimation != null)
        {
            _player?.SetCombatIdle(new ClipTransition(style.IdleCombatAnimation));
            _player?.Animator?.PlayIdle();
        }
    }

    protected override float DamageMultiplierFor(Attack? attack) => base.DamageMultiplierFor(attack) * (IsPlayerOwnCharacter() ? _styles.DamageMultiplierFor(CurrentStance, attack) : 1f);

    private protected override void Shape(ref HitData hit)
    {
        if (CurrentStance is not { } style || _currentAttack is not { } attack)
        {
            return;
        }

        hit.DamageAmount *= 1f + (style.LoadPerBlow * _loaded * (attack.Power == HitPower.Strong ? 2f : 1f));
        hit.Power = style.LoadPerBlow > 0f && _loaded >= HeavyLoad && hit.Power < HitPower.Strong ? hit.Power + 1 : hit.Power;
        hit.IsFromRest = _isRested;
        hit.ThrowsAttacker = style.ThrowsAttackers && _isRested;
        hit.BreaksGuard = style.BlowsToBreakGuard > 0 && _inTime >= style.BlowsToBreakGuard;
    }

    private void BeginChain() => (_isRested, _presses) = (Time.Now - _struckUntil >= Rest, 0);

    /// <summary>What a chain has built up is gone.</summary>
    private void EndChain()
    {
        (_loaded, _inTime, _isRested) = (0, 0, false);
        EndString();
        _struckUntil = Time.Now;
    }

    /// <summary>One press for each blow, after the one before has touched: that is in time. Whoever hammers never is.</summary>
    private void GoOn()
    {
        _inTime = _presses == 1 && SecondsToTouch <= JustBefore ? _inTime + 1 : 0;
        (_presses, _isRested) = (0, false);
    }

    protected override void OnAttackLanded(Attack attack)
    {
        base.OnAttackLanded(attack);
        _metAt = Time.Now;
        _loaded++;
        if (IsPlayerOwnCharacter())
        {
            _styles.NotifyNodeLanded(CurrentStance, attack, _stats?.CombatMastery ?? 0f);
        }
    }

    private void LeaveStyles()
    {
        _styles.OnEquippedStyleChanged -= ApplyEquippedStyle;
        _styles.OnLevelReached -= TellLevel;
    }

    private void TellLevel(string styleId, int level) =>
        _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("STYLE_LEVEL", values: [Host.Texts.Get(_styles.Catalog?.Resolve(styleId)?.DisplayNameKey ?? ""), level]), true);

    private void FollowStyles()
    {
        _ownStyle ??= CurrentStance;
        if (IsPlayerOwnCharacter())
        {
            _styles.EnsureBootstrapped(_ownStyle);
            _styles.OnEquippedStyleChanged += ApplyEquippedStyle;
            _styles.OnLevelReached += TellLevel;
            ApplyEquippedStyle(_styles.EquippedStyleId);
        }
    }

    private Attack? FollowUp(Attack attack, ComboTiming timing) =>
        attack.GetFollowUpByTiming(timing) is { } next && (!IsStyleTreeGated() || _styles.IsNodeUnlocked(CurrentStance, next)) ? next : null;
}
