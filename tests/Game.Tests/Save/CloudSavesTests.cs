using Corvane.Engine;
using Corvane.Game.Economy;
using Corvane.Game.Save;

namespace Corvane.Game.Tests.Save;

public sealed class CloudSavesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-cloud-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    private string Cloud(string computer) => Path.Combine(_folder, computer, "cloud");

    private string Copy(string computer) => Path.Combine(Cloud(computer), "slot1.snapshot");

    /// <summary>Starts the game on a computer and, with some gold, saves it there on a day of January.</summary>
    private SavingGame Start(string computer, int day, int gold = 0)
    {
        Directory.CreateDirectory(Path.Combine(_folder, computer));
        var game = new SavingGame(Path.Combine(_folder, computer));
        game.Host.Calendar.Source = () => new DateTimeOffset(2030, 1, day, 12, 0, 0, TimeSpan.Zero);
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

    private int GoldOn(string computer)
    {
        using SavingGame game = Start(computer, 20);
        Assert.Empty(game.Dialogs.Messages);
        return game.Load(1) ? game.Money.Gold : 0;
    }

    [Fact]
    public void The_later_save_wins_on_every_computer()
    {
        Start("home", 3, 10).Dispose();
        Carry("home", "school");
        Assert.Equal(10, GoldOn("school"));

        Start("school", 5, 50).Dispose();
        Start("home", 7, 70).Dispose();
        Carry("school", "home");
        Assert.Equal(70, GoldOn("home"));
        Carry("home", "school");
        Assert.Equal(70, GoldOn("school"));

        // Whoever plays keeps his game, whatever arrives meanwhile.
        using SavingGame game = Start("school", 8, 80);
        Start("home", 9, 90).Dispose();
        Carry("home", "school");
        Sync(game);
        Assert.Equal(80, game.Money.Gold);
    }

    [Fact]
    public void A_lost_slot_comes_back_and_a_damaged_copy_harms_nothing()
    {
        Start("home", 3, 10).Dispose();
        File.WriteAllText(Path.Combine(_folder, "home", SaveSystemManager.GetFileNameForSlot(1)), "damaged");
        using (SavingGame game = Start("home", 4))
        {
            Assert.True(game.Load(1));
            Assert.Equal(10, game.Money.Gold);
            Assert.Contains(SaveTexts.CloudRestored, game.Dialogs.Messages[^1]);
            Assert.Single(Directory.GetFiles(Path.Combine(_folder, "home"), "*.damaged"));
        }

        byte[] copy = File.ReadAllBytes(Copy("home"));
        copy[^9] ^= 1;
        File.WriteAllBytes(Copy("home"), copy);
        Assert.Equal(10, GoldOn("home"));
        Carry("home", "school");
        Assert.Equal(10, GoldOn("school"));
    }

    [Fact]
    public void Without_its_folder_the_game_saves_all_the_same()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "home"));
        File.WriteAllText(Cloud("home"), "no folder");
        using SavingGame game = Start("home", 3, 10);
        CloudSaves cloud = game.Host.Services.Resolve<CloudSaves>()!;
        Assert.False(cloud.IsAuthenticated);
        File.Delete(Cloud("home"));
        Assert.True(game.Save(1).IsSaved);
        Assert.Equal((true, true), (cloud.IsAuthenticated, File.Exists(Copy("home"))));
        Assert.Empty(game.Host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text));
    }

    [Theory]
    [InlineData("ts=2030-01-03T12:00:00Z", "2030-01-03T12:00:00Z")]
    [InlineData("2030-01-03T12:00:00Z", "")]
    [InlineData("", "")]
    [InlineData(null, "")]
    public void A_copy_without_a_date_is_older_than_any_save(string? description, string expected) =>
        Assert.Equal(expected, CloudSaves.DecodeDescription(description));
}
