/*
 * Checks the daily present from the fridge: which day of the week of seven is paid, what a missed
 * day or a wrong clock does, and that a present is paid once even if the program ends in between.
 * Play starts and saves a game in slot 1 with known diamond rewards, and Visit sets the calendar,
 * updates the status and may claim. Games opened on the same folder share its saves and
 * preferences, which is how a restart is played.
 */
using Corvane.Game.Combat.Blows;
using Corvane.Game.Kiosk;
using Corvane.Game.Player;
using Corvane.Game.Tests.Save;
using Corvane.Game.Things;
using Corvane.Play;

namespace Corvane.Game.Tests.Economy;

/// <summary>The fridge at home, day after day.</summary>
public sealed class PresentTests : IDisposable
{
    /// <summary>
    /// Day 0 of all visits; the week that begins here runs over the turn of the year.
    /// </summary>
    private static readonly DateTimeOffset s_first = new(2026, 12, 28, 12, 0, 0, TimeSpan.Zero);

    /// <summary>
    /// Six days add up to 90 and the whole week to 130; 142 is a week and the first day of another.
    /// </summary>
    private static readonly int[] s_week = [12, 12, 15, 15, 18, 18, 40];

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-presents-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <param name="forgets">Whether a missed day begins the week anew.</param>
    [Theory]
    [InlineData("0 0", true, 12, 1)]
    [InlineData("0 1 2 3 4 5", true, 90, 6)]
    [InlineData("0 1 2 3 4 5 6", true, 130, 1)]
    [InlineData("0 1 2 3 4 5 6 7", true, 142, 1)]
    [InlineData("0 1 3", true, 36, 1)]
    [InlineData("0 1 3", false, 39, 3)]
    [InlineData("0 2 3 4 5 6 7 8", true, 142, 1)]
    [InlineData("0 2 3 4 5 6 7 8", false, 142, 1)]
    [InlineData("0 1 look2 3", true, 36, 1)]
    [InlineData("0 1 -3 0 1", true, 24, 2)]
    [InlineData("0 400 1 2", true, 51, 3)] // the clock was wrong for a day
    [InlineData("400 401 402 403 404 405 406 407 408 0 1", true, 178, 2)] // and for longer than is remembered
    public void One_a_day_seven_in_a_row(string visits, bool forgets, int diamonds, int day)
    {
        using SavingGame game = Play();
        // With "0 1 3" the missed day starts anew and gives 12 + 12 + 12 = 36 on day 1; without
        // the rule the week goes on with 12 + 12 + 15 = 39 on day 3.
        Fridge(game).GetDailyLoginConfig()!.resetStreakOnMissedDay = forgets;
        foreach (string visit in visits.Split(' '))
        {
            // A "look" opens the fridge and takes nothing, which counts as a missed day: "0 1
            // look2 3" ends at 36 like "0 1 3".
            Visit(game, int.Parse(visit.Replace("look", "")), !visit.StartsWith("look"));
        }

        // After the seventh present the current day is 1 again. In "0 400 1 2" the far day starts
        // a week with 12, and the visits after it go on with 12 and 15: 51 in all, on day 3.
        Assert.Equal((diamonds, day), (game.Money.Diamond, Fridge(game).GetCurrentDay()));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_program_that_dies_after_the_present_has_paid_it_once(bool remembersTheWeek)
    {
        using (SavingGame game = Play())
        {
            Visit(game, 0, true);
            Visit(game, 1, true);
        }

        // Takes the second day's mark out of the preferences, as if the program had died before
        // writing it, while the saved game keeps the diamonds.
        if (!remembersTheWeek)
        {
            string file = Path.Combine(_folder, "preferences.json");
            string kept = File.ReadAllText(file).Replace("[true,true,", "[true,false,").Replace("""[true,true,""", """[true,false,""");
            // Replace says nothing when it finds nothing; without this check the case could pass
            // with the mark still there.
            Assert.Contains("[true,false,", kept);
            File.WriteAllText(file, kept);
        }

        using var again = new SavingGame(_folder);
        Assert.True(again.Load(1));
        // The new game has its own list of rewards to be filled before anything is claimed.
        FillWithDiamonds(again);
        Visit(again, 1, true);
        // Still 12 + 12: the second day is not paid again, even where the preferences have lost
        // its mark. The next day then brings 15, which makes 39.
        Assert.Equal(24, again.Money.Diamond);
        Visit(again, 2, true);
        Assert.Equal(39, again.Money.Diamond);
    }

    /// <summary>
    /// Broken JSON, no object, a ninth day with no list of claims, and a date in another form: each
    /// must be dropped for a fresh week that pays its first 12.
    /// </summary>
    [Theory]
    [InlineData("{")]
    [InlineData("null")]
    [InlineData("""{"WeekStartDate":"2569-12-28","CurrentDay":9,"ClaimedDays":[],"LastLoginDate":"2569-12-28"}""")]
    [InlineData("""{"WeekStartDate":"2026-12-28","CurrentDay":1,"ClaimedDays":[false,false,false,false,false,false,false],"LastLoginDate":"28.12.2026"}""")]
    public void A_record_that_cannot_be_right_begins_a_week(string record)
    {
        using SavingGame game = Play();
        game.Host.Preferences.SetText("DailyLoginData", record);
        Visit(game, 0, true);
        Assert.Equal((12, true), (game.Money.Diamond, Fridge(game).GetClaimedDays()[0]));
    }

    [Fact]
    public void What_could_not_be_saved_is_not_counted()
    {
        using SavingGame game = Play();
        string path = game.Saves.GetSlotFilePath(1);
        Assert.True(game.Save(1).IsSaved);
        // Holds the slot file open with no sharing, so that the save belonging to the claim fails.
        // The file has to exist already, since FileMode.Open makes none.
        using (new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Visit(game, 0, true);
        }

        // Had the day been remembered without a save, the player would have lost the present for
        // good.
        Assert.Equal("", game.Host.Preferences.GetText("DailyLoginData"));
    }

    [Fact]
    public void Things_and_clothes_are_really_there_and_what_does_not_exist_is_not_eaten()
    {
        using SavingGame game = Play();
        List<DailyRewardData> week = Fridge(game).GetDailyLoginConfig()!.weeklyRewards;
        week[0] = new DailyRewardData { Type = DailyRewardType.Item, ItemId = "coffee", Amount = 2 };
        week[1] = new DailyRewardData { Type = DailyRewardType.Skin, ItemId = "set_crown" };
        // No such costume exists, so the claim must fail and the third day stays unclaimed.
        week[2] = new DailyRewardData { Type = DailyRewardType.Skin, ItemId = "set_emperor" };
        for (int day = 0; day < 3; day++)
        {
            Visit(game, day, true);
        }

        Assert.Equal(["coffee", "coffee"], game.Host.Services.Resolve<InventoryManager>()!.GetOwnedItems().Select(static item => item.itemID));
        Assert.Contains("set_crown", game.Record.Inventory.ownedSkins);
        Assert.Equal([true, true, false], Fridge(game).GetClaimedDays().Take(3));
    }

    [Fact]
    public void Points_go_to_whoever_opens_the_fridge()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        DailyLoginRewardManager fridge = game.Service<DailyLoginRewardManager>();
        PlayerStats stats = game.Service<PlayerRegistry>().GetComponent<PlayerStats>()!;
        int before = stats.AvailableStatPoints;
        fridge.GetDailyLoginConfig()!.weeklyRewards[0] = new DailyRewardData { Type = DailyRewardType.Stats, Amount = 3 };
        // The status has to be brought up to date before a claim; Visit does the same for the
        // other tests.
        fridge.UpdateDailyLoginStatus();
        Assert.True(fridge.ClaimReward(0));
        Assert.Equal(before + 3, stats.AvailableStatPoints);
    }

    private static DailyLoginRewardManager Fridge(SavingGame game) => game.Host.Services.Resolve<DailyLoginRewardManager>()!;

    /// <summary>
    /// Saves once at the start, so that slot 1 can be loaded or locked later.
    /// </summary>
    private SavingGame Play()
    {
        var game = new SavingGame(_folder);
        game.StartNew(1);
        FillWithDiamonds(game);
        Assert.True(game.Save(1).IsSaved);
        return game;
    }

    /// <summary>Each day can then be told by what it brought.</summary>
    private static void FillWithDiamonds(SavingGame game)
    {
        List<DailyRewardData> week = Fridge(game).GetDailyLoginConfig()!.weeklyRewards;
        for (int day = 0; day < week.Count; day++)
        {
            week[day] = new DailyRewardData { Type = DailyRewardType.Gem, Amount = s_week[day] };
        }
    }

    private static void Visit(SavingGame game, int day, bool takes)
    {
        game.Host.Calendar.Source = () => s_first.AddDays(day);
        DailyLoginRewardManager fridge = Fridge(game);
        fridge.UpdateDailyLoginStatus();
        if (takes)
        {
            // The current day counts from 1 and ClaimReward from 0. The answer is not looked at,
            // because some visits come on a day that is already taken.
            fridge.ClaimReward(fridge.GetCurrentDay() - 1);
            for (int frame = 0; frame < 10; frame++)
            {
                game.Frame();
            }
        }
    }
}
