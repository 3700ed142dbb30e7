/*
 * Measures what a player can gain in two weeks by turning the calendar back. For each Way the test
 * calls Take on the proper day and eight days earlier, several times a day, then saves, loads and
 * goes on to the next day. Take tries to collect as much as it can and adds what it was given to
 * _matches, _prints or _earned; the other ways are read from the purse at the end. The gain must
 * lie in the range that honest play would give.
 */
using Corvane.Engine;
using Corvane.Game.Economy;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Kiosk;
using Corvane.Game.Tests.Save;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Tests.Economy;

/// <summary>
/// Somebody who wants everything for nothing: for two weeks he turns the calendar back and on again several times a day, takes whatever
/// he is offered, and starts the game anew.
/// </summary>
public sealed class CalendarTrickTests : IDisposable
{
    /// <summary>
    /// Each trick takes twice, so a case makes 14 * 3 * 2 = 84 attempts.
    /// </summary>
    private const int Days = 14, Tricks = 3, Diamonds = 2_000, Gold = 100_000;

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-tricks-").FullName;
    private readonly SavingGame _game;
    private readonly MotorcycleManager _ride;
    /// <summary>
    /// Noon on a Monday, so the run begins with a week and stays clear of midnight.
    /// </summary>
    private DateTimeOffset _now = new(2026, 1, 5, 12, 0, 0, TimeSpan.Zero);
    private int _matches, _prints, _earned;

    public CalendarTrickTests()
    {
        _game = new SavingGame(_folder);
        // The source reads the field at each call, so changing _now is all it takes to move the
        // game's calendar.
        _game.Host.Calendar.Source = () => _now;
        // Created inactive, so that the list of motorcycles is filled before the manager comes to
        // life.
        SceneObject shop = _game.Host.World.Create("Motorcycles", active: false);
        _ride = shop.Add<MotorcycleManager>();
        _ride.motorcycles = [.. new[] { "embah", "kurir", "capung" }.Select(key => _game.Host.Assets.Get<MotorcycleDataSO>(key)!)];
        shop.SetActive(true);
        _game.StartNew(1);
    }

    /// <summary>
    /// Public because it is a parameter type of a public test method.
    /// </summary>
    public enum Way
    {
        Presents,
        Boards,
        Matches,
        Codes,
        Booth,
        Motorcycles,
        Till,
        Titles,
        Papers,
    }

    public void Dispose()
    {
        // The game goes first, since it works in the folder that is deleted next.
        _game.Dispose();
        Directory.Delete(_folder, true);
    }

    /// <param name="most">
    /// 20 diamonds a week from the fridge; 30 from each board, and two weeks touch three; three matches a day; each code once; what the booth
    /// gives back makes ten prints out of eight; a motorcycle costs its price, once; the till
    /// pays a thousand on three of the game's days, as papers do; and there is one purse a day for the title of the ring.
    /// </param>
    [Theory]
    [InlineData(Way.Presents, 40, 40)]
    [InlineData(Way.Boards, 150, 180)]
    [InlineData(Way.Matches, 42, 42)]
    [InlineData(Way.Codes, 60, 60)]
    [InlineData(Way.Booth, 110, 150)]
    [InlineData(Way.Motorcycles, 0, 0)]
    [InlineData(Way.Till, 42_000, 42_000)]
    [InlineData(Way.Titles, 14, 14)]
    [InlineData(Way.Papers, 42, 42)]
    public void Two_weeks_pay_for_two_weeks(Way way, int least, int most)
    {
        // Except at the booth he starts without diamonds, so the final amount is the gain itself.
        // At the booth 2,000 diamonds buy eleven tens at 180, which is the lower bound of 110;
        // diamonds won there pay for the rest.
        _game.Money.SetCurrency(CurrencyType.Diamond, way == Way.Booth ? Diamonds : 0);
        _game.Money.SetCurrency(CurrencyType.Gold, Gold);
        for (int day = 0; day < Days; day++)
        {
            for (int trick = 0; trick < Tricks; trick++)
            {
                Take(way);
                // Eight days are more than a week, so each jump lands on another day and in
                // another week.
                _now = _now.AddDays(-8);
                Take(way);
                _now = _now.AddDays(8);
            }

            // Saving and loading each day shows that what was already taken is remembered in the
            // save and not just in memory.
            Assert.True(_game.Save(1).IsSaved);
            Assert.True(_game.Load(1));
            _now = _now.AddDays(1);
        }

        // For motorcycles the prices are added back to the gold left over. The result is 0 only if
        // what was spent equals the three prices together: paying twice gives less, a free one
        // more.
        int gain = way switch
        {
            Way.Matches => _matches,
            Way.Booth => _prints,
            Way.Till or Way.Titles or Way.Papers => _earned,
            Way.Motorcycles => _game.Money.Gold + _ride.motorcycles.Sum(static one => one.price) - Gold,
            _ => _game.Money.Diamond,
        };
        Assert.InRange(gain, least, most);
    }

    private void Take(Way way)
    {
        switch (way)
        {
            case Way.Presents:
                Get<DailyLoginRewardManager>().UpdateDailyLoginStatus();
                Get<DailyLoginRewardManager>().ClaimReward(Get<DailyLoginRewardManager>().GetCurrentDay() - 1);
                _game.Frame();
                break;
            case Way.Boards:
                // Reputation is set in the record, so the services must be told to read it again
                // before the week is synced and points are added.
                _game.Record.Gangs.repTotal = 60_000;
                _game.Saves.NotifyReloadFromSave();
                Get<WeeklyLeaderboardServiceImpl>().SyncWeek();
                Get<GangPointsServiceImpl>().AddPoints(60_000);
                // He claims each place on both boards, whichever he holds. At 30 a board, two
                // boards over three weeks give at most 180.
                for (int place = 1; place <= LeaderboardRewards.Places; place++)
                {
                    Get<LeaderboardRewards>().Claim(LeaderboardKind.Gang, place);
                    Get<LeaderboardRewards>().Claim(LeaderboardKind.Individual, place);
                }

                break;
            case Way.Matches:
                // The loop uses up slots until no challenge is accepted, counting each in its last
                // clause. It ends only because ConsumeSlot lowers what is left.
                for (; Get<SparringServiceImpl>().CanAcceptChallenge; _matches++)
                {
                    Get<SparringServiceImpl>().ConsumeSlot();
                }

                break;
            case Way.Codes:
                Array.ForEach(["NC6", "kc6", " 2006 "], code => Get<RedeemCodeManager>().RedeemCode(code));
                break;
            case Way.Till:
                // Two shifts a day, and straight to bed.
                for (int night = 0; night < 4; night++)
                {
                    _game.Clock.SetTimeAndDay(8f, _game.Clock.CurrentDay + 1);
                    for (int shift = 0; shift < 2; shift++)
                    {
                        // With 1,000 a day the first shift pays 700 and the second the remaining
                        // 300. On a day that pays nothing, left is 0 and so is paid.
                        int left = Get<Purses>().WageLeft, paid = Math.Min(left, 700);
                        _earned += paid;
                        // NoteWage gets the day's total and not the shift's pay: 1000 - 1000 + 700
                        // = 700 first, then 1000 - 300 + 300 = 1000.
                        Get<Purses>().NoteWage(_game.Clock.CurrentDay, Purses.DailyWage - left + paid);
                    }
                }

                break;
            case Way.Papers:
                // Four game days are tried at each visit, more than the three that may pay in one
                // calendar day.
                for (int night = 0; night < 4; night++)
                {
                    _game.Clock.SetTimeAndDay(8f, _game.Clock.CurrentDay + 1);
                    _earned += Get<Purses>().TakePaper() ? 1 : 0;
                }

                break;
            case Way.Titles:
                // Asked before TakeTitle, so that a purse counts only while it is still there to
                // take.
                _earned += Get<Purses>().HasTitle ? 1 : 0;
                Get<Purses>().TakeTitle();
                break;
            case Way.Booth:
                // Once the diamonds run out the pull comes back empty and adds nothing.
                _prints += Get<GachaDraw>().Pull(true).Count;
                break;
            default:
                for (int place = 0; place < _ride.motorcycles.Count; place++)
                {
                    _ride.TryPurchaseMotorcycle(place);
                    _ride.SelectMotorcycle(place);
                }

                _ride.TakeFirst();
                break;
        }
    }

    private T Get<T>() where T : class => _game.Host.Services.Resolve<T>()!;
}
