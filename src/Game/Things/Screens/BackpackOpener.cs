/*
 * Listens for the backpack action only while enabled, and passes each press through the same
 * checks as a direct call to Open.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Things.Screens;

/// <summary>Opens the backpack by its key while the player plays.</summary>
public sealed class BackpackOpener : Component
{
    private const string Scene = "Backpack";

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;

    public void Open()
    {
        // A scene still loading counts like one already there, so a second press meanwhile does
        // nothing.
        if (_playerRegistry.IsPlayerReady && _interface.TopScreen == null && !_game.IsLoading && !_game.IsInteractionLocked
            && World.GetScene(Scene) == null && !World.IsLoading(Scene))
        {
            _game.OpenBackpack();
        }
    }

    protected override void OnEnable() => _interface.Actions[Actions.Player]["Backpack"].Started += OpenByKey;

    /// <summary>
    /// Must remove the very handler that OnEnable added, or each re-enabling would add another call
    /// per press.
    /// </summary>
    protected override void OnDisable() => _interface.Actions[Actions.Player]["Backpack"].Started -= OpenByKey;

    private void OpenByKey(InputAction key) => Open();
}
