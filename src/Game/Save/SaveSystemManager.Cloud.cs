using Corvane.Engine.Storage;

namespace Corvane.Game.Save;

/// <summary>Between the slot files and their copies in the cloud the later save wins.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>Takes what is newer in the cloud, and brings it what is newer here. A game that is being played is left alone.</summary>
    public async Task SyncFromCloudAsync()
    {
        if (_liveSlot != NoSlot || _isLoading || !_cloud.Authenticate())
        {
            return;
        }

        // All copies are taken before the first wait, so that nobody starts a game in between.
        var uploads = new List<Task>();
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            try
            {
                CloudSlotInfo copy = _cloud.FetchSlot(slot);
                string local = HasSave(slot) ? _slotSaveData[slot].saveTimestamp ?? "" : "";
                if (copy.Exists && string.CompareOrdinal(copy.SaveTimestamp, local) > 0)
                {
                    TakeFromCloud(slot, copy);
                    Debug($"SyncFromCloudAsync: pulled newer cloud save for slot {slot} (cloud={copy.SaveTimestamp}, local was={local}).");
                }
                else if (HasSave(slot) && !_isSaveSessionCorrupted)
                {
                    uploads.Add(_cloud.UploadSlotAsync(slot, GetFileNameForSlot(slot), local));
                }
            }
            catch (Exception failure)
            {
                Log.Error($"[SaveSystemManager] SyncFromCloudAsync failed for slot {slot}: {failure.Message}\n{failure.StackTrace}");
            }
        }

        await Task.WhenAll(uploads);
    }

    private void TakeFromCloud(int slot, CloudSlotInfo copy)
    {
        string file = GetFileNameForSlot(slot);
        bool wasUnreadable = Look(slot) == SlotFile.Unreadable;
        if (wasUnreadable)
        {
            Host.Saves.SetAside(file);
        }

        Host.Saves.SaveBytes(file, copy.Data, SaveMode.Encrypted).GetAwaiter().GetResult();
        _slotDataLoaded[slot] = LoadData(slot).GetAwaiter().GetResult();
        _slotHasData[slot] = HasSave(slot);
        if (wasUnreadable && _slotDataLoaded[slot])
        {
            Tell(SaveTexts.CloudRestored, slot);
        }
    }
}
