/*
 * Tests how saved games travel between computers through copies in a cloud folder. Each computer
 * is a folder below one temporary folder, Start opens a game in it on a chosen day and syncs
 * first, and Carry brings the copy from one to the other as a cloud service would. GoldOn then
 * opens the game once more and tells by the gold which save has won.
 */
using Corvane.Engine;
using Corvane.Game.Economy;
using Corvane.Game.Save.Records;
using Corvane.Game.Save;

namespace Corvane.Game.Tests.Save;

/// <summary>
/// The test framework makes a new instance for each case, so each has its own folder and none sees
/// the saves of another.
/// </summary>
public sealed class CloudSavesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-cloud-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    private string Cloud(string computer) => Path.Combine(_folder, computer, "cloud");

    private string Copy(string computer) => Path.Combine(Cloud(computer), "slot1.snapshot");

    /// <summary>Starts the game on a computer and, with some gold, saves it there on a day of January.</summary>
    private SavingGame Start(string computer, int day, int gold = 0)
    {
        // Day 1 is the first of January 2030, and 400 falls into February 2031. Without gold the
        // game is only opened and synced, and nothing is saved.
        Directory.CreateDirectory(Path.Combine(_folder, computer));
        var game = new SavingGame(Path.Combine(_folder, computer));
        game.Host.Calendar.Source = () => new DateTimeOffset(2030, 1, 1, 12, 0, 0, TimeSpan.Zero).AddDays(day - 1);
        Sync(game);
        if (gold > 0)
        {
            game.StartNew(1);
            game.Money.SetCurrency(CurrencyType.Gold, gold);
            Assert.True(game.Save(1).IsSaved);
        }

        return game;
    }

    private static void Sync(SavingGame game) => game.Saves.SyncFromCloudAsync().GetAwaiter().GetResult();

    private void Carry(string from, string to)
    {
        Directory.CreateDirectory(Cloud(to));
        File.Copy(Copy(from), Copy(to), true);
    }

    /// <summary>
    /// Opens the game on day 20 without saving; 0 means that there was nothing to load. Any message
    /// must be that a copy was taken, so a question to the player fails here.
    /// </summary>
    private int GoldOn(string computer)
    {
        using SavingGame game = Start(computer, 20);
        Assert.All(game.Dialogs.Messages, message => Assert.Contains(SaveTexts.CloudTaken, message));
        return game.Load(1) ? game.Money.Gold : 0;
    }

    [Fact]
    public void The_later_save_wins_on_every_computer()
    {
        Start("home", 3, 10).Dispose();
        Carry("home", "school");
        Assert.Equal(10, GoldOn("school"));

        Start("school", 5, 50).Dispose();
        // Home saves on day 7 before the school's copy of day 5 arrives, so the older copy must
        // give way there, and the newer one must then replace the 50 at school.
        Start("home", 7, 70).Dispose();
        Carry("school", "home");
        Assert.Equal(70, GoldOn("home"));
        Carry("home", "school");
        Assert.Equal(70, GoldOn("school"));

        // Whoever plays keeps his game, whatever arrives meanwhile.
        using SavingGame game = Start("school", 8, 80);
        // The copy of day 9 is later than the save of day 8, yet a sync in the middle of play
        // mustn't change the running game.
        Start("home", 9, 90).Dispose();
        Carry("home", "school");
        Sync(game);
        Assert.Equal(80, game.Money.Gold);
    }

    /// <summary>What the copy for the other computer is made into, and whether the game there asks before it gives way.</summary>
    public static TheoryData<string, Action<SaveData>, bool> NewerCopies => new()
    {
        { "a little less played", record => record.Profile.playedSeconds -= 600, false },
        { "from a new game", record => record.Profile.playedSeconds = 60, true },
        { "a level lower", record => record.Profile.playerLevel = 4, true },
    };

    /// <summary>
    /// Against 36000 seconds at level 5, a copy with 35400 is taken at once, while one with 60
    /// seconds or with level 4 has to ask first.
    /// </summary>
    [Theory]
    [MemberData(nameof(NewerCopies))]
    public void The_game_that_gives_way_is_kept_and_much_play_is_never_taken_unasked(string copy, Action<SaveData> change, bool asks)
    {
        using (SavingGame game = Start("home", 3, 10))
        {
            (game.Record.Profile.playedSeconds, game.Record.Profile.playerLevel) = (36_000, 5);
            Assert.True(game.Save(1).IsSaved);
        }

        Directory.CreateDirectory(Path.Combine(_folder, "school"));
        // With the key and the save, the school starts from the same game with 10 gold.
        foreach (string file in (string[])["save.key", "SaveFile.save"])
        {
            File.Copy(Path.Combine(_folder, "home", file), Path.Combine(_folder, "school", file));
        }

        // A clock that runs a year ahead.
        using (SavingGame game = Start("home", 400))
        {
            Assert.True(game.Load(1));
            change(game.Record);
            game.Money.SetCurrency(CurrencyType.Gold, 99);
            Assert.True(game.Save(1).IsSaved);
        }

        Carry("home", "school");
        using (SavingGame game = Start("school", 5))
        {
            Assert.Contains(asks ? SaveTexts.CloudAsks : SaveTexts.CloudTaken, Assert.Single(game.Dialogs.Messages));
            // No keeps the school's own game with 10 gold. Where nothing was asked, the 99 are
            // already taken and the answer changes nothing.
            game.Dialogs.Answer(false);
            game.Frame();
            Assert.True(game.Load(1), copy);
            Assert.Equal(asks ? 10 : 99, game.Money.Gold);
            Assert.True(game.Save(1).IsSaved);
        }

        // The other one can be played again, and what was saved last wins from now on.
        string kept = Assert.Single(Directory.GetFiles(Path.Combine(_folder, "school"), "*.kept"));
        // The school saved on day 5, the home computer on day 400. The school's save must win all
        // the same, so the order can't rest on the calendar alone.
        Carry("school", "home");
        Assert.Equal(asks ? 10 : 99, GoldOn("home"));
        File.Move(kept, Path.Combine(_folder, "school", "SaveFile.save"), true);
        // The copy has to go, or it would compete with the kept game that was just put back.
        Directory.Delete(Cloud("school"), true);
        Assert.Equal(asks ? 99 : 10, GoldOn("school"));
    }

    [Theory]
    [InlineData("{}")]
    [InlineData("""{ "IsModularSave": true }""")]
    [InlineData("""{ "IsModularSave": true, "Profile": { "playerMoney": "much" } }""")]
    public void A_copy_that_holds_no_game_is_none(string content)
    {
        using (SavingGame game = Start("forger", 9))
        {
            game.Host.Saves.SaveBytes("SaveFile.save", System.Text.Encoding.UTF8.GetBytes(content), Engine.Storage.SaveMode.Encrypted);
            // The copy is written by the game's own export and dated 2099, so neither its form nor
            // its age can rule it out, only what it holds.
            game.Host.Saves.Export("SaveFile.save", Copy("forger"), CloudSaves.EncodeDescription("2099-01-01T00:00:00Z"));
        }

        Start("home", 3, 10).Dispose();
        Carry("forger", "home");
        Assert.Equal(10, GoldOn("home"));
    }

    [Fact]
    public void A_lost_slot_comes_back_and_a_damaged_copy_harms_nothing()
    {
        Start("home", 3, 10).Dispose();
        // Only the save on the computer is spoilt; the copy in the cloud is whole and has to bring
        // the slot back.
        File.WriteAllText(Path.Combine(_folder, "home", SaveSystemManager.GetFileNameForSlot(1)), "damaged");
        using (SavingGame game = Start("home", 4))
        {
            Assert.True(game.Load(1));
            Assert.Equal(10, game.Money.Gold);
            Assert.Contains(SaveTexts.CloudRestored, game.Dialogs.Messages[^1]);
            Assert.Single(Directory.GetFiles(Path.Combine(_folder, "home"), "*.damaged"));
        }

        byte[] copy = File.ReadAllBytes(Copy("home"));
        // One flipped bit leaves the length as it was, so the damage shows only in the content.
        copy[^9] ^= 1;
        File.WriteAllBytes(Copy("home"), copy);
        Assert.Equal(10, GoldOn("home"));
        // The school has no save of its own. Its 10 gold can only come from this copy, so the
        // start at home must have put a whole one in place of the damaged one.
        Carry("home", "school");
        Assert.Equal(10, GoldOn("school"));
    }

    [Fact]
    public void Without_its_folder_the_game_saves_all_the_same()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "home"));
        // A file stands where the folder belongs, so the folder can't be made; Start already
        // asserts that saving works even so.
        File.WriteAllText(Cloud("home"), "no folder");
        using SavingGame game = Start("home", 3, 10);
        CloudSaves cloud = game.Host.Services.Resolve<CloudSaves>()!;
        Assert.False(cloud.IsAuthenticated);
        File.Delete(Cloud("home"));
        // Once the file is gone, the next save has to find the cloud again without a restart.
        Assert.True(game.Save(1).IsSaved);
        Assert.Equal((true, true), (cloud.IsAuthenticated, File.Exists(Copy("home"))));
        Assert.Empty(game.Host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text));
    }

    /// <summary>
    /// A date counts only behind "ts="; the same date without it isn't read, and null has to be
    /// borne without an exception.
    /// </summary>
    [Theory]
    [InlineData("ts=2030-01-03T12:00:00Z", "2030-01-03T12:00:00Z")]
    [InlineData("2030-01-03T12:00:00Z", "")]
    [InlineData("", "")]
    [InlineData(null, "")]
    public void A_copy_without_a_date_is_older_than_any_save(string? description, string expected) =>
        Assert.Equal(expected, CloudSaves.DecodeDescription(description));
}
