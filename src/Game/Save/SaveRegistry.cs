using Corvane.Engine;

namespace Corvane.Game.Save;

/// <summary>Stands before the save system: slot 1 and the callers' own defaults while there is none.</summary>
public sealed class SaveRegistry : ISaveService
{
    private ISaveService? _implementation;

    /// <summary>
    /// Raised when another game takes the place of the last one, loaded or new: whoever keeps something of a slot
    /// outside its record reads it again.
    /// </summary>
    public event Action? OnReloadFromSave;

    public bool HasImplementation => _implementation.IsAlive();

    public bool IsSavingDisabled => _implementation?.IsSavingDisabled ?? false;

    public void RegisterImplementation(ISaveService service) => _implementation = service;

    public void NotifyReloadFromSave() => OnReloadFromSave?.Invoke();

    public void LeaveGame() => _implementation?.LeaveGame();

    public void Initialize() => _implementation?.Initialize();

    public Task SyncFromCloudAsync() => _implementation?.SyncFromCloudAsync() ?? Task.CompletedTask;

    public void SaveGame() => _implementation?.SaveGame();

    public Task<SaveResult> SaveGameAsync(int slot) => _implementation?.SaveGameAsync(slot) ?? Task.FromResult(default(SaveResult));

    public void LoadGame() => _implementation?.LoadGame();

    public Task<bool> LoadGameAsync() => _implementation?.LoadGameAsync() ?? Task.FromResult(false);

    public void DeleteSave() => _implementation?.DeleteSave();

    public void ResetForNewGame() => _implementation?.ResetForNewGame();

    public bool HasSave() => _implementation?.HasSave() ?? false;

    public SaveData? GetSaveData() => _implementation?.GetSaveData();

    public void ApplyLoadedData() => _implementation?.ApplyLoadedData();

    public void SetSelectedSlot(int slot) => _implementation?.SetSelectedSlot(slot);

    public int GetSelectedSlot() => _implementation?.GetSelectedSlot() ?? 1;

    public bool HasSave(int slot) => _implementation?.HasSave(slot) ?? false;

    public void Read(int slot) => _implementation?.Read(slot);

    public SlotState GetSlotState(int slot) => _implementation?.GetSlotState(slot) ?? SlotState.Empty;

    public SaveData? GetSaveData(int slot) => _implementation?.GetSaveData(slot);

    public void SaveGame(int slot) => _implementation?.SaveGame(slot);

    public void LoadGame(int slot) => _implementation?.LoadGame(slot);

    public void DeleteSave(int slot) => _implementation?.DeleteSave(slot);

    public void UpdateCharacterStats(CharacterStatsData stats) => _implementation?.UpdateCharacterStats(stats);

    public CharacterStatsData? GetCharacterStats(string characterId) => _implementation?.GetCharacterStats(characterId);

    public void SetGameFlag(string key, bool value) => _implementation?.SetGameFlag(key, value);

    public bool GetGameFlag(string key, bool fallback = false) => _implementation?.GetGameFlag(key, fallback) ?? fallback;

    public void SetIntValue(string key, int value) => _implementation?.SetIntValue(key, value);

    public int GetIntValue(string key, int fallback = 0) => _implementation?.GetIntValue(key, fallback) ?? fallback;

    public void SetFloatValue(string key, float value) => _implementation?.SetFloatValue(key, value);

    public float GetFloatValue(string key, float fallback = 0f) => _implementation?.GetFloatValue(key, fallback) ?? fallback;

    public void SetStringValue(string key, string value) => _implementation?.SetStringValue(key, value);

    public string GetStringValue(string key, string fallback = "") => _implementation?.GetStringValue(key, fallback) ?? fallback;

    public void AddCollectedItem(string itemId) => _implementation?.AddCollectedItem(itemId);

    public void RemoveCollectedItem(string itemId) => _implementation?.RemoveCollectedItem(itemId);

    public void SetTutorialCompleted(string tutorialId) => _implementation?.SetTutorialCompleted(tutorialId);

    public bool IsTutorialCompleted(string tutorialId) => _implementation?.IsTutorialCompleted(tutorialId) ?? false;

    public void ResetTutorial(string tutorialId) => _implementation?.ResetTutorial(tutorialId);
}
