using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Storage;
using Corvane.Game.Characters;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.UI;

namespace Corvane.Game.Save;

/// <summary>
/// Keeps the records of the three slots. One slot at most is live: the game being played. Only that one ever takes over
/// the state of the game, so nothing that happens in the menu can reach a saved game.
/// </summary>
public sealed partial class SaveSystemManager : Component, ISaveService, IChecked
{
    private const int SlotCount = 3;
    private const int NoSlot = 0;

    public bool debugLogging = true;

    /// <summary>By slot number; nothing lies at 0.</summary>
    private readonly SaveData[] _slotSaveData = [null!, new(), new(), new()];
    private readonly bool[] _slotHasData = new bool[SlotCount + 1];
    private readonly bool[] _slotDataLoaded = new bool[SlotCount + 1];

    [Inject] private SaveRegistry _saveRegistry = null!;
    [Inject] private GameRegistry _gameRegistry = null!;
    [Inject] private SettingsRegistry _settingsRegistry = null!;
    [Inject] private MoneyRegistry _moneyRegistry = null!;
    [Inject] private TimeRegistry _timeRegistry = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private ICharacterService _characterService = null!;
    [Inject] private CloudSaves _cloud = null!;

    private int _selectedSlot = 1;
    private int _liveSlot = NoSlot;
    private bool _isInitialized;
    private bool _isSaveSessionCorrupted;

    public bool IsSavingDisabled => _isSaveSessionCorrupted;

    /// <summary>The slot of the game being played; 0 in the menu.</summary>
    public int LiveSlot => _liveSlot;

    public static string GetFileNameForSlot(int slot) => (slot is 2 or 3 ? $"SaveFile_{slot}" : "SaveFile") + SaveFiles.Ending;

    public string GetSlotFilePath(int slot) => Host.Saves.PathOf(GetFileNameForSlot(slot));

    public async void Initialize() => await InitializeAsync();

    /// <summary>Reads every slot that has a file; nothing is applied until a game is started.</summary>
    public async Task InitializeAsync()
    {
        Log.Info("[SaveSystemManager] Reading the saved games...");
        Rehearse();
        MigrateSavesToEncrypted();
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            if ((Look(slot) != SlotFile.None || HasLegacyJson(slot)) && await LoadData(slot))
            {
                _slotDataLoaded[slot] = true;
            }
        }

        _isInitialized = true;
        Log.Info($"[SaveSystemManager] Initialization complete. Saved games lie in {Host.Saves.Folder}, the first is {GetFileNameForSlot(1)}.");
    }

    public void SetSelectedSlot(int slot)
    {
        if (IsSlot(slot))
        {
            _selectedSlot = slot;
        }
    }

    public int GetSelectedSlot() => _selectedSlot;

    public bool HasSave() => HasSave(_selectedSlot);

    public bool HasSave(int slot) => slot is >= 1 and <= SlotCount && (Look(slot) is SlotFile.Save or SlotFile.WholeRecord || HasLegacyJson(slot));

    public bool IsDamaged(int slot) => slot is >= 1 and <= SlotCount && Look(slot) == SlotFile.Unreadable;

    public SaveData? GetSaveData() => GetSaveData(_selectedSlot);

    public SaveData? GetSaveData(int slot)
    {
        if (slot is < 1 or > SlotCount)
        {
            return null;
        }

        if (_isInitialized || _slotDataLoaded[slot])
        {
            return _slotSaveData[slot];
        }

        Log.Warning($"[SaveSystemManager] GetSaveData(slot {slot}) called before data loaded. Wait for the initialization.");
        return null;
    }

    /// <summary>Lets the content check know which texts this class shows.</summary>
    public void Check(IContentCheck check)
    {
        foreach (string key in SaveTexts.All)
        {
            check.NeedText(key);
        }
    }

    protected override void OnWake()
    {
        if (_saveRegistry.IsRegistered)
        {
            Object.Destroy();
            return;
        }

        _saveRegistry.RegisterImplementation(this);
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            _slotHasData[slot] = HasSave(slot);
        }

        Host.Quitting += SaveBeforeTheEnd;
        Host.SuspendedChanged += WriteBeforeSleep;
        Host.FinishBeforeQuit(() => _asked.Count > 0 || _writing > 0);
    }

    protected override void OnDestroy()
    {
        Host.Quitting -= SaveBeforeTheEnd;
        Host.SuspendedChanged -= WriteBeforeSleep;
    }

    private enum SlotFile
    {
        None,
        Save,
        WholeRecord,
        Unreadable,
    }

    private SlotFile Look(int slot)
    {
        string file = GetFileNameForSlot(slot);
        try
        {
            if (!Host.Saves.Exists(file))
            {
                return SlotFile.None;
            }

            if (Host.Saves.HasKey(file, IsModularSave) && Host.Saves.Load<bool>(file, IsModularSave))
            {
                return SlotFile.Save;
            }

            if (Host.Saves.HasKey(file, GameData))
            {
                return SlotFile.WholeRecord;
            }

            Debug($"HasSave(slot {slot}): the file exists but holds no game. Treating as no save.");
            return SlotFile.None;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"[SaveSystemManager] HasSave(slot {slot}): {failure.Message}");
            return SlotFile.Unreadable;
        }
    }

    private bool IsSlot(int slot)
    {
        if (slot is >= 1 and <= SlotCount)
        {
            return true;
        }

        Log.Warning($"[SaveSystemManager] Invalid slot number: {slot}. Must be 1-3.");
        return false;
    }

    private void Debug(string text)
    {
        if (debugLogging)
        {
            Log.Info("[SaveSystemManager] " + text);
        }
    }

    private void Tell(string key, params object?[] values) => _uiRegistry.ShowMessageDialog(Host.Texts.Get(key, values: values), null);
}
