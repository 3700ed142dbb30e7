using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Things;

namespace Corvane.Game.UI.Goods;

/// <summary>Opens the backpack by its key, or by its button on the display, which is there as soon as something is in it.</summary>
public sealed class BackpackOpener : Component
{
    public Button? button;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private InventoryManager _inventory = null!;

    public void Open() => Open(!_interface.IsGameCovered);

    private void Open(bool isFree)
    {
        if (isFree && _playerRegistry.IsPlayerReady && !_game.IsLoading && !_game.IsInteractionLocked
            && !_screens.IsOpen(Screens.Backpack))
        {
            _screens.Open(Screens.Backpack);
        }
    }

    protected override void OnWake() => button?.Clicked.Add(Open);

    protected override void OnEnable()
    {
        _interface.Actions[Actions.Player]["Backpack"].Started += OpenByKey;
        _inventory.Changed += ShowButton;
        ShowButton();
    }

    protected override void OnDisable()
    {
        _interface.Actions[Actions.Player]["Backpack"].Started -= OpenByKey;
        _inventory.Changed -= ShowButton;
    }

    private void ShowButton() => button?.Object.SetActive(_inventory.AllItems.Any(_inventory.HasItem));

    /// <summary>A screen that lets the key through makes way by itself.</summary>
    private void OpenByKey(InputAction key) => Open(!_interface.IsGameCovered || _interface.TopScreen!.LiveActions.Contains(key.Name));
}
