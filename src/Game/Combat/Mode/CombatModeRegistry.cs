namespace Corvane.Game.Combat.Mode;

/// <summary>Stands before the combat mode. Until somebody can fight, there is peace.</summary>
public sealed class CombatModeRegistry : ICombatModeService
{
    private ICombatModeService? _implementation;

    /// <summary>Kept here, so that it doesn't matter who comes first.</summary>
    public event Action? OnCombatEnabled;

    public event Action? OnCombatDisabled;

    public bool IsCombatModeEnabled => _implementation?.IsCombatModeEnabled ?? false;

    public bool IsGlobalFinisherActive => _implementation?.IsGlobalFinisherActive ?? false;

    public CombatModeState GetCurrentCombatState() => _implementation?.GetCurrentCombatState() ?? CombatModeState.Normal;

    public bool IsCombatModeForced() => _implementation?.IsCombatModeForced() ?? false;

    public void SetForceCombatMode(bool force, string source = CombatModeManager.DefaultForceSource, bool skipStanceIn = false) =>
        _implementation?.SetForceCombatMode(force, source, skipStanceIn);

    public void RegisterHit() => _implementation?.RegisterHit();

    public bool CanPerformCombatActions() => _implementation?.CanPerformCombatActions() ?? false;

    public void EnterCombatImmediate() => _implementation?.EnterCombatImmediate();

    public void ExitCombat() => _implementation?.ExitCombat();

    public void RegisterImplementation(ICombatModeService service)
    {
        if (_implementation != null)
        {
            _implementation.OnCombatEnabled -= TellEnabled;
            _implementation.OnCombatDisabled -= TellDisabled;
        }

        _implementation = service;
        service.OnCombatEnabled += TellEnabled;
        service.OnCombatDisabled += TellDisabled;
    }

    public ICombatModeService? GetImplementation() => _implementation;

    private void TellEnabled() => OnCombatEnabled?.Invoke();

    private void TellDisabled() => OnCombatDisabled?.Invoke();
}
