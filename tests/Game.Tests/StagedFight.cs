/*
 * Stands in for the combat service with one stored State, which a test sets directly or through
 * the methods that enter and leave combat. Begin sets the state before it raises OnCombatEnabled,
 * so a listener that asks IsCombatModeEnabled is already told true.
 */
using System.Collections;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests;

/// <summary>A fight that begins and ends when a test says so.</summary>
internal sealed class StagedFight : ICombatModeService
{
    public event Action? OnCombatEnabled;

    /// <summary>
    /// Listeners are accepted and dropped, so ExitCombat changes the state without telling anybody.
    /// </summary>
    public event Action? OnCombatDisabled { add { } remove { } }

    public CombatModeState State { get; set; }

    /// <summary>Whether somebody is there to fight with.</summary>
    public bool IsForced { get; set; }

    public bool IsCombatModeEnabled => State != CombatModeState.Normal;

    /// <summary>
    /// Measured from here, the time since the last fight is infinite.
    /// </summary>
    public double EndedAt => double.NegativeInfinity;

    public bool IsGlobalFinisherActive => false;

    public bool IsInCombatIntro => false;

    public CombatModeState GetCurrentCombatState() => State;

    public bool IsCombatModeForced() => IsForced;

    public void SetForceCombatMode(bool force, string source, bool skipStanceIn) { }

    public void RegisterHit() { }

    public void EndCombo() { }

    public bool CanPerformCombatActions() => true;

    public void EnterCombatImmediate() => State = CombatModeState.InCombat;

    /// <summary>Begins, and tells everybody.</summary>
    public void Begin()
    {
        EnterCombatImmediate();
        OnCombatEnabled?.Invoke();
    }

    /// <summary>
    /// As an iterator it enters combat at the first MoveNext, and not when it is called.
    /// </summary>
    public IEnumerator StartCombatIntro(SceneObject player, EnemyAI enemy, IReadOnlyList<EnemyAI>? otherEnemies, bool repositionCharacters)
    {
        EnterCombatImmediate();
        yield break;
    }

    public void ExitCombat() => State = CombatModeState.Normal;
}
