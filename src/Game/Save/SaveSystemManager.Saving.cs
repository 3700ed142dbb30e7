using System.Collections;
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>From the game into the slot files. However often a save is asked for in one frame, it is one write.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>Writes of this frame by slot, with everybody who waits for them.</summary>
    private readonly Dictionary<int, TaskCompletionSource<SaveResult>> _asked = [];

    /// <summary>Saves asked for while a slot is read and applied; they run after it.</summary>
    private readonly List<(int Slot, TaskCompletionSource<SaveResult> Answer)> _askedWhileLoading = [];

    private bool _isLoading;
    private bool _isResetting;
    private int _writing;
    private long _saveVersionCounter;
    private bool _asksBeforeTheEnd;

    /// <summary>Saves the selected slot, without telling how it went.</summary>
    public void SaveGame() => SaveGame(_liveSlot != NoSlot ? _liveSlot : _selectedSlot);

    public void SaveGame(int slot) => SaveGameAsync(slot);

    /// <summary>Saves a slot and tells whether it was written, with the reason where it was not.</summary>
    public Task<SaveResult> SaveGameAsync(int slot)
    {
        if (WhyNot(slot) is { } reason)
        {
            return Task.FromResult(new SaveResult(false, reason));
        }

        if (_isLoading)
        {
            var later = new TaskCompletionSource<SaveResult>();
            _askedWhileLoading.Add((slot, later));
            return later.Task;
        }

        try
        {
            if (_liveSlot != NoSlot && slot != _liveSlot)
            {
                TakeOver(slot);
            }

            if (slot == _liveSlot)
            {
                GatherState(slot);
                (_isSaveDue, UnsavedSeconds) = (false, 0.0);
                Stamp(_slotSaveData[slot]);
                PrintSaveData(slot);
            }
        }
        catch (Exception failure)
        {
            Log.Error($"[SaveSystemManager] Update*Values threw during SaveGame(slot {slot}): {failure.Message}\n{failure.StackTrace}\n"
                + "Aborting save to prevent partial state on disk.");
            return Task.FromResult(new SaveResult(false, SaveTexts.Failed));
        }

        return WriteAtEndOfFrame(slot);
    }

    /// <summary>Saves the game that is being played and ends it; from then on nothing of it reaches a slot.</summary>
    public void LeaveGame()
    {
        if (_liveSlot != NoSlot)
        {
            SaveGame(_liveSlot);
            _liveSlot = NoSlot;
            OnGameLeft?.Invoke();
        }
    }

    public void DeleteSave() => DeleteSave(_selectedSlot);

    /// <summary>The backup stays. A file that can't be read is only moved aside: somebody may still get the game out of it.</summary>
    public void DeleteSave(int slot)
    {
        if (!IsSlot(slot))
        {
            return;
        }

        SlotState found = GetSlotState(slot);
        if (_isGuest || found == SlotState.Busy)
        {
            Tell(_isGuest ? GuestReason : SaveTexts.Busy, slot);
            return;
        }

        string file = GetFileNameForSlot(slot);
        bool exists = Host.Saves.Exists(file), isLegacy = HasLegacyJson(slot);
        ResetForNewGame(slot);
        _liveSlot = NoSlot;
        _bars[slot] = null;
        if (exists && found == SlotState.Damaged)
        {
            Host.Saves.SetAside(file);
        }
        else if (exists)
        {
            Host.Saves.Delete(file);
        }

        if (isLegacy && !exists && found == SlotState.Damaged)
        {
            File.Move(LegacySaveFilePath, LegacySaveFilePath + ".damaged", true);
        }
        else if (isLegacy)
        {
            File.Delete(LegacySaveFilePath);
        }

        if (exists || isLegacy)
        {
            Debug($"Save file(s) deleted (Slot {slot})");
        }
        else
        {
            Log.Warning($"[SaveSystemManager] No save file to delete (Slot {slot})");
        }
    }

    private string? WhyNot(int slot)
    {
        if (!IsSlot(slot))
        {
            return SaveTexts.Failed;
        }

        if (!_isInitialized)
        {
            Log.Warning($"[SaveSystemManager] SaveGame() called before Initialize() completed. Skipping save to prevent data loss. (Slot {slot})");
            return SaveTexts.NotReady;
        }

        if (_isGuest || _bars[slot] != null)
        {
            Log.Warning($"[SaveSystemManager] SaveGame() intercepted! {(_isGuest ? "Nothing is saved in this run" : $"Slot {slot} was not read whole ({_bars[slot]})")}, "
                + "so its file stays as it is.");
            return _isGuest ? GuestReason : SaveTexts.Disabled;
        }

        // Before a game is played there is nothing to put into an empty slot.
        return _isResetting || (_liveSlot == NoSlot && !_isLoading && !_slotHasData[slot] && !_isUnwritten[slot]) ? SaveTexts.NotReady : null;
    }

    /// <summary>A save is later than the one that it goes on from, even if a clock went wrong in between.</summary>
    private void Stamp(SaveData record)
    {
        DateTime now = Host.Calendar.UtcNow;
        if (record.Profile.lastSaveDate != null && SavedAt(record) is { Year: < 9999 } before && before >= now)
        {
            now = before.AddSeconds(1);
        }

        record.Daily.saveTimestamp = now.ToString(SaveData.TimestampFormat, CultureInfo.InvariantCulture);
        record.Profile.lastSaveDate = Host.Calendar.LocalNow.ToString("dd MMM yyyy, HH:mm", CultureInfo.InvariantCulture);
    }

    /// <summary>How long ago the game that is played was saved last.</summary>
    public double HoursSinceSaved => GetSaveData() is { Profile.lastSaveDate: not null } record && SavedAt(record) is { } time ? (Host.Calendar.UtcNow - time).TotalHours : 0.0;

    private static DateTime? SavedAt(SaveData record) =>
        DateTime.TryParseExact(record.Daily.saveTimestamp, SaveData.TimestampFormat, CultureInfo.InvariantCulture,
            DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal, out DateTime time) ? time : null;

    /// <summary>Goes on with the running game in another slot, with all that its record holds.</summary>
    private void TakeOver(int slot)
    {
        SaveData live = _slotSaveData[_liveSlot];
        live.PrepareForSerialization();
        _slotSaveData[slot] = new Serializer(Log).Copy(live);
        _slotSaveData[slot].RestoreFromSerialization();
        _slotDataLoaded[slot] = true;
        _liveSlot = slot;
        _selectedSlot = slot;
    }

    private Task<SaveResult> WriteAtEndOfFrame(int slot)
    {
        if (!_asked.TryGetValue(slot, out TaskCompletionSource<SaveResult>? write))
        {
            write = new TaskCompletionSource<SaveResult>();
            _asked.Add(slot, write);
            if (_asked.Count == 1)
            {
                // The object may be switched off meanwhile; a save that was asked for is written all the same.
                Host.Routines.Run(Host, WriteAsked());
            }
        }

        return write.Task;
    }

    private IEnumerator WriteAsked()
    {
        yield return Wait.EndOfFrame;
        WriteNow();
    }

    private void WriteNow()
    {
        foreach ((int slot, TaskCompletionSource<SaveResult> write) in _asked.ToArray())
        {
            _asked.Remove(slot);
            Write(slot, write);
        }
    }

    private async void Write(int slot, TaskCompletionSource<SaveResult> write)
    {
        long version = ++_saveVersionCounter;
        SaveData record = _slotSaveData[slot];
        string? savedAt = record.Daily.saveTimestamp;
        _writing++;
        try
        {
            await WriteRecord(slot);
            if (_slotSaveData[slot] == record)
            {
                _slotHasData[slot] = true;
                _isUnwritten[slot] = false;
            }

            Debug($"Data saved (Slot {slot}, version {version})");
            _ = _cloud.UploadSlotAsync(slot, GetFileNameForSlot(slot), savedAt);
            write.SetResult(SaveResult.Saved);
        }
        catch (Exception failure)
        {
            Log.Error($"[SaveSystemManager] Error saving data (Slot {slot}): {failure.Message}\n{failure.StackTrace}");
            _isUnwritten[slot] |= _slotSaveData[slot] == record;
            if (Host.IsQuitting)
            {
                AskBeforeTheEnd();
            }
            else
            {
                Tell(SaveTexts.Failed);
            }

            write.SetResult(new SaveResult(false, SaveTexts.Failed));
        }
        finally
        {
            _writing--;
        }
    }

    /// <summary>Writes a slot's record as it is now.</summary>
    private async Task WriteRecord(int slot)
    {
        SaveData record = _slotSaveData[slot];
        string file = GetFileNameForSlot(slot);
        SaveEntry[] entries = EntriesOf(record);
        try
        {
            await Host.Saves.Save(file, entries);
        }
        catch (SaveFileException damage)
        {
            // The file was damaged while the game ran; what is in memory is whole.
            Log.Warning($"[SaveSystemManager] {damage.Message} It was kept as {Host.Saves.SetAside(file)}.");
            await Host.Saves.Save(file, entries);
        }
    }

    private static SaveEntry[] EntriesOf(SaveData record)
    {
        record.PrepareForSerialization();
        return [.. SaveData.Entries.Select(entry => new SaveEntry(entry.Name, entry.GetValue(record), entry.FieldType)), SaveEntry.Of(IsModularSave, true)];
    }

    /// <summary>The first save of a run takes long, since much code is new to it. Done once for nothing, beside the game, it holds up no frame.</summary>
    private static void Rehearse() => Task.Run(static () =>
    {
        var serializer = new Serializer();
        Array.ForEach(EntriesOf(new SaveData()), entry => serializer.ToBytes(entry.Value, entry.Type));
    });

    private void SaveWhatWasAsked(int loadedSlot)
    {
        (int Slot, TaskCompletionSource<SaveResult> Answer)[] asked = [.. _askedWhileLoading];
        _askedWhileLoading.Clear();
        foreach ((int slot, TaskCompletionSource<SaveResult> answer) in asked)
        {
            if (slot == loadedSlot)
            {
                PassOn(SaveGameAsync(slot), answer);
            }
            else
            {
                answer.SetResult(new SaveResult(false, SaveTexts.NotReady));
            }
        }
    }

    private static async void PassOn(Task<SaveResult> save, TaskCompletionSource<SaveResult> answer) => answer.SetResult(await save);

    /// <summary>A write of the game that was in the slot before must not land after its end.</summary>
    private void DropAsked(int slot)
    {
        if (_asked.Remove(slot, out TaskCompletionSource<SaveResult>? write))
        {
            write.SetResult(new SaveResult(false, SaveTexts.NotReady));
        }
    }

    private void SaveBeforeTheEnd()
    {
        if (_liveSlot != NoSlot && !_isLoading)
        {
            SaveGame(_liveSlot);
        }

        WriteTheUnwritten();
    }

    private void WriteTheUnwritten()
    {
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            if (_isUnwritten[slot] && _bars[slot] == null)
            {
                WriteAtEndOfFrame(slot);
            }
        }
    }

    /// <summary>The game stays until its last save is written or given up.</summary>
    private void AskBeforeTheEnd()
    {
        if (!_asksBeforeTheEnd && _uiRegistry.IsRegistered)
        {
            _asksBeforeTheEnd = true;
            _uiRegistry.ShowConfirmation(Host.Texts.Get(SaveTexts.FailedAtTheEnd), () =>
            {
                _asksBeforeTheEnd = false;
                WriteTheUnwritten();
            }, () => _asksBeforeTheEnd = false);
        }
    }

    private void WriteBeforeSleep(bool suspended)
    {
        if (suspended)
        {
            WriteNow();
        }
    }
}
