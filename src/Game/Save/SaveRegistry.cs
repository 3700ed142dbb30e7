/*
 * Lets the game call the save system before one is registered. Each call goes to Service when
 * there is one; without it, commands do nothing and questions get a neutral answer or the caller's
 * fallback. Only the reload event lives here, so subscribers stay attached to this object and not
 * to the service behind it.
 */
using Corvane.Game.Core;

namespace Corvane.Game.Save;

/// <summary>Stands before the save system: slot 1 and the callers' own defaults while there is none.</summary>
public sealed class SaveRegistry : Registry<ISaveService>, ISaveService
{
    /// <summary>
    /// Raised when another game takes the place of the last one, loaded or new: whoever keeps something of a slot
    /// outside its record reads it again.
    /// </summary>
    public event Action? OnReloadFromSave;

    public bool IsSavingDisabled => Service?.IsSavingDisabled ?? false;

    /// <summary>
    /// Handlers run one after another on the calling thread. One that throws stops those after it,
    /// and its exception reaches the caller.
    /// </summary>
    public void NotifyReloadFromSave() => OnReloadFromSave?.Invoke();

    public void LeaveGame() => Service?.LeaveGame();

    public void Initialize() => Service?.Initialize();

    /// <summary>
    /// A completed task stands in for the missing one, because awaiting null would throw.
    /// </summary>
    public Task SyncFromCloudAsync() => Service?.SyncFromCloudAsync() ?? Task.CompletedTask;

    public void SaveGame() => Service?.SaveGame();

    /// <summary>
    /// Without a service the default result has IsSaved false and ReasonKey null, so a caller that
    /// shows the reason must allow for there being none.
    /// </summary>
    public Task<SaveResult> SaveGameAsync(int slot) => Service?.SaveGameAsync(slot) ?? Task.FromResult(default(SaveResult));

    public void LoadGame() => Service?.LoadGame();

    public Task<bool> LoadGameAsync() => Service?.LoadGameAsync() ?? Task.FromResult(false);

    public void DeleteSave() => Service?.DeleteSave();

    public void ResetForNewGame() => Service?.ResetForNewGame();

    public bool HasSave() => Service?.HasSave() ?? false;

    /// <summary>
    /// Null can mean either that there is no service or that the service returned none; the caller
    /// cannot tell which.
    /// </summary>
    public SaveData? GetSaveData() => Service?.GetSaveData();

    public void ApplyLoadedData() => Service?.ApplyLoadedData();

    public void SetSelectedSlot(int slot) => Service?.SetSelectedSlot(slot);

    /// <summary>
    /// Answers 1 without a service, even after SetSelectedSlot(2), since that call had nowhere to
    /// store its choice.
    /// </summary>
    public int GetSelectedSlot() => Service?.GetSelectedSlot() ?? 1;

    public bool HasSave(int slot) => Service?.HasSave(slot) ?? false;

    public void Read(int slot) => Service?.Read(slot);

    public SlotState GetSlotState(int slot) => Service?.GetSlotState(slot) ?? SlotState.Empty;

    public SaveData? GetSaveData(int slot) => Service?.GetSaveData(slot);

    public void SaveGame(int slot) => Service?.SaveGame(slot);

    public void LoadGame(int slot) => Service?.LoadGame(slot);

    public void DeleteSave(int slot) => Service?.DeleteSave(slot);

    public void UpdateCharacterStats(CharacterStatsData stats) => Service?.UpdateCharacterStats(stats);

    public CharacterStatsData? GetCharacterStats(string characterId) => Service?.GetCharacterStats(characterId);

    public void SetGameFlag(string key, bool value) => Service?.SetGameFlag(key, value);

    /// <summary>
    /// The fallback goes to the service for its own use and is used again here if there is no
    /// service. A stored false is still an answer: with fallback true and a service that returns
    /// false, the result is false.
    /// </summary>
    public bool GetGameFlag(string key, bool fallback = false) => Service?.GetGameFlag(key, fallback) ?? fallback;

    public void SetIntValue(string key, int value) => Service?.SetIntValue(key, value);

    public int GetIntValue(string key, int fallback = 0) => Service?.GetIntValue(key, fallback) ?? fallback;

    public void SetFloatValue(string key, float value) => Service?.SetFloatValue(key, value);

    public float GetFloatValue(string key, float fallback = 0f) => Service?.GetFloatValue(key, fallback) ?? fallback;

    public void SetStringValue(string key, string value) => Service?.SetStringValue(key, value);

    /// <summary>
    /// Unlike the numbers and flags, a string answer can itself be null, and then the fallback
    /// replaces it too, so the result is not null as long as the fallback is not.
    /// </summary>
    public string GetStringValue(string key, string fallback = "") => Service?.GetStringValue(key, fallback) ?? fallback;

    public void AddCollectedItem(string itemId) => Service?.AddCollectedItem(itemId);

    public void RemoveCollectedItem(string itemId) => Service?.RemoveCollectedItem(itemId);

    public void SetEquippedItem(string place, string itemId) => Service?.SetEquippedItem(place, itemId);

    public void SetTutorialCompleted(string tutorialId) => Service?.SetTutorialCompleted(tutorialId);

    public bool IsTutorialCompleted(string tutorialId) => Service?.IsTutorialCompleted(tutorialId) ?? false;

    public void ResetTutorial(string tutorialId) => Service?.ResetTutorial(tutorialId);
}
