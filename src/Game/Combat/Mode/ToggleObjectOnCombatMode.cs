using Corvane.Engine;

namespace Corvane.Game.Combat.Mode;

/// <summary>Shows or hides something while the player fights.</summary>
public sealed class ToggleObjectOnCombatMode : Component
{
    public SceneObject? targetObject;
    public bool disableInCombat;

    [Inject] private ICombatModeService _combatModeService = null!;

    protected override void OnEnable()
    {
        _combatModeService.OnCombatEnabled += Apply;
        _combatModeService.OnCombatDisabled += Apply;
        Apply();
    }

    protected override void OnDisable()
    {
        _combatModeService.OnCombatEnabled -= Apply;
        _combatModeService.OnCombatDisabled -= Apply;
    }

    private void Apply() => targetObject?.SetActive(_combatModeService.IsCombatModeEnabled != disableInCombat);
}
