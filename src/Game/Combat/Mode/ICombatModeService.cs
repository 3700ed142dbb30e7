using System.Collections;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Mode;

/// <summary>Whether the player fights, for the camera, the clock and everybody else who behaves differently then.</summary>
public interface ICombatModeService
{
    event Action? OnCombatEnabled;

    event Action? OnCombatDisabled;

    /// <summary>From the first moment of entering on.</summary>
    bool IsCombatModeEnabled { get; }

    /// <summary>When the last fight was over, in real time.</summary>
    double EndedAt { get; }

    /// <summary>Whether any fighter plays a finisher: the camera is the fight's then.</summary>
    bool IsGlobalFinisherActive { get; }

    /// <summary>Whether a fight is about to begin and its people are shown: until then nobody strikes.</summary>
    bool IsInCombatIntro { get; }

    CombatModeState GetCurrentCombatState();

    /// <summary>Whether somebody holds the player in the fight.</summary>
    bool IsCombatModeForced();

    /// <summary>Takes or releases the hold of one source. The last release lets the fight go on until somebody leaves it.</summary>
    void SetForceCombatMode(bool force, string source = CombatModeManager.DefaultForceSource, bool skipStanceIn = false);

    /// <summary>Counts one landed blow of the player.</summary>
    void RegisterHit();

    /// <summary>The player was thrown down: the next blow counts as the first.</summary>
    void EndCombo();

    bool CanPerformCombatActions();

    void EnterCombatImmediate();

    /// <summary>Shows who challenges the player, and begins the fight. The caller runs the answer; the opening goes on without him.</summary>
    IEnumerator StartCombatIntro(SceneObject player, EnemyAI enemy, IReadOnlyList<EnemyAI>? otherEnemies, bool repositionCharacters);

    void ExitCombat();
}

/// <summary>Where the player stands between peace and a fight.</summary>
public enum CombatModeState
{
    Normal = 0,
    EnteringCombat = 1,
    InCombat = 2,
    ExitingCombat = 3,
}
