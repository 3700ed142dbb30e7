using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Localisation;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;

namespace Corvane.Game.UI.Menus;

/// <summary>The title, and the three books behind its first button.</summary>
public sealed class MainMenuUI : Component
{
    public Button? loadStateBtn;
    public Button? settingsBtn;
    public Button? exitBtn;

    /// <summary>Looks for the cloud folder again; it shows only while there is none.</summary>
    public Button? signInBtn;
    public Button? newGameBtn;
    public Button? loadGameBtn;
    public Button? backToMainBtn;

    /// <summary>The slot list.</summary>
    public SceneObject? loadStateContent;

    /// <summary>The title itself.</summary>
    public Canvas? mainStateContent;

    public List<SaveSlotUI?> saveSlots = [];

    public Label? signInStatusText;

    /// <summary>How far the game that was saved last has come.</summary>
    public Label? chapterText;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private CloudSaves _cloud = null!;

    private int _selectedSlot = 1;
    private Control? _lastFocused;
    private bool _wasSignedIn;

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
        signInBtn?.Clicked.Add(OnSignInClicked);
        ShowChapter(Host.Texts.Language);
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
        loadStateContent?.SetActive(true);
        InitializeSaveSlots();
        saveSlots[_selectedSlot - 1]?.slotButton?.Focus();
    }

    public void OnSlotSelected(SaveSlotUI slot)
    {
        if (slot.IsSelected && _interface.IsFocusSeen)
        {
            // Whoever went to this book with the keys has chosen it already.
            (loadGameBtn is { Object.ActiveSelf: true } ? loadGameBtn : newGameBtn)?.Click();
            return;
        }

        Select(slot);

        // What the player most likely wants next lies under the same key.
        (loadGameBtn is { Object.ActiveSelf: true } ? loadGameBtn : newGameBtn)?.Focus();
    }

    public void NewGame()
    {
        _saves.SetSelectedSlot(_selectedSlot);
        SlotState state = _saves.GetSlotState(_selectedSlot);
        if (state == SlotState.Empty)
        {
            StartAfresh();
            return;
        }

        _uiRegistry.ShowConfirmation(Host.Texts.Get(state == SlotState.Damaged ? "CONFIRM_NEW_GAME_DAMAGED" : "CONFIRM_NEW_GAME"), () =>
        {
            _saves.DeleteSave(_selectedSlot);

            // What could not be deleted is still to be played; the player was told why.
            if (_saves.GetSlotState(_selectedSlot) == SlotState.Empty)
            {
                _game.StartGame();
            }
        }, null);
    }

    public void LoadGame()
    {
        _saves.SetSelectedSlot(_selectedSlot);
        if (saveSlots.Find(slot => slot?.SlotIndex == _selectedSlot) is { HasSaveData: false } busy && _saves.GetSlotState(_selectedSlot) is not SlotState.Empty)
        {
            // Tried again: first the player sees what is in it.
            _saves.Read(_selectedSlot);
            busy.Refresh();
            OfferWhatFits(busy);
        }
        else if (_saves.HasSave(_selectedSlot))
        {
            _game.StartGame();
        }
        else
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("SAVES_NONE_HERE"), null);
        }
    }

    public void ExitGame() => Host.Quit();

    public async void OnSignInClicked() => await SignIn();

    public void UpdateSignInStatus()
    {
        bool isSignedIn = _cloud.IsAuthenticated;

        // Whoever has no second computer never has to think of it; what is wrong is said.
        signInStatusText?.Object.SetActive(!isSignedIn);
        signInStatusText?.Bind("GPGS_NOT_SIGNED_IN");
        signInBtn?.Object.SetActive(!isSignedIn);
        _wasSignedIn = isSignedIn;
    }

    protected override void OnEnable()
    {
        _uiRegistry.ShowPlayerHUD(false);
        SetMainMenuState();
        UpdateSignInStatus();
        Host.Texts.LanguageChanged += ShowChapter;
    }

    protected override void OnDisable()
    {
        Host.Texts.LanguageChanged -= ShowChapter;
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
        // The street behind the title shows the hour.
        _interface.BackdropMoment = (int)_time.CurrentTime;

        if (_cloud.IsAuthenticated != _wasSignedIn)
        {
            UpdateSignInStatus();
        }

        // With keys the book under the frame is the one that is meant; a second press would be for nothing.
        if (!IsInLoadState || !_interface.IsFocusSeen || _interface.Focused == _lastFocused)
        {
            return;
        }

        _lastFocused = _interface.Focused;
        foreach (SaveSlotUI? slot in saveSlots)
        {
            if (slot != null && slot.slotButton == _lastFocused && !slot.IsSelected)
            {
                Select(slot);
            }
        }
    }

    private void OpenSettings() => _screens.Open(Screens.Settings);

    /// <summary>While the cloud can't be reached, a newer game there would go unnoticed.</summary>
    private void StartAfresh()
    {
        if (!_cloud.IsAuthenticated)
        {
            _uiRegistry.ShowConfirmation(Host.Texts.Get("CONFIRM_NEW_GAME_NOT_SIGNED_IN"), SignInAndTryAgain, () => _game.StartGame());
        }
        else
        {
            _game.StartGame();
        }
    }

    private async void SignInAndTryAgain()
    {
        if (await SignIn())
        {
            NewGame();
        }
    }

    private async Task<bool> SignIn()
    {
        if (!_cloud.Authenticate())
        {
            _uiRegistry.ShowMessageDialog(Host.Texts.Get("SIGN_IN_FAILED"), null);
            return false;
        }

        await (_saves.SyncFromCloudAsync() ?? Task.CompletedTask);
        UpdateSignInStatus();
        return true;
    }

    private void ShowChapter(int language)
    {
        SaveData? latest = LatestSlot() is > 0 and var slot ? _saves.GetSaveData(slot) : null;
        if (chapterText != null)
        {
            string key = $"CHAPTER_{latest?.Profile.currentChapter}";
            string title = latest == null ? "" : Host.Texts.Get(key);
            chapterText.Text = latest == null || Texts.IsMissing(title, key) ? "" : Host.Texts.Get("MENU_CHAPTER", values: [latest.Profile.currentChapter, title]);
        }
    }

    /// <summary>The book that was written last, in which most people go on; 0 if all are empty.</summary>
    private int LatestSlot()
    {
        (int latest, string? written) = (0, null);
        for (int slot = 1; slot <= saveSlots.Count; slot++)
        {
            if (_saves.HasSave(slot) && _saves.GetSaveData(slot) is { } saved && string.CompareOrdinal(saved.Daily.saveTimestamp, written) > 0)
            {
                (latest, written) = (slot, saved.Daily.saveTimestamp);
            }
        }

        return latest;
    }

    private void InitializeSaveSlots()
    {
        _selectedSlot = Math.Max(1, LatestSlot());
        for (int i = 0; i < saveSlots.Count; i++)
        {
            if (saveSlots[i] is { } slot)
            {
                slot.OnSlotSelected -= OnSlotSelected;
                slot.OnSlotSelected += OnSlotSelected;
                bool hasData = _saves.HasSave(i + 1);
                slot.Initialize(hasData ? _saves.GetSaveData(i + 1) : null, hasData);
                slot.SetSelected(i + 1 == _selectedSlot);
                if (slot.IsSelected)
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
        _saves.SetSelectedSlot(_selectedSlot);
        OfferWhatFits(chosen);
    }

    /// <summary>An empty book can only be begun; in a filled one most people go on; one that can't be opened now is tried again.</summary>
    private void OfferWhatFits(SaveSlotUI chosen)
    {
        bool isBusy = !chosen.HasSaveData && _saves.GetSlotState(chosen.SlotIndex) == SlotState.Busy;
        loadGameBtn?.Object.SetActive(chosen.HasSaveData || isBusy);
        loadGameBtn?.Transform.Find("Caption")?.Object.Get<Label>()?.Bind(isBusy ? "SAVES_TRY_AGAIN" : "SAVES_CONTINUE");
        newGameBtn?.Object.SetActive(!isBusy);
        if (newGameBtn?.Get<Plate>() is { } plate)
        {
            plate.Look = chosen.HasSaveData ? Look.Plain : Look.Main;
        }
    }

    private void ClearButtons()
    {
        foreach (Button? button in (ReadOnlySpan<Button?>)[loadStateBtn, settingsBtn, exitBtn, signInBtn, newGameBtn, loadGameBtn, backToMainBtn])
        {
            button?.Clicked.Clear();
        }
    }
}
