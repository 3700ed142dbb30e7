namespace Corvane.Game.Save;

/// <summary>Saving and loading, and typed values by key in the selected slot. Slots are numbered 1 to 3.</summary>
public interface ISaveService
{
    /// <summary>True while the game that is played can't be saved where it came from; the screen shows it all the time.</summary>
    bool IsSavingDisabled { get; }

    void Initialize();

    /// <summary>Brings the slots and their copies in the cloud to the later state of both.</summary>
    Task SyncFromCloudAsync();

    /// <summary>Saves the game that is being played and ends it; from then on nothing of it reaches a slot.</summary>
    void LeaveGame();

    /// <summary>Saves the selected slot, without telling how it went.</summary>
    void SaveGame();

    /// <summary>Saves a slot and tells whether it was written, with the reason where it was not.</summary>
    Task<SaveResult> SaveGameAsync(int slot);

    void LoadGame();

    Task<bool> LoadGameAsync();

    void DeleteSave();

    void ResetForNewGame();

    bool HasSave();

    SaveData? GetSaveData();

    void ApplyLoadedData();

    void SetSelectedSlot(int slot);

    int GetSelectedSlot();

    bool HasSave(int slot);

    /// <summary>Reads a slot's file again, for whoever only wants to look at it.</summary>
    void Read(int slot);

    SlotState GetSlotState(int slot);

    SaveData? GetSaveData(int slot);

    void SaveGame(int slot);

    void LoadGame(int slot);

    void DeleteSave(int slot);

    /// <summary>Keeps how far a character has come; the next save writes it.</summary>
    void UpdateCharacterStats(CharacterStatsData stats);

    /// <summary>How far a character had come when it was last kept.</summary>
    CharacterStatsData? GetCharacterStats(string characterId);

    void SetGameFlag(string key, bool value);

    bool GetGameFlag(string key, bool fallback = false);

    void SetIntValue(string key, int value);

    int GetIntValue(string key, int fallback = 0);

    void SetFloatValue(string key, float value);

    float GetFloatValue(string key, float fallback = 0f);

    void SetStringValue(string key, string value);

    string GetStringValue(string key, string fallback = "");

    void AddCollectedItem(string itemId);

    void RemoveCollectedItem(string itemId);

    /// <summary>Keeps what is worn in a place; an empty id empties the place.</summary>
    void SetEquippedItem(string place, string itemId);

    void SetTutorialCompleted(string tutorialId);

    bool IsTutorialCompleted(string tutorialId);

    void ResetTutorial(string tutorialId);
}
