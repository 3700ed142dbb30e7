using System.Globalization;
using Corvane.Engine.Storage;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>Between the slot files and their copies in the cloud the later save wins; the other one is kept beside it.</summary>
public sealed partial class SaveSystemManager
{
    private const string KeptEnding = ".kept";
    private const int MostKept = 3;

    /// <summary>A copy that would take away so much play is never taken unasked.</summary>
    private const double MuchPlay = 3600.0;

    /// <summary>Slots whose copies wait for an answer.</summary>
    private readonly Queue<(int Slot, CloudSlotInfo Copy, StoredGame Game)> _questions = [];

    /// <summary>Takes what is newer in the cloud, and brings it what is newer here. A game that is being played is left alone.</summary>
    public async Task SyncFromCloudAsync()
    {
        if (_isGuest || _liveSlot != NoSlot || _isLoading || !_cloud.Authenticate())
        {
            return;
        }

        // All copies are taken before the first wait, so that nobody starts a game in between.
        var uploads = new List<Task>();
        _questions.Clear();
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            try
            {
                SlotState state = GetSlotState(slot);
                if (state == SlotState.Busy || _isUnwritten[slot])
                {
                    continue;
                }

                CloudSlotInfo copy = _cloud.FetchSlot(slot);
                StoredGame? game = GameIn(copy, slot);
                SaveData? here = state == SlotState.Filled ? _slotSaveData[slot] : null;
                bool isBarred = _bars[slot] != null;
                if (game != null && (here == null || isBarred || string.CompareOrdinal(copy.SaveTimestamp, here.Daily.saveTimestamp) > 0))
                {
                    if (here != null && TakesMuch(here, game.Record))
                    {
                        _questions.Enqueue((slot, copy, game));
                    }
                    else
                    {
                        TakeFromCloud(slot, copy);
                    }
                }
                else if (here != null && !isBarred)
                {
                    uploads.Add(_cloud.UploadSlotAsync(slot, GetFileNameForSlot(slot), here.Daily.saveTimestamp));
                }
            }
            catch (Exception failure)
            {
                Log.Error($"[SaveSystemManager] SyncFromCloudAsync failed for slot {slot}: {failure.Message}\n{failure.StackTrace}");
            }
        }

        AskForNext();
        await Task.WhenAll(uploads);
    }

    private static bool TakesMuch(SaveData here, SaveData copy) =>
        here.Profile.playedSeconds - copy.Profile.playedSeconds >= MuchPlay || LevelOf(here) > LevelOf(copy);

    private static int LevelOf(SaveData record) =>
        record.Profile.characterStats.Select(static stats => stats.currentLevel).Append(record.Profile.playerLevel).Max();

    /// <summary>A copy without a date is older than any save; one without a whole game is none.</summary>
    private StoredGame? GameIn(CloudSlotInfo copy, int slot)
    {
        if (!copy.Exists || copy.SaveTimestamp.Length == 0)
        {
            return null;
        }

        string name = CloudSaves.SlotSnapshotName(slot);
        try
        {
            if (ReadGame(name, Host.Saves.Open(name, copy.Data)) is { LostParts: 0 } game)
            {
                return game;
            }

            Log.Warning($"[SaveSystemManager] The copy of slot {slot} in the cloud holds no whole game and is left out.");
        }
        catch (SaveFileException damage)
        {
            Log.Warning($"[SaveSystemManager] {damage.Message} The copy is left out.");
        }

        return null;
    }

    private void TakeFromCloud(int slot, CloudSlotInfo copy)
    {
        string file = GetFileNameForSlot(slot);
        string? kept = null;
        bool wasDamaged = GetSlotState(slot) == SlotState.Damaged || _bars[slot] != null;
        if (wasDamaged && Host.Saves.Exists(file))
        {
            Host.Saves.SetAside(file);
        }
        else if (Host.Saves.Exists(file))
        {
            kept = Keep(slot, Host.Saves.LoadBytes(file, SaveMode.Encrypted), SavedAt(_slotSaveData[slot]));
        }

        Host.Saves.SaveBytes(file, copy.Data, SaveMode.Encrypted).GetAwaiter().GetResult();
        _slotDataLoaded[slot] = LoadData(slot).GetAwaiter().GetResult();
        Debug($"SyncFromCloudAsync: pulled newer cloud save for slot {slot} (cloud={copy.SaveTimestamp}).");
        if (_slotDataLoaded[slot] && wasDamaged)
        {
            Tell(SaveTexts.CloudRestored, slot);
        }
        else if (kept != null)
        {
            Tell(SaveTexts.CloudTaken, slot, kept, Host.Saves.Folder);
        }
    }

    private void AskForNext()
    {
        if (!_questions.TryPeek(out (int Slot, CloudSlotInfo Copy, StoredGame Game) question))
        {
            return;
        }

        SaveData here = _slotSaveData[question.Slot], there = question.Game.Record;
        string text = Host.Texts.Get(SaveTexts.CloudAsks, values: [question.Slot, HoursOf(here), LevelOf(here), HoursOf(there), LevelOf(there)]);
        _uiRegistry.ShowConfirmation(text, () => Answer(true), () => Answer(false));
    }

    private static string HoursOf(SaveData record) => (record.Profile.playedSeconds / 3600.0).ToString("0.0", CultureInfo.InvariantCulture);

    private void Answer(bool takesCopy)
    {
        if (!_questions.TryDequeue(out (int Slot, CloudSlotInfo Copy, StoredGame Game) question) || _liveSlot != NoSlot)
        {
            return;
        }

        try
        {
            if (takesCopy)
            {
                TakeFromCloud(question.Slot, question.Copy);
            }
            else
            {
                // Written anew, the game here is the later one for the other computer too.
                Keep(question.Slot, question.Copy.Data, SavedAt(question.Game.Record));
                _slotSaveData[question.Slot].Daily.saveTimestamp = question.Copy.SaveTimestamp;
                Stamp(_slotSaveData[question.Slot]);
                WriteAtEndOfFrame(question.Slot);
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Log.Error($"[SaveSystemManager] Both games of slot {question.Slot} stay where they are: {failure.Message}");
            Tell(SaveTexts.Failed);
        }

        AskForNext();
    }

    /// <summary>Keeps the game that gives way beside the slot's file, and gives its name. Renamed to the slot's file it can be played again.</summary>
    private string Keep(int slot, byte[] content, DateTime? savedAt)
    {
        string file = GetFileNameForSlot(slot);
        string kept = $"{file}.{(savedAt ?? Host.Calendar.UtcNow).ToLocalTime():yyyyMMdd-HHmmss}{KeptEnding}";
        Host.Saves.SaveBytes(kept, content, SaveMode.Encrypted).GetAwaiter().GetResult();
        foreach (string old in Directory.GetFiles(Host.Saves.Folder, $"{file}.*{KeptEnding}").Order(StringComparer.Ordinal).SkipLast(MostKept))
        {
            File.Delete(old);
        }

        return kept;
    }
}
