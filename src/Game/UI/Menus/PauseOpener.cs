using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.UI.Menus;

/// <summary>Opens the pause menu: by its key, and when the gamepad in use is pulled out.</summary>
public sealed class PauseOpener : Component
{
    /// <summary>The press that closed the menu must not open it again.</summary>
    private const double AfterClosing = 0.2;

    public SceneObject? pauseScreen;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private CombatModeRegistry _combatModeRegistry = null!;

    private double _seenAt = double.NegativeInfinity;

    public void Open()
    {
        if (pauseScreen is { IsActive: false } && _playerRegistry.IsPlayerReady && (_interface.TopScreen is not { } screen || screen.Get<DialogueScreen>() != null)
            && _combatModeRegistry.GetCurrentCombatState() is not (CombatModeState.EnteringCombat or CombatModeState.ExitingCombat)
            && _game.MayPause && Time.UnscaledNow - _seenAt > AfterClosing)
        {
            pauseScreen.SetActive(true);
        }
    }

    protected override void OnEnable()
    {
        _interface.Actions[Actions.Player]["Pause"].Started += OpenByKey;
        _interface.Actions.PadLost += Open;
    }

    protected override void OnDisable()
    {
        _interface.Actions[Actions.Player]["Pause"].Started -= OpenByKey;
        _interface.Actions.PadLost -= Open;
    }

    protected override void OnFrame()
    {
        if (pauseScreen is { IsActive: true })
        {
            _seenAt = Time.UnscaledNow;
        }
    }

    private void OpenByKey(InputAction action) => Open();
}
