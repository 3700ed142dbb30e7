namespace Corvane.Game.Combat;

/// <summary>Whether the player fights, for the camera, the clock and everybody else who behaves differently then.</summary>
public interface ICombatModeService
{
    bool IsCombatModeEnabled { get; }

    /// <summary>Whether any fighter plays a finisher: the camera is the fight's then.</summary>
    bool IsGlobalFinisherActive { get; }

    CombatModeState GetCurrentCombatState();
}
