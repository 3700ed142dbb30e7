/*
 * Opens the backpack screen on its key, and only when the player is ready, no other screen is on
 * top, nothing is loading and interaction is not locked.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Things;

/// <summary>Opens the backpack by its key while the player plays.</summary>
public sealed class BackpackOpener : Component
{
    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    public void Open()
    {
        if (_playerRegistry.IsPlayerReady && _interface.TopScreen == null && !_game.IsLoading && !_game.IsInteractionLocked
            && !_screens.IsOpen(Screens.Backpack))
        {
            _screens.Open(Screens.Backpack);
        }
    }

    /// <summary>
    /// Subscribed only while enabled. OpenByKey is a named method so that OnDisable can remove the
    /// very handler that was added here.
    /// </summary>
    protected override void OnEnable() => _interface.Actions[Actions.Player]["Backpack"].Started += OpenByKey;

    protected override void OnDisable() => _interface.Actions[Actions.Player]["Backpack"].Started -= OpenByKey;

    private void OpenByKey(InputAction key) => Open();
}
