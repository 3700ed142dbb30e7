/*
 * Switches targetObject with combat mode, listening to the fight's events from OnEnable to
 * OnDisable.
 */
using Corvane.Engine;

namespace Corvane.Game.Combat.Mode;

/// <summary>Shows or hides something while the player fights.</summary>
public sealed class ToggleObjectOnCombatMode : Component
{
    public SceneObject? targetObject;
    public bool disableInCombat;

    [Inject] private ICombatModeService _fights = null!;

    protected override void OnEnable()
    {
        _fights.OnCombatEnabled += Apply;
        _fights.OnCombatDisabled += Apply;
        // Catches up with a change that happened while this was disabled and heard no events.
        Apply();
    }

    protected override void OnDisable()
    {
        _fights.OnCombatEnabled -= Apply;
        _fights.OnCombatDisabled -= Apply;
    }

    /// <summary>
    /// With disableInCombat false the target is active only in combat; with true, only in peace.
    /// </summary>
    private void Apply() => targetObject?.SetActive(_fights.IsCombatModeEnabled != disableInCombat);
}
