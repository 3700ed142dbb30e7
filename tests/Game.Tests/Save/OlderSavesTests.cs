/*
 * Checks that saves in older shapes are converted when a game opens their folder. A test puts an
 * old file or old keys in place, starts a SavingGame on the folder and compares the converted
 * record field by field. Where it matters, a second game then opens the same folder, which shows
 * that the conversion reached the disk and is not just held in memory.
 */
using System.Text.Json;
using Corvane.Engine.Storage;
using Corvane.Game.Save.Records;

namespace Corvane.Game.Tests.Save;

public sealed class OlderSavesTests : IDisposable
{
    private const string File1 = "SaveFile.save";

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-older-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>What earlier versions of the game wrote.</summary>
    private static string PathOf(string file) => Path.Combine(AppContext.BaseDirectory, "Save", "Older", file);

    /// <summary>
    /// Holds the values expected from savedata.json: format version 3, 42 gold, hour 8 of day 1 and
    /// rep_total 7. Its quest has to arrive in modularActiveQuests, and activeQuests has to be
    /// empty, so that the quest is not listed twice.
    /// </summary>
    private static void AssertTakenOver(SavingGame game)
    {
        Assert.True(game.Load(1));
        SaveData record = game.Record;
        Assert.Equal((3, 42, 8f, 1, 7), (record.saveFormatVersion, record.Profile.playerMoney, record.Profile.gameTimeHour, record.Profile.gameTimeDay, record.gameIntValues["rep_total"]));
        QuestProgressData quest = Assert.Single(record.Quests.modularActiveQuests);
        Assert.Equal(("main_1", 1, "talk", 2, true), (quest.questId, quest.status, quest.objectiveProgress[0].objectiveId, quest.objectiveProgress[0].currentAmount, quest.objectiveProgress[0].isCompleted));
        Assert.Empty(record.Quests.activeQuests);
    }

    [Fact]
    public void A_slot_from_before_it_carried_its_version_goes_on()
    {
        File.Copy(PathOf(File1), Path.Combine(_folder, File1));
        // The key file has to lie beside the slot before the game is created, since the slots are
        // read at the start.
        File.Copy(PathOf("save.key"), Path.Combine(_folder, "save.key"));
        using var game = new SavingGame(_folder);
        Assert.True(game.Load(1));
        SaveData record = game.Record;
        Assert.Equal((3, 125, 1, "City", "M01"), (record.saveFormatVersion, game.Money.Gold, game.Clock.CurrentDay, record.Profile.currentScene, record.Quests.activeQuestsProgress[0].questId));
        Assert.Equal((true, 70, 0.5f, "[]"), (record.gameFlags["met_maya"], record.gameIntValues["rep_total"], record.gameFloatValues["half"], record.gameStringValues["PhoneMessagesData"]));
        Assert.Equal(["walk", "kopi"], [.. record.Quests.completedTutorials, .. record.Inventory.collectedItems]);
        Assert.True(game.Save(1).IsSaved);
        Assert.Empty(game.Dialogs.Messages);
    }

    [Fact]
    public void What_lay_under_keys_lies_in_fields()
    {
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(1);
            // Old keys packed several values into one text: "M01/tin" is parted at the slash into
            // quest M01 and thing tin, and "bimo:3,joko:4" below becomes the pairs (bimo, 3) and
            // (joko, 4).
            game.Saves.SetStringValue("in_hands", "M01/tin");
            game.Saves.SetStringValue("last_sparring_reset_date", "2026-03-01");
            game.Saves.SetIntValue("sparring_challenges_used_today", 2);
            game.Saves.SetStringValue("SocialNPC_InteractionDayMap", "bimo:3,joko:4");
            Assert.True(game.Save(1).IsSaved);
        }

        using var next = new SavingGame(_folder);
        Assert.True(next.Load(1));
        SaveData record = next.Record;
        Assert.Equal(("M01", "tin", "2026-03-01", 2), (record.Quests.heldThingQuestId, record.Quests.heldThing, record.Daily.sparringDate, record.Daily.sparringMatches));
        Assert.Equal([("bimo", 3), ("joko", 4)], record.Friends.lastDays.Select(last => (last.characterId, last.day)));
        Assert.DoesNotContain(record.gameStringValues.Keys, key => key is "in_hands" or "last_sparring_reset_date" or "SocialNPC_InteractionDayMap");
    }

    [Theory]
    [InlineData(SaveMode.Encrypted)]
    [InlineData(SaveMode.Plain)]
    public void A_whole_record_becomes_modules(SaveMode mode)
    {
        // The argument false leaves the save system uninitialised, so the old record can be
        // written without being converted straight away.
        using (var game = new SavingGame(_folder, false))
        {
            game.Host.Saves.Save(File1, "GameData", JsonElement.Parse(File.ReadAllText(PathOf("savedata.json"))), mode);
        }

        using (var game = new SavingGame(_folder))
        {
            // These checks come before Load because the start alone has to replace the single
            // GameData entry with modules and write a backup in the new shape.
            Assert.False(game.Host.Saves.HasKey(File1, "GameData"));
            Assert.True(game.Host.Saves.Load<bool>(File1, "IsModularSave"));
            Assert.True(game.Host.Saves.HasKey(SaveFiles.BackupOf(File1), "Profile"));
            AssertTakenOver(game);
        }

        // This start meets a file that is already converted and has to leave its values as they
        // are.
        using var next = new SavingGame(_folder);
        AssertTakenOver(next);
    }

    [Fact]
    public void The_json_file_of_slot_one_becomes_a_slot_file()
    {
        string json = Path.Combine(_folder, "savedata.json");
        File.Copy(PathOf("savedata.json"), json);
        using (var game = new SavingGame(_folder))
        {
            AssertTakenOver(game);
            // The json file is put aside under another name once it is taken over. Left in place,
            // it could fill slot 1 again after the slot is deleted.
            Assert.Equal((false, true), (File.Exists(json), File.Exists(json + ".migrated")));
            game.Saves.DeleteSave(1);
            Assert.False(game.Saves.HasSave(1));
        }

        // A file that cannot be parsed gives no game to load, and it stays under its own name with
        // its content untouched.
        File.WriteAllText(json, "{ broken");
        using var next = new SavingGame(_folder);
        Assert.False(next.Load(1));
        Assert.Equal("{ broken", File.ReadAllText(json));
    }
}
