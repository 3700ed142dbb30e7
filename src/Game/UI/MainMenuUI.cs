/*
 * Switches the main menu between its title and its slot list, and starts a game from the chosen
 * slot. Both states draw on the same six buttons: each switch empties all their click lists and
 * then adds only the handlers of the new state. A slot chosen through its own event or by moving
 * the focus ends in Select, which keeps the highlight, _selectedSlot and the save registry in
 * step. NewGame and LoadGame hand the slot to the save registry before the game registry starts
 * the game.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Save;

namespace Corvane.Game.UI;

/// <summary>The title, and the three books behind its first button.</summary>
public sealed class MainMenuUI : Component
{
    public Button? loadStateBtn;
    public Button? settingsBtn;
    public Button? exitBtn;
    public Button? newGameBtn;
    public Button? loadGameBtn;
    public Button? backToMainBtn;

    /// <summary>The slot list.</summary>
    public SceneObject? loadStateContent;

    /// <summary>The title itself.</summary>
    public Canvas? mainStateContent;

    public List<SaveSlotUI?> saveSlots = [];

    [Inject] private UIRegistry? _uiRegistry = null;
    [Inject] private GameRegistry? _gameRegistry = null;
    [Inject] private SaveRegistry? _saveRegistry = null;
    [Inject] private UserInterface? _interface = null;

    /// <summary>
    /// Counts from one, while saveSlots counts from zero: entry 0 belongs to save 1. Select copies
    /// SlotIndex into it, so that has to count from one too.
    /// </summary>
    private int _selectedSlot = 1;
    private Control? _lastFocused;

    public bool IsInLoadState { get; private set; }

    public void SetMainMenuState()
    {
        IsInLoadState = false;
        loadStateContent?.SetActive(false);
        if (mainStateContent != null)
        {
            mainStateContent.Enabled = true;
        }

        ClearButtons();
        loadStateBtn?.Clicked.Add(SetLoadState);
        settingsBtn?.Clicked.Add(OpenSettings);
        exitBtn?.Clicked.Add(ExitGame);
    }

    public void SetLoadState()
    {
        IsInLoadState = true;
        if (mainStateContent != null)
        {
            mainStateContent.Enabled = false;
        }

        ClearButtons();
        newGameBtn?.Clicked.Add(NewGame);
        loadGameBtn?.Clicked.Add(LoadGame);
        backToMainBtn?.Clicked.Add(SetMainMenuState);
        // The slots get their data and selection before the list becomes visible.
        InitializeSaveSlots();
        loadStateContent?.SetActive(true);
    }

    public void OnSlotSelected(SaveSlotUI slot)
    {
        // Has to come before the focus: it switches the load button on or off to suit this slot.
        Select(slot);

        // What the player most likely wants next lies under the same key.
        (slot.HasSaveData ? loadGameBtn : newGameBtn)?.Focus();
    }

    public void NewGame()
    {
        _saveRegistry?.SetSelectedSlot(_selectedSlot);
        // Without a save registry the result is null, which is not true either, so the game starts
        // without a question. Only an existing save needs consent, and it is deleted inside the
        // callback, not before.
        if (_saveRegistry?.HasSave(_selectedSlot) != true)
        {
            _gameRegistry?.StartGame();
            return;
        }

        _uiRegistry?.ShowConfirmation(Host.Texts.Get("CONFIRM_NEW_GAME"), () =>
        {
            _saveRegistry.DeleteSave(_selectedSlot);
            _gameRegistry?.StartGame();
        }, null);
    }

    public void LoadGame()
    {
        if (_saveRegistry == null)
        {
            return;
        }

        _saveRegistry.SetSelectedSlot(_selectedSlot);
        if (_saveRegistry.HasSave(_selectedSlot))
        {
            _gameRegistry?.StartGame();
        }
        else
        {
            _uiRegistry?.ShowMessageDialog(Host.Texts.Get("SAVES_NONE_HERE"), null);
        }
    }

    public void ExitGame() => Host.Quit();

    protected override void OnEnable()
    {
        _uiRegistry?.ShowPlayerHUD(false);
        SetMainMenuState();
    }

    protected override void OnDisable()
    {
        ClearButtons();
        foreach (SaveSlotUI? slot in saveSlots)
        {
            if (slot != null)
            {
                slot.OnSlotSelected -= OnSlotSelected;
            }
        }
    }

    protected override void OnFrame()
    {
        // With keys the book under the frame is the one that is meant; a second press would be for nothing.
        if (!IsInLoadState || _interface is not { IsFocusSeen: true } || _interface.Focused == _lastFocused)
        {
            return;
        }

        // Remembered even when the focus is on no slot. Moving from a slot to the load button
        // therefore leaves the selection as it was.
        _lastFocused = _interface.Focused;
        foreach (SaveSlotUI? slot in saveSlots)
        {
            if (slot != null && slot.slotButton == _lastFocused && !slot.IsSelected)
            {
                Select(slot);
            }
        }
    }

    private void OpenSettings() => _gameRegistry?.OpenSettings();

    private void InitializeSaveSlots()
    {
        _selectedSlot = 1;
        for (int i = 0; i < saveSlots.Count; i++)
        {
            if (saveSlots[i] is { } slot)
            {
                // The list can be opened repeatedly before OnDisable runs. Removing a handler that
                // isn't there does nothing, so exactly one remains and a choice is handled once.
                slot.OnSlotSelected -= OnSlotSelected;
                slot.OnSlotSelected += OnSlotSelected;
                bool hasData = _saveRegistry?.HasSave(i + 1) == true;
                // hasData is true only if the registry exists, which is why the null check can be
                // waived here.
                slot.Initialize(hasData ? _saveRegistry!.GetSaveData(i + 1) : null, hasData);
                // Matches the reset of _selectedSlot to 1. The registry isn't told yet; that
                // happens in Select, NewGame or LoadGame.
                slot.SetSelected(i == 0);
                if (i == 0)
                {
                    OfferWhatFits(slot);
                }
            }
        }
    }

    private void Select(SaveSlotUI chosen)
    {
        foreach (SaveSlotUI? slot in saveSlots)
        {
            slot?.SetSelected(slot == chosen);
        }

        _selectedSlot = chosen.SlotIndex;
        _saveRegistry?.SetSelectedSlot(_selectedSlot);
        OfferWhatFits(chosen);
    }

    /// <summary>An empty book can only be begun; in a filled one most people go on.</summary>
    private void OfferWhatFits(SaveSlotUI chosen)
    {
        loadGameBtn?.Object.SetActive(chosen.HasSaveData);
        if (newGameBtn?.Get<Plate>() is { } plate)
        {
            plate.Look = chosen.HasSaveData ? Look.Plain : Look.Main;
        }
    }

    private void ClearButtons()
    {
        // Empties the whole list of each button, so a handler added from elsewhere goes too, at
        // every switch and on disabling.
        foreach (Button? button in (ReadOnlySpan<Button?>)[loadStateBtn, settingsBtn, exitBtn, newGameBtn, loadGameBtn, backToMainBtn])
        {
            button?.Clicked.Clear();
        }
    }
}
