/*
 * Passes each question on to the registered service and, while there is none, answers false or
 * Normal.
 */
namespace Corvane.Game.Combat;

/// <summary>Stands before the combat mode. Until somebody can fight, there is peace.</summary>
public sealed class CombatModeRegistry : ICombatModeService
{
    private ICombatModeService? _implementation;

    public bool IsCombatModeEnabled => _implementation?.IsCombatModeEnabled ?? false;

    public bool IsGlobalFinisherActive => _implementation?.IsGlobalFinisherActive ?? false;

    public CombatModeState GetCurrentCombatState() => _implementation?.GetCurrentCombatState() ?? CombatModeState.Normal;

    /// <summary>
    /// A later call replaces the earlier service. Registering this object itself would make its
    /// answers call themselves without end.
    /// </summary>
    public void RegisterImplementation(ICombatModeService service) => _implementation = service;

    public ICombatModeService? GetImplementation() => _implementation;
}
