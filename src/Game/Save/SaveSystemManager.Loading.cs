using System.Reflection;
using System.Text.Json;
using Corvane.Engine.Storage;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>From the slot files into the records. Of a slot's file and its backup the best whole state wins.</summary>
public sealed partial class SaveSystemManager
{
    private const string IsModularSave = "IsModularSave";

    /// <summary>A load that failed told the player why; saying "empty slot" as well would be wrong.</summary>
    private bool _hasToldFailure;

    /// <summary>A game as a file holds it, and how many of its parts can't be read.</summary>
    private sealed record StoredGame(SaveData Record, int LostParts, bool IsWholeRecord);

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
                LimitValues(slot);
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

        if (_isUnwritten[slot])
        {
            Debug($"The last save of slot {slot} could not be written, so its record is newer than its file.");
            return Task.FromResult(true);
        }

        string file = GetFileNameForSlot(slot);
        _bars[slot] = null;
        try
        {
            return Task.FromResult(Host.Saves.Exists(file) ? Read(slot, file) : HasLegacyJson(slot) ? MigrateLegacyJsonSave(slot) : StartFresh(slot));
        }
        catch (Exception failure)
        {
            bool isBusy = IsBusy(failure);
            Log.Error($"[SaveSystemManager] CRITICAL: Error loading save data (Slot {slot}): {failure.Message}{(isBusy ? "" : "\n" + failure.StackTrace)}");
            _slotSaveData[slot] = new SaveData();
            _slotHasData[slot] = false;
            Bar(slot, isBusy ? SaveTexts.Busy : SaveTexts.Unreadable);
            return Task.FromResult(false);
        }
    }

    /// <summary>Whether a file may be whole although it can't be opened now.</summary>
    private static bool IsBusy(Exception failure) => failure is UnauthorizedAccessException or IOException and not (SaveFileException or FileNotFoundException);

    private bool StartFresh(int slot)
    {
        Debug($"No save file found for slot {slot}, starting fresh");
        _slotSaveData[slot] = new SaveData();
        _slotHasData[slot] = false;
        return false;
    }

    private bool Read(int slot, string file)
    {
        bool isEmpty = false;
        StoredGame? game = ReadGame(file, ref isEmpty);
        if (isEmpty)
        {
            Debug($"The file of slot {slot} holds no game.");
            return StartFresh(slot);
        }

        if (game is not { LostParts: 0 } && Host.Saves.Exists(SaveFiles.BackupOf(file)))
        {
            Log.Warning($"[SaveSystemManager] Save for slot {slot} corrupted or unreadable. Attempting backup restore...");
            StoredGame? backup = ReadGame(SaveFiles.BackupOf(file), ref isEmpty);
            if (backup != null && backup.LostParts < (game?.LostParts ?? int.MaxValue))
            {
                return RestoreBackup(slot, file, backup);
            }
        }

        Take(slot, game ?? throw new SaveFileException(file, "can't be read, and it has no backup that could."));
        if (game.LostParts > 0)
        {
            Log.Error($"[SaveSystemManager] CRITICAL: {game.LostParts} module(s) failed to load for slot {slot}. It is not saved until they can be read.");
            Bar(slot, SaveTexts.PartUnreadable, slot);
        }
        else if (game.IsWholeRecord)
        {
            StoreInModules(slot, file, true);
        }
        else if (!_isGuest)
        {
            Host.Saves.CreateBackup(file);
            Debug($"Session Backup created from successful load (Slot {slot}).");
        }

        return true;
    }

    private bool RestoreBackup(int slot, string file, StoredGame backup)
    {
        Take(slot, backup);
        if (!_isGuest)
        {
            string aside = Host.Saves.SetAside(file);
            Host.Saves.RestoreBackup(file);
            Log.Warning($"[SaveSystemManager] Backup restored for slot {slot}. The damaged file was kept as {aside}.");
        }

        if (backup.LostParts > 0)
        {
            Log.Error($"[SaveSystemManager] CRITICAL: Backup restore for slot {slot} also has {backup.LostParts} corrupt module(s).");
            Bar(slot, SaveTexts.BackupUnreadable, slot);
            return true;
        }

        if (backup.IsWholeRecord)
        {
            StoreInModules(slot, file, false);
        }

        Tell(SaveTexts.BackupRestored, slot);
        return true;
    }

    private void Take(int slot, StoredGame game)
    {
        _slotSaveData[slot] = game.Record;
        _slotHasData[slot] = true;
    }

    /// <summary>Nothing for a damaged file, or for one without a game. One that can't be opened raises.</summary>
    private StoredGame? ReadGame(string file, ref bool isEmpty)
    {
        try
        {
            StoredGame? game = ReadGame(file, Host.Saves.Open(file));
            isEmpty = game == null;
            return game;
        }
        catch (Exception failure) when (!IsBusy(failure))
        {
            Log.Warning($"[SaveSystemManager] {failure.Message}");
            return null;
        }
    }

    /// <summary>Nothing when the content is no game. A part that can't be read is as in a new one.</summary>
    private StoredGame? ReadGame(string file, SaveContent content)
    {
        if (!IsModular(content))
        {
            return content.Has(GameData) ? new StoredGame(FromOlder(content.Load<JsonElement>(GameData).GetRawText()), 0, true) : null;
        }

        var record = new SaveData();
        int lostParts = 0;
        foreach (FieldInfo entry in SaveData.Entries)
        {
            try
            {
                // What came into the game after the file was written is as in a new game.
                if (content.Has(entry.Name) && content.Load(entry.Name, entry.FieldType) is { } value)
                {
                    entry.SetValue(record, value);
                }
            }
            catch (Exception failure)
            {
                Log.Error($"[SaveSystemManager] Failed to load module {entry.Name} from {file}: {failure.Message}");
                lostParts++;
            }
        }

        record.RestoreFromSerialization();
        MigrateSaveData(record);
        return new StoredGame(record, lostParts, false);
    }

    private static bool IsModular(SaveContent content) => content.Has(IsModularSave) && content.Load<bool>(IsModularSave) && content.Has(nameof(SaveData.Profile));

    /// <summary>Saves nothing into a slot until it was read whole, so that its file stays as it is.</summary>
    private void Bar(int slot, string key, params object?[] values)
    {
        _bars[slot] = key;
        _hasToldFailure = true;
        Tell(key, values.Length > 0 ? values : [slot]);
    }
}
