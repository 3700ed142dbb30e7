/*
 * Tests saving and loading from start to quit, on real files in a temporary folder. The usual path
 * is to play and save in one SavingGame, close it, perhaps alter the files, and open the folder
 * with another one, so that what is checked comes from disk and not from memory. Damage is met
 * when a game starts, which is why messages are checked before Load. Saves that must not happen
 * are checked by their result and, where a file is at stake, by comparing its bytes.
 */
using Corvane.Engine;
using Corvane.Engine.Storage;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Save.Records;
using Corvane.Game.Save.Settings;
using Corvane.Game.Save;

namespace Corvane.Game.Tests.Save;

public sealed class SaveSystemTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-saves-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    private string PathOf(int slot) => Path.Combine(_folder, SaveSystemManager.GetFileNameForSlot(slot));

    /// <summary>Plays a new game in a slot up to a state that is easy to recognise, and saves it.</summary>
    private void Play(int slot, int gold)
    {
        // The game is closed on return, so the caller can alter the files or open the folder with
        // a new game.
        using var game = new SavingGame(_folder);
        game.StartNew(slot);
        game.Money.SetCurrency(CurrencyType.Gold, gold);
        Assert.True(game.Save(slot).IsSaved);
    }

    [Fact]
    public void A_game_goes_on_after_a_restart_as_it_was_left()
    {
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(2);
            game.Flow.UpdateCurrentSceneForStreaming(new SceneSO { sceneName = "House", sceneArea = SpawnArea.HOUSE });
            game.Clock.SetTimeAndDay(21.5f, 4);
            game.Characters.SetPlayerSelectedCharacter(game.Characters.GetAvailableCharacters()[1]);
            game.Registry.SetIntValue("rep_total", 70);
            game.Registry.SetGameFlag("met_maya", true);
            game.Registry.SetTutorialCompleted("fight");
            game.Record.Inventory.unlockedCharacters.Add("maya");
            game.Settings.MusicVolume = 0.3f;
            game.Settings.ChangeLanguage(Language.INDONESIA);
            // Save is not called in this block: quitting and running one frame have to write slot
            // 2 by themselves.
            game.Host.Quit();
            game.Frame();
            Assert.True(game.Host.HasQuit);
        }

        using var next = new SavingGame(_folder);
        Assert.Equal((false, true), (next.Saves.HasSave(1), next.Saves.HasSave(2)));

        // Settings belong to the device, whatever was set when the game was saved.
        next.Settings.MusicVolume = 0.8f;
        next.Settings.ChangeLanguage(Language.ENGLISH);
        // Locking all characters first means that an unlocked one can come only from the loaded
        // record. The second is maya, who was put into unlockedCharacters, hence the expected
        // true, false.
        next.Characters.database!.entries.ForEach(entry => entry.characterStats!.isLocked = true);
        Assert.True(next.Load(2));
        Assert.Equal((21.5f, 4, "maya", "House"), (MathF.Round(next.Clock.CurrentTime, 2), next.Clock.CurrentDay, next.Characters.GetCurrentCharacter()!.characterId, next.Record.Profile.currentScene));
        Assert.Equal((0.8f, Language.ENGLISH), (next.Settings.MusicVolume, next.Settings.CurrentLanguage));
        Assert.Equal((70, true, true), (next.Registry.GetIntValue("rep_total"), next.Registry.GetGameFlag("met_maya"), next.Registry.IsTutorialCompleted("fight")));
        Assert.Equal([true, false], next.Characters.GetAvailableCharacters().Select(character => character.isLocked));
        Assert.Empty(next.Dialogs.Messages);
    }

    [Fact]
    public void Nothing_that_happens_in_the_menu_reaches_a_saved_game()
    {
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(1);
            game.Clock.SetTimeAndDay(10f, 3);
            game.Save(1);
            // After LeaveGame there is no live slot, so neither the clock set to day 40 nor the
            // SaveGame call may reach slot 1, which keeps hour 10 of day 3.
            game.Saves.LeaveGame();
            game.Clock.SetTimeAndDay(23f, 40);
            game.Saves.SaveGame();
            game.Frame();
        }

        using var next = new SavingGame(_folder);
        next.Clock.SetTimeAndDay(23f, 40);
        // The same holds before any game is begun or loaded: there is nothing to write, and an
        // explicit save into the empty slot 3 is refused and makes no file.
        next.Saves.SaveGame();
        Assert.False(next.Save(3).IsSaved);
        Assert.False(next.Saves.HasSave(3));
        Assert.True(next.Load(1));
        Assert.Equal((10f, 3), (MathF.Round(next.Clock.CurrentTime, 2), next.Clock.CurrentDay));
    }

    [Fact]
    public void Saving_into_another_slot_takes_everything_along_and_a_new_game_nothing()
    {
        // Slot 2 is occupied at first, so the 900 gold found there later proves that its old 5 was
        // overwritten and not added to.
        Play(2, 5);
        using (var game = new SavingGame(_folder))
        {
            game.StartNew(1);
            game.Money.AddCurrency(CurrencyType.Gold, 900);
            game.Registry.SetGameFlag("brave", true);
            Assert.True(game.Save(2).IsSaved);
            // Saving into slot 2 makes it the slot being played. Slot 1, where the game was begun,
            // was not saved before that and so stays empty.
            Assert.Equal((2, 2), (game.Saves.LiveSlot, game.Saves.GetSelectedSlot()));
            Assert.False(game.Saves.HasSave(1));
        }

        using var next = new SavingGame(_folder);
        Assert.True(next.Load(2));
        Assert.Equal((900, true), (next.Money.Gold, next.Registry.GetGameFlag("brave")));
        int reloads = 0;
        // Subscribed after the load, so the single reload counted below belongs to StartNew, which
        // has to announce its reset as a load does.
        next.Registry.OnReloadFromSave += () => reloads++;
        next.Clock.SetTimeAndDay(20f, 9);
        next.StartNew(3);
        Assert.Equal((0, false, 8f, 1, 1), (next.Money.Gold, next.Registry.GetGameFlag("brave"), next.Clock.CurrentTime, next.Clock.CurrentDay, reloads));
    }

    /// <summary>
    /// Each entry turns the bytes of a sound slot file into damaged ones. The first flips the
    /// lowest bit of the middle byte, so the length stays right and just the content betrays it.
    /// </summary>
    public static TheoryData<string, Func<byte[], byte[]>> Damages => new()
    {
        { "one byte changed", bytes => { bytes[bytes.Length / 2] ^= 1; return bytes; } },
        { "cut in half", bytes => bytes[..(bytes.Length / 2)] },
        { "emptied", _ => [] },
        { "of an unknown format", _ => "{ \"other\": 1 }"u8.ToArray() },
    };

    [Theory]
    [MemberData(nameof(Damages))]
    public void A_damaged_slot_comes_back_from_its_backup_or_is_told_and_left_alone(string what, Func<byte[], byte[]> damage)
    {
        Play(1, 10);
        Play(2, 20);
        using (var game = new SavingGame(_folder))
        {
            // Both slots loaded, so both have backups now.
        }

        byte[] damaged = damage(File.ReadAllBytes(PathOf(1)));
        File.WriteAllBytes(PathOf(1), damaged);
        using (var game = new SavingGame(_folder))
        {
            // The backup is used when the game starts, before anything is loaded, and the player
            // is told once.
            Assert.Contains(SaveTexts.BackupRestored, Assert.Single(game.Dialogs.Messages));
            Assert.True(game.Load(1), what);
            Assert.Equal(10, game.Money.Gold);
            Assert.True(game.Save(1).IsSaved);
            // The damaged file is put aside under a name ending in .damaged with its bytes
            // unchanged, so restoring the backup destroys nothing.
            Assert.Equal(damaged, File.ReadAllBytes(Assert.Single(Directory.GetFiles(_folder, "*.damaged"))));
        }

        File.WriteAllBytes(PathOf(1), damaged);
        // Without the backup there is nothing to restore, so the same damage now leaves the slot
        // in the state Damaged.
        File.Delete(PathOf(1) + ".bak");
        using var last = new SavingGame(_folder);
        Assert.Contains(SaveTexts.Unreadable, Assert.Single(last.Dialogs.Messages));
        Assert.Equal((SlotState.Damaged, SlotState.Filled), (last.Registry.GetSlotState(1), last.Registry.GetSlotState(2)));
        // A game can be begun in the damaged slot, but saving is off while it is played, so the
        // unreadable file is not overwritten.
        last.StartNew(1);
        Assert.True(last.Registry.IsSavingDisabled);
        Assert.Equal(SaveTexts.Disabled, last.Save(1).ReasonKey);
        Assert.Equal(damaged, File.ReadAllBytes(PathOf(1)));

        // Only that slot is barred, until it is begun anew.
        Assert.True(last.Load(2));
        Assert.Equal((20, false), (last.Money.Gold, last.Registry.IsSavingDisabled));
        Assert.True(last.Save(2).IsSaved);
        last.Saves.DeleteSave(1);
        Assert.False(File.Exists(PathOf(1)));
        // One file comes from the restored backup above, the second from this deletion, which puts
        // the damaged slot aside and thereby frees it for saving.
        Assert.Equal(2, Directory.GetFiles(_folder, "*.damaged").Length);
        last.StartNew(1);
        Assert.True(last.Save(1).IsSaved);
    }

    [Fact]
    public void One_unreadable_module_costs_nothing_beside_a_whole_backup_and_only_itself_without_one()
    {
        Play(1, 10);
        using (var game = new SavingGame(_folder))
        {
            // A text where a module belongs leaves the file readable as a whole and spoils
            // Inventory alone.
            game.Host.Saves.Save(SaveSystemManager.GetFileNameForSlot(1), "Inventory", "no module");
        }

        byte[] damaged = File.ReadAllBytes(PathOf(1));
        using (var game = new SavingGame(_folder))
        {
            Assert.Contains(SaveTexts.BackupRestored, Assert.Single(game.Dialogs.Messages));
            Assert.True(game.Load(1) && game.Save(1).IsSaved);
        }

        File.WriteAllBytes(PathOf(1), damaged);
        File.Delete(PathOf(1) + ".bak");
        using var next = new SavingGame(_folder);
        Assert.Contains(SaveTexts.PartUnreadable, Assert.Single(next.Dialogs.Messages));
        Assert.True(next.Load(1));
        // The gold lies in Profile, which is still readable, so it survives the loss of Inventory.
        Assert.Equal(10, next.Money.Gold);
        // Saving would replace the unreadable module for good, so slot 1 is refused and keeps its
        // bytes, while slot 2 can take the game.
        Assert.False(next.Save(1).IsSaved);
        Assert.Equal(damaged, File.ReadAllBytes(PathOf(1)));
        Assert.True(next.Save(2).IsSaved);
    }

    [Fact]
    public void Saves_wait_for_their_turn_and_say_how_it_went()
    {
        using (var early = new SavingGame(_folder, false))
        {
            // With false the save system is not initialised yet, and a save asked for too early is
            // answered with a reason instead of an exception.
            Assert.Equal(SaveTexts.NotReady, early.Save(1).ReasonKey);
            early.Saves.Initialize();
            early.StartNew(1);
            Assert.True(early.Save(1).IsSaved);
        }

        using var game = new SavingGame(_folder);
        Task<SaveResult>? during = null;
        // The save is requested in the middle of a load. It must not complete there, where it
        // could write a half applied state, so it is still pending after Load and Finish has to
        // see it through.
        game.Registry.OnReloadFromSave += () => during = game.Saves.SaveGameAsync(1);
        game.Load(1);
        Assert.False(during!.IsCompleted);
        Assert.True(game.Finish(during).IsSaved);

        // A full disk: where the side file should go nothing can be written.
        Directory.CreateDirectory(PathOf(1) + ".writing");
        Assert.Equal(SaveTexts.Failed, game.Save(1).ReasonKey);
        Assert.Contains(SaveTexts.Failed, Assert.Single(game.Dialogs.Messages));
        Directory.Delete(PathOf(1) + ".writing");
        Assert.True(game.Save(1).IsSaved);

        Task<SaveResult> late = game.Saves.SaveGameAsync(1);
        // The slot is deleted while a save for it is pending. That save has to fail, or it would
        // bring the deleted slot back.
        game.Saves.DeleteSave(1);
        Assert.False(game.Finish(late).IsSaved);
        Assert.False(game.Saves.HasSave(1));
    }

    [Fact]
    public void Impossible_values_are_brought_within_their_limits_and_the_file_is_kept()
    {
        Play(2, 10);
        byte[] before;
        using (var game = new SavingGame(_folder))
        {
            // The slot is not being played, so edits to this record go into the file as they are,
            // impossible values included.
            SaveData record = game.Saves.GetSaveData(2)!;
            (record.Profile.playerMoney, record.Profile.gameTimeHour, record.Profile.gameTimeDay) = (-5, float.NaN, -3);
            record.Profile.characterStats = [new CharacterStatsData { characterId = "arga", currentLevel = 500, vitality = -100f, strength = float.PositiveInfinity }];
            record.Daily.examDay = 900;
            Assert.True(game.Save(2).IsSaved);
            // Read back through the storage, because the kept copy is compared by its content
            // below and not by its encrypted bytes.
            before = game.Host.Saves.LoadBytes(SaveSystemManager.GetFileNameForSlot(2), SaveMode.Encrypted);
        }

        using var next = new SavingGame(_folder);
        Assert.True(next.Load(2));
        CharacterStatsData arga = next.Registry.GetCharacterStats("arga")!;
        // On loading, -5 gold becomes 0, the hour NaN becomes 0, and both day -3 and exam day 900
        // become 1. Level 500 is cut to 99, while the stats need only be finite or not negative.
        Assert.Equal((0, 0f, 1, 1), (next.Money.Gold, next.Clock.CurrentTime, next.Clock.CurrentDay, next.Record.Daily.examDay));
        Assert.Equal((99, true, true), (arga.currentLevel, arga.vitality >= 0f, float.IsFinite(arga.strength)));
        Assert.Contains(next.Host.Log.Lines, static line => line.Level == LogLevel.Warning && line.Text.Contains("vitality -100", StringComparison.Ordinal));
        // The file as it was before the correction is kept under a name ending in .kept, so the
        // values that were replaced can still be looked up.
        string kept = Path.GetFileName(Assert.Single(Directory.GetFiles(_folder, "*.kept")));
        Assert.Equal(before, next.Host.Saves.LoadBytes(kept, SaveMode.Encrypted));
        Assert.True(next.Save(2).IsSaved);
    }

    [Fact]
    public void What_cannot_be_applied_switches_saving_off_but_stops_nobody()
    {
        Play(1, 10);
        using var game = new SavingGame(_folder);
        game.Registry.OnReloadFromSave += () => throw new InvalidOperationException("no phone");
        // Day 7 is set so that day 1 after the load proves the clock was applied although a
        // listener threw.
        game.Clock.SetTimeAndDay(3f, 7);
        Assert.True(game.Load(1));
        Assert.Equal(1, game.Clock.CurrentDay);
        Assert.Contains(SaveTexts.ApplyFailed, Assert.Single(game.Dialogs.Messages));
        // The state in memory may be incomplete after the failure, and saving it would overwrite a
        // sound file.
        Assert.False(game.Save(1).IsSaved);
    }

    [Fact]
    public void Every_value_of_a_record_comes_back()
    {
        Play(2, 10);
        List<string> saved;
        using (var game = new SavingGame(_folder))
        {
            // A slot that is not played is written as it is.
            SaveData record = game.Saves.GetSaveData(2)!;
            RecordValues.Fill(record);
            // Fill sets fields and maps independently of each other, so the record is prepared
            // before List takes the expected values from it.
            record.PrepareForSerialization();
            Assert.True(game.Save(2).IsSaved);
            saved = RecordValues.List(record);
        }

        using var next = new SavingGame(_folder);
        Assert.Equal(saved, RecordValues.List(next.Saves.GetSaveData(2)!));
        // No line may equal one of a fresh record. A value left at its default would look right
        // even if it were never saved.
        Assert.Empty(saved.Intersect(RecordValues.List(new SaveData())));
    }

    [Fact]
    public void Lists_travel_as_texts()
    {
        Assert.Equal("{\"Items\":[1,2]}", JsonArrays.ToJson([1, 2]));
        Assert.Equal([1, 2], JsonArrays.FromJson<int>("{ \"Items\": [1, 2] }")!);
    }

    [Fact]
    public void Slot_files_hold_the_agreed_names()
    {
        Play(3, 10);
        using var game = new SavingGame(_folder);
        // The file name is written out here instead of being asked from the manager, so that a
        // change of naming, which would orphan existing saves, makes the test fail.
        string content = System.Text.Encoding.UTF8.GetString(game.Host.Saves.LoadBytes("SaveFile_3.save", SaveMode.Encrypted));
        // StartsWith also pins the order: Profile comes first in the file, and playerID first
        // within it.
        Assert.StartsWith("{\"Profile\":{\"playerID\":\"", content);
        string[] names = ["\"Quests\":{\"currentQuestID\":0,", "\"Inventory\":{\"unlockedCharacters\":[],", "\"GameState\":{\"gameFlagsSerialized\":{\"items\":[]}",
            "\"Settings\":{\"musicVolume\":1,", "\"IsModularSave\":true"];
        Assert.All(names, name => Assert.Contains(name, content));
    }
}
