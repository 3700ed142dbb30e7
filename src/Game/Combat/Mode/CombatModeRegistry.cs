/*
 * Forwards calls to the combat service held in Service and answers as in peacetime while that is
 * null. Commands given without a service are dropped, not kept for later. Listeners subscribe to
 * the two events here; Connect hooks TellEnabled and TellDisabled to the service's own events,
 * which raises them again for those listeners, and Disconnect unhooks them.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Mode;

/// <summary>Stands before the combat mode. Until somebody can fight, there is peace.</summary>
public sealed class CombatModeRegistry : Registry<ICombatModeService>, ICombatModeService
{
    public event Action? OnCombatEnabled;

    public event Action? OnCombatDisabled;

    public bool IsCombatModeEnabled => Service?.IsCombatModeEnabled ?? false;

    public bool IsGlobalFinisherActive => Service?.IsGlobalFinisherActive ?? false;

    /// <summary>
    /// Negative infinity makes the time since the last fight endless, so a check for some pause
    /// after a fight passes when there was none.
    /// </summary>
    public double EndedAt => Service?.EndedAt ?? double.NegativeInfinity;

    public bool IsInCombatIntro => Service?.IsInCombatIntro ?? false;

    public CombatModeState GetCurrentCombatState() => Service?.GetCurrentCombatState() ?? CombatModeState.Normal;

    public bool IsCombatModeForced() => Service?.IsCombatModeForced() ?? false;

    public void SetForceCombatMode(bool force, string source = CombatModeManager.DefaultForceSource, bool skipStanceIn = false) =>
        Service?.SetForceCombatMode(force, source, skipStanceIn);

    public void RegisterHit() => Service?.RegisterHit();

    public void EndCombo() => Service?.EndCombo();

    public bool CanPerformCombatActions() => Service?.CanPerformCombatActions() ?? false;

    public void EnterCombatImmediate() => Service?.EnterCombatImmediate();

    /// <summary>
    /// Without a service the caller gets an empty enumerator and not null: whoever runs it is done
    /// at the first step, and no fight begins.
    /// </summary>
    public IEnumerator StartCombatIntro(SceneObject player, EnemyAI enemy, IReadOnlyList<EnemyAI>? otherEnemies, bool repositionCharacters) =>
        Service?.StartCombatIntro(player, enemy, otherEnemies, repositionCharacters) ?? Enumerable.Empty<object>().GetEnumerator();

    public void ExitCombat() => Service?.ExitCombat();

    public ICombatModeService? GetImplementation() => Service;

    protected override void Connect(ICombatModeService service)
    {
        service.OnCombatEnabled += TellEnabled;
        service.OnCombatDisabled += TellDisabled;
    }

    /// <summary>
    /// Has to mirror Connect exactly: a handler left behind would let a service that is no longer
    /// in use go on raising the events here.
    /// </summary>
    protected override void Disconnect(ICombatModeService service)
    {
        service.OnCombatEnabled -= TellEnabled;
        service.OnCombatDisabled -= TellDisabled;
    }

    private void TellEnabled() => OnCombatEnabled?.Invoke();

    private void TellDisabled() => OnCombatDisabled?.Invoke();
}
