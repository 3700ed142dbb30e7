using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Storage;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Friends;
using Corvane.Game.Kit;
using Corvane.Game.Save.Records;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Save;

/// <summary>
/// Keeps the records of the three slots. One slot at most is live: the game being played. Only that one ever takes over
/// the state of the game, so nothing that happens in the menu can reach a saved game.
/// </summary>
public sealed partial class SaveSystemManager : Component, IChecked
{
    internal const int SlotCount = 3;
    private const int NoSlot = 0;

    public bool debugLogging = true;

    /// <summary>By slot number; nothing lies at 0.</summary>
    private readonly SaveData[] _slotSaveData = [null!, new(), new(), new()];
    private readonly bool[] _slotHasData = new bool[SlotCount + 1];
    private readonly bool[] _slotDataLoaded = new bool[SlotCount + 1];

    [Inject] private GameManager _game = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private CharacterManager _characters = null!;
    [Inject] private CloudSaves _cloud = null!;
    [Inject] private StyleMasteryService _styles = null!;
    [Inject] private AdsManager _ads = null!;

    /// <summary>Why nothing is saved into a slot.</summary>
    private readonly string?[] _bars = new string?[SlotCount + 1];

    /// <summary>Whether a slot's record holds more than its file, since the last write failed.</summary>
    private readonly bool[] _isUnwritten = new bool[SlotCount + 1];

    private int _selectedSlot = 1;
    private int _liveSlot = NoSlot;
    private bool _isInitialized;
    private FolderClaim? _claim;

    /// <summary>Another game runs on the same folder, or nothing can be written there; this one writes nothing.</summary>
    private bool _isGuest;

    private string GuestReason => _claim == null ? SaveTexts.InUseReason : SaveTexts.ReadOnlyReason;

    /// <summary>
    /// Raised when another game takes the place of the last one, loaded or new: whoever keeps something of a slot
    /// outside its record reads it again.
    /// </summary>
    public event Action? OnReloadFromSave;

    /// <summary>Raised when the player goes back to the menu: what belongs to his game alone isn't shown any more.</summary>
    public event Action? OnGameLeft;

    /// <summary>True while the game that is played can't be saved where it came from; the screen shows it all the time.</summary>
    public bool IsSavingDisabled => _isGuest || _bars[_liveSlot] != null;

    /// <summary>Whether the slots were looked through; before that nobody knows what is in them.</summary>
    public bool IsInitialized => _isInitialized;

    /// <summary>The slot of the game being played; 0 in the menu.</summary>
    public int LiveSlot => _liveSlot;

    /// <summary>Whether what happens now happens in the player's game, and not while it is put in force.</summary>
    public bool IsGameRunning => _liveSlot != NoSlot && !_isLoading && !_isResetting;

    public static string GetFileNameForSlot(int slot) => (slot is 2 or 3 ? $"SaveFile_{slot}" : "SaveFile") + SaveFiles.Ending;

    public string GetSlotFilePath(int slot) => Host.Saves.PathOf(GetFileNameForSlot(slot));

    public async void Initialize() => await InitializeAsync();

    /// <summary>Reads every slot that has a file; nothing is applied until a game is started.</summary>
    public async Task InitializeAsync()
    {
        Log.Info("[SaveSystemManager] Reading the saved games...");
        Rehearse();
        ClaimFolder();
        if (!_isGuest)
        {
            MigrateSavesToEncrypted();
        }

        for (int slot = 1; slot <= SlotCount; slot++)
        {
            if (GetSlotState(slot) != SlotState.Empty && await LoadData(slot))
            {
                _slotDataLoaded[slot] = true;
            }
        }

        _isInitialized = true;
        Log.Info($"[SaveSystemManager] Initialization complete. Saved games lie in {Host.Saves.Folder}, the first is {GetFileNameForSlot(1)}.");
    }

    public void NotifyReloadFromSave() => OnReloadFromSave?.Invoke();

    public void SetSelectedSlot(int slot)
    {
        if (IsSlot(slot))
        {
            _selectedSlot = slot;
        }
    }

    public int GetSelectedSlot() => _selectedSlot;

    public bool HasSave() => HasSave(_selectedSlot);

    public bool HasSave(int slot) => GetSlotState(slot) == SlotState.Filled;

    public SlotState GetSlotState(int slot)
    {
        if (slot is < 1 or > SlotCount)
        {
            return SlotState.Empty;
        }

        string file = GetFileNameForSlot(slot);
        return _isUnwritten[slot] ? SlotState.Filled
            : Host.Saves.Exists(file) ? StateOf(file) is SlotState.Damaged && StateOf(SaveFiles.BackupOf(file)) is SlotState.Filled ? SlotState.Filled : StateOf(file)
            : HasLegacyJson(slot) ? StateOf(() => FromOlder(File.ReadAllText(LegacySaveFilePath)) != null)
            : SlotState.Empty;
    }

    /// <summary>Reads a slot's file again, for whoever only wants to look at it.</summary>
    public void Read(int slot)
    {
        if (slot != _liveSlot && slot is >= 1 and <= SlotCount)
        {
            _slotDataLoaded[slot] = LoadData(slot).Result;
        }
    }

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
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            _slotHasData[slot] = HasSave(slot);
        }

        _notices.Started += SaveBeforeTalk;
        Host.Quitting += SaveBeforeTheEnd;
        Host.SuspendedChanged += WriteBeforeSleep;
        Host.FinishBeforeQuit(() => _asked.Count > 0 || _writing > 0 || _asksBeforeTheEnd);
    }

    protected override void OnFrame()
    {
        if (_liveSlot != NoSlot)
        {
            _slotSaveData[_liveSlot].Profile.playedSeconds += Time.FrameTime;
            SaveUnasked();
        }
    }

    protected override void OnDestroy()
    {
        _notices.Started -= SaveBeforeTalk;
        Host.Quitting -= SaveBeforeTheEnd;
        Host.SuspendedChanged -= WriteBeforeSleep;
        _claim?.Dispose();
    }

    private SlotState StateOf(string file) => StateOf(() => Host.Saves.Open(file) is var content && (IsModular(content) || content.Has(GameData)));

    private SlotState StateOf(Func<bool> holdsGame)
    {
        try
        {
            return holdsGame() ? SlotState.Filled : SlotState.Empty;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Debug(failure.Message);
            return IsBusy(failure) ? SlotState.Busy : SlotState.Damaged;
        }
    }

    /// <summary>Two games that save into one folder would overwrite each other. Whoever can't save at all knows it before he plays.</summary>
    private void ClaimFolder()
    {
        _claim ??= FolderClaim.Take(Host.Saves.Folder);
        _isGuest = _claim is not { IsWritable: true };
        if (_isGuest)
        {
            Log.Warning($"[SaveSystemManager] {(_claim == null ? "Another game runs on" : "Nothing can be written to")} {Host.Saves.Folder}; this one saves nothing.");
            _uiRegistry.ShowConfirmation(Host.Texts.Get(_claim == null ? SaveTexts.InUse : SaveTexts.ReadOnly, values: [Host.Saves.Folder]), null, Host.Quit);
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
