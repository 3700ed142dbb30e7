/*
 * Turns saves of older forms into the record and the file layout that the rest of the class works
 * with. While a slot loads, FromOlder parses a whole record, from the slot file or from the old
 * JSON file, and MigrateSaveData updates its fields; modular records pass through MigrateSaveData
 * too. StoreInModules then writes the converted record back. MigrateSavesToEncrypted stands apart:
 * it works on the bytes of files and touches no record.
 */
using System.Globalization;
using System.Text.Json;
using Corvane.Engine.Storage;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Save;

/// <summary>Games from earlier versions: the whole record under one name, a JSON file beside the slots, files without encryption.</summary>
public sealed partial class SaveSystemManager
{
    private const string GameData = "GameData";
    private const string LegacyFile = "savedata.json";

    private string LegacySaveFilePath => Host.Saves.PathOf(LegacyFile);

    /// <summary>Brings a record to the version of today.</summary>
    public void MigrateSaveData(SaveData? record)
    {
        if (record == null)
        {
            return;
        }

        // Only a record below version 1 gets the clock of day 1, 8:00; a later one keeps its own.
        // The two steps after this block run for records of every version.
        if (record.saveFormatVersion <= 0)
        {
            record.saveFormatVersion = 1;
            record.Profile.gameTimeHour = 8f;
            record.Profile.gameTimeDay = 1;
            Debug("Migrated save from v0 to v1: Added game time fields");
        }

        MoveIntoFields(record);
        QuestDataMigrationUtility.MigrateIfNecessary(record, Log);
    }

    /// <summary>What earlier versions kept under keys.</summary>
    private static void MoveIntoFields(SaveData record)
    {
        // The key goes even if its value doesn't fit: "q7/lamp" gives quest q7 and thing lamp,
        // while "q7" or "a/b/c" is dropped.
        if (record.gameStringValues.Remove("in_hands", out string? held) && held.Split('/') is [var quest, var thing])
        {
            (record.Quests.heldThingQuestId, record.Quests.heldThing) = (quest, thing);
        }

        // The count is looked for only if the date was there. A date alone is removed and moves
        // nothing; a count alone stays under its key.
        if (record.gameStringValues.Remove("last_sparring_reset_date", out string? date) && record.gameIntValues.Remove("sparring_challenges_used_today", out int matches))
        {
            (record.Daily.sparringDate, record.Daily.sparringMatches) = (date, matches);
        }

        if (record.gameStringValues.Remove("SocialNPC_InteractionDayMap", out string? days))
        {
            foreach (string item in days.Split(','))
            {
                // Items that don't fit are passed over: "a:3,b:x,c:5" adds day 3 for a and day 5
                // for c.
                if (item.Split(':') is [var id, var text] && int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int day))
                {
                    record.Friends.lastDays.Add(new DayMapEntry { characterId = id, day = day });
                }
            }
        }
    }

    public void MigrateSavesToEncrypted()
    {
        for (int slot = 1; slot <= SlotCount; slot++)
        {
            ReEncryptIfPlaintext(GetFileNameForSlot(slot));
            ReEncryptIfPlaintext(SaveFiles.BackupOf(GetFileNameForSlot(slot)));
        }
    }

    private void ReEncryptIfPlaintext(string file)
    {
        try
        {
            // Either marker, readable without decryption, shows a plaintext file: the first stands
            // in modular files, the second in those with a whole record.
            if (!Host.Saves.HasKey(file, IsModularSave, SaveMode.Plain) && !Host.Saves.HasKey(file, GameData, SaveMode.Plain))
            {
                return;
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Not plain, so it is encrypted already; or it is damaged or held by another program, which the load finds out.
            return;
        }

        try
        {
            Host.Saves.SaveBytes(file, Host.Saves.LoadBytes(file, SaveMode.Plain), SaveMode.Encrypted);
            Debug("Re-encrypted plaintext save: " + file);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Log.Error($"[SaveSystemManager] Failed to re-encrypt {file}: {failure.Message}. Leaving file as-is.");
        }
    }

    /// <summary>Writes a record from before there were modules anew. The old form goes only once the new one was found on the disk.</summary>
    private void StoreInModules(int slot, string file, bool makesBackup)
    {
        if (_isGuest)
        {
            return;
        }

        try
        {
            _ = WriteRecord(slot);
            // The file is opened anew and must show the modular marker and a profile. Otherwise
            // GameData stays, and the next load converts from it again.
            if (!IsModular(Host.Saves.Open(file)))
            {
                Log.Error($"[SaveSystemManager] Migration verification failed for slot {slot}. Legacy key retained — will retry next launch.");
                return;
            }

            Host.Saves.DeleteKey(file, GameData);
            // The backup is made after the old key is gone, so it holds the new form alone.
            // RestoreBackup passes false, which leaves the backup it has just restored from as it
            // was.
            if (makesBackup)
            {
                Host.Saves.CreateBackup(file);
            }

            Debug($"Atomic migration to modular complete (Slot {slot}). Legacy key deleted.");
        }
        catch (Exception failure)
        {
            Log.Error($"[SaveSystemManager] Migration to modular failed (Slot {slot}): {failure.Message}. Legacy save preserved, will retry next launch.");
        }
    }

    /// <summary>
    /// Only slot 1 can take over the JSON file, and an empty file counts as none.
    /// </summary>
    private bool HasLegacyJson(int slot) => slot == 1 && new FileInfo(LegacySaveFilePath) is { Exists: true, Length: > 0 };

    private bool MigrateLegacyJsonSave(int slot)
    {
        Debug("An older JSON save was found and is converted.");
        // Take must come first, since StoreInModules writes whatever record the slot holds.
        Take(slot, new StoredGame(FromOlder(File.ReadAllText(LegacySaveFilePath)), 0, true));
        StoreInModules(slot, GetFileNameForSlot(slot), true);
        // StoreInModules logs its failures and raises none, so the slot file itself is the proof.
        // Without it, as in a guest run, the JSON keeps its name and can be converted at the next
        // load.
        if (Host.Saves.Exists(GetFileNameForSlot(slot)))
        {
            File.Move(LegacySaveFilePath, LegacySaveFilePath + ".migrated", true);
        }

        return true;
    }

    private SaveData FromOlder(string json)
    {
        try
        {
            SaveData record = SaveData.FromWhole(json, new Serializer(Log));
            MigrateSaveData(record);
            return record;
        }
        catch (JsonException mistake)
        {
            // IsBusy counts a SaveFileException as damage, so a slot file with broken JSON makes
            // Read try the backup.
            throw new SaveFileException("older save", "can't be read.", mistake);
        }
    }
}
