using System.Reflection;
using Corvane.Engine.Storage;

namespace Corvane.Game.Save;

/// <summary>From the slot files into the records, by way of the backup where a file is damaged.</summary>
public sealed partial class SaveSystemManager
{
    private const string IsModularSave = "IsModularSave";

    /// <summary>A load that failed told the player why; saying "empty slot" as well would be wrong.</summary>
    private bool _hasToldFailure;

    public async void LoadGame() => await LoadGameAsync(_selectedSlot);

    public async void LoadGame(int slot) => await LoadGameAsync(slot);

    public Task<bool> LoadGameAsync() => LoadGameAsync(_selectedSlot);

    /// <summary>Reads a slot and makes it the game that is played.</summary>
    public async Task<bool> LoadGameAsync(int slot)
    {
        if (!IsSlot(slot))
        {
            return false;
        }

        _liveSlot = NoSlot;
        _isLoading = true;
        bool isLoaded = false;
        try
        {
            if (await LoadData(slot))
            {
                _slotDataLoaded[slot] = true;
                Debug($"Game loaded successfully (Slot {slot})");
                PrintSaveData(slot);
                ApplyLoadedData(slot);
                isLoaded = true;
            }
            else
            {
                _slotSaveData[slot] = new SaveData();
                if (!_hasToldFailure)
                {
                    Tell(SaveTexts.SlotEmpty);
                }
            }
        }
        finally
        {
            _isLoading = false;
            SaveWhatWasAsked(isLoaded ? slot : NoSlot);
        }

        return isLoaded;
    }

    /// <summary>Fills a slot's record from its file; false when the slot holds nothing that can be read.</summary>
    public Task<bool> LoadData(int slot)
    {
        _hasToldFailure = false;
        if (slot is < 1 or > SlotCount)
        {
            return Task.FromResult(false);
        }

        string file = GetFileNameForSlot(slot);
        try
        {
            return Task.FromResult(Look(slot) switch
            {
                SlotFile.Save => Read(slot, file),
                SlotFile.WholeRecord => ReadWholeRecord(slot, file, false),
                SlotFile.Unreadable => RestoreBackup(slot, file),
                _ when HasLegacyJson(slot) => MigrateLegacyJsonSave(slot),
                _ => StartFresh(slot),
            });
        }
        catch (Exception failure)
        {
            Log.Error($"[SaveSystemManager] CRITICAL: Error loading save data (Slot {slot}): {failure.Message}\n{failure.StackTrace}");
            _slotSaveData[slot] = new SaveData();
            _slotHasData[slot] = false;
            DisableSaving(SaveTexts.Unreadable);
            return Task.FromResult(false);
        }
    }

    private bool StartFresh(int slot)
    {
        Debug($"No save file found for slot {slot}, starting fresh");
        _slotSaveData[slot] = new SaveData();
        _slotHasData[slot] = false;
        return false;
    }

    private bool Read(int slot, string file)
    {
        int failures = ReadModules(slot, file, "load");
        if (failures == 0)
        {
            Host.Saves.CreateBackup(file);
            Debug($"Session Backup created from successful load (Slot {slot}).");
        }
        else
        {
            Log.Error($"[SaveSystemManager] CRITICAL: {failures} module(s) failed to load for slot {slot}. "
                + "Marking session as corrupted to prevent save overwrite of valid file.");
            DisableSaving(SaveTexts.PartUnreadable, slot);
        }

        return true;
    }

    private bool RestoreBackup(int slot, string file)
    {
        Log.Warning($"[SaveSystemManager] Save for slot {slot} corrupted or unreadable. Attempting backup restore...");
        if (!IsReadable(SaveFiles.BackupOf(file)))
        {
            throw new IOException($"Main save corrupted and backup restoration failed (Slot {slot}).");
        }

        string aside = Host.Saves.SetAside(file);
        Host.Saves.RestoreBackup(file);
        Log.Warning($"[SaveSystemManager] Backup restored for slot {slot}. The damaged file was kept as {aside}.");
        if (Look(slot) == SlotFile.WholeRecord)
        {
            return ReadWholeRecord(slot, file, true);
        }

        int failures = ReadModules(slot, file, "load from the backup");
        if (failures > 0)
        {
            Log.Error($"[SaveSystemManager] CRITICAL: Backup restore for slot {slot} also has {failures} corrupt module(s). "
                + "Save disabled this session to prevent further data loss.");
            DisableSaving(SaveTexts.BackupUnreadable, slot);
        }
        else
        {
            Tell(SaveTexts.BackupRestored, slot);
        }

        return true;
    }

    private bool IsReadable(string file)
    {
        try
        {
            return Host.Saves.HasKey(file, IsModularSave) || Host.Saves.HasKey(file, GameData);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"[SaveSystemManager] {failure.Message}");
            return false;
        }
    }

    /// <summary>Puts a new record together; a module that can't be read leaves its fields as in a new game.</summary>
    private int ReadModules(int slot, string file, string doing)
    {
        var record = new SaveData();
        int failures = 0;
        foreach (FieldInfo entry in SaveData.Entries)
        {
            try
            {
                // What came into the game after the file was written is as in a new game.
                if (Host.Saves.HasKey(file, entry.Name) && Host.Saves.Load(file, entry.Name, entry.FieldType) is { } value)
                {
                    entry.SetValue(record, value);
                }
            }
            catch (Exception failure)
            {
                Log.Error($"[SaveSystemManager] Failed to {doing} module {entry.Name} (Slot {slot}): {failure.Message}");
                failures++;
            }
        }

        record.RestoreFromSerialization();
        MigrateSaveData(record);
        _slotSaveData[slot] = record;
        _slotHasData[slot] = true;
        return failures;
    }

    private void DisableSaving(string key, params object?[] values)
    {
        _isSaveSessionCorrupted = true;
        _hasToldFailure = true;
        Tell(key, values);
    }
}
