using Corvane.Engine.Storage;
using Corvane.Game.Save;

namespace Corvane.Game.Tests.Save;

public sealed class OlderSavesTests : IDisposable
{
    private const string File1 = "SaveFile.save";

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-older-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    private static SaveData FirstVersion() => new()
    {
        saveFormatVersion = 0,
        playerMoney = 42,
        gameTimeHour = 0f,
        gameTimeDay = 0,
        gameIntValuesSerialized = new SerializableDictionaryInt(new() { ["rep_total"] = 7 }),
        activeQuests =
        [
            new() { questId = "main_1", status = 1, objectives = [new() { objectiveId = "talk", current = 2, isCompleted = true }, null] },
            new() { questId = "" },
        ],
        dailyQuestResetDate = null,
    };

    private static void AssertTakenOver(SavingGame game)
    {
        Assert.True(game.Load(1));
        SaveData record = game.Record;
        Assert.Equal((3, 42, 8f, 1, 7), (record.saveFormatVersion, record.playerMoney, record.gameTimeHour, record.gameTimeDay, record.gameIntValues["rep_total"]));
        QuestProgressData quest = Assert.Single(record.modularActiveQuests);
        Assert.Equal(("main_1", 1, "talk", 2, true), (quest.questId, quest.status, quest.objectiveProgress[0].objectiveId, quest.objectiveProgress[0].currentAmount, quest.objectiveProgress[0].isCompleted));
        Assert.Empty(record.activeQuests);
    }

    [Theory]
    [InlineData(SaveMode.Encrypted)]
    [InlineData(SaveMode.Plain)]
    public void A_whole_record_becomes_modules(SaveMode mode)
    {
        using (var game = new SavingGame(_folder, false))
        {
            game.Host.Saves.Save(File1, "GameData", FirstVersion(), mode);
        }

        using (var game = new SavingGame(_folder))
        {
            Assert.False(game.Host.Saves.HasKey(File1, "GameData"));
            Assert.True(game.Host.Saves.Load<bool>(File1, "IsModularSave"));
            Assert.True(game.Host.Saves.HasKey(SaveFiles.BackupOf(File1), "Profile"));
            AssertTakenOver(game);
        }

        using var next = new SavingGame(_folder);
        AssertTakenOver(next);
    }

    [Fact]
    public void The_json_file_of_slot_one_becomes_a_slot_file()
    {
        string json = Path.Combine(_folder, "savedata.json");
        File.WriteAllText(json, new Serializer().ToText(FirstVersion()));
        using (var game = new SavingGame(_folder))
        {
            AssertTakenOver(game);
            Assert.Equal((false, true), (File.Exists(json), File.Exists(json + ".migrated")));
            game.Saves.DeleteSave(1);
            Assert.False(game.Saves.HasSave(1));
        }

        File.WriteAllText(json, "{ broken");
        using var next = new SavingGame(_folder);
        Assert.False(next.Load(1));
        Assert.Equal("{ broken", File.ReadAllText(json));
    }
}
