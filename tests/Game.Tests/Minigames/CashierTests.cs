/*
 * Checks the till first by its bare rules and then inside a running game. The rule tests drive a
 * CashierShift with a seeded Chance: Call brings a customer, Add lays out notes, Submit closes the
 * sale. The game tests work the same shift through CashierMiniGameUI, by keys or by its methods,
 * and watch purse, quest and clock. Notes works out the change that each of them lays out, and
 * Serve gives it and expects the sale to succeed.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Save;
using Corvane.Play;

namespace Corvane.Game.Tests.Minigames;

public sealed class CashierTests
{
    [Fact]
    public void Everybody_pays_more_than_he_must_and_can_be_given_the_difference()
    {
        var shift = new CashierShift(new Chance(7));
        for (int i = 1; i <= 3000; i++)
        {
            shift.Call();
            // Customers are numbered from 1 without gaps, and what is paid is exactly the price
            // and the change together.
            Assert.Equal((i, shift.Price + shift.Change), (shift.Customers, shift.Payment));
            Assert.InRange(shift.Price, 1_000, 98_900);
            // The change is bounded by the price as well: somebody who buys for 1,000 gets back
            // 3,000 at most.
            Assert.InRange(shift.Change, 100, Math.Min(123_200, 3 * shift.Price));
            Assert.True(Notes(shift.Change).Count <= 7);

            // A round sum, or small money added for a round one back.
            Assert.True(shift.Payment % 500 == 0 || shift.Change % 500 == 0, $"{shift.Payment} for {shift.Price}");
            // Nothing was laid out, so this sale fails; it only finishes with the customer before
            // the next is called.
            shift.Submit();
        }
    }

    [Fact]
    public void Right_change_sells_once_and_wrong_change_costs_what_is_missing_or_too_much()
    {
        var shift = new CashierShift(new Chance(3));
        // Submit has three answers: null if nobody is being served, false for wrong change and
        // true for right change.
        Assert.Null(shift.Submit());
        shift.Call();
        Assert.False(shift.Submit());
        // The mistake cannot push the revenue below 0, and the sales below are not charged for it
        // afterwards.
        Assert.Equal(0, shift.Revenue);

        int sold = 0;
        for (int i = 0; i < 3; i++)
        {
            shift.Call();
            Serve(shift);
            sold += shift.Price;
            // The sale is closed, so a second Submit has nobody to serve and another coin is
            // refused; neither may change the revenue.
            Assert.Null(shift.Submit());
            Assert.False(shift.Add(100));
            Assert.Equal(sold, shift.Revenue);
        }

        // A hundredth of the sales, cut down to full hundreds: 56,700 sold gives 567 and so a wage
        // of 500.
        Assert.Equal((int)Math.Round(sold / 100m) / 100 * 100, shift.Wage);
        shift.Call();
        // The right change and one coin of 500 on top, so exactly 500 too much is given and the
        // revenue falls by that.
        foreach (int note in Notes(shift.Change).Append(500))
        {
            shift.Add(note);
        }

        Assert.False(shift.Submit());
        Assert.Equal(sold - 500, shift.Revenue);
    }

    /// <summary>Too little for one and too much for the next are two mistakes, also where nothing was taken yet that they could cost.</summary>
    [Fact]
    public void Wrong_change_adds_up_and_is_never_set_against_each_other()
    {
        var shift = new CashierShift(new Chance(5));
        int wrong = 0;
        foreach (int more in (int[])[0, 2_000])
        {
            shift.Call();
            if (more > 0)
            {
                Notes(shift.Change).ForEach(note => shift.Add(note));
                shift.Add(1_000);
                shift.Add(1_000);
            }

            // Each mistake is added by its size. If the first customer lacks 3,000 and the second
            // gets 2,000 too much, 5,000 is lost and not 1,000.
            wrong += Math.Abs(shift.Given - shift.Change);
            Assert.False(shift.Submit());
        }

        Assert.Equal((wrong, 0), (shift.Lost, shift.Revenue));
    }

    /// <summary>
    /// Model players at the till for ten hours. Each looks, reckons, and lays out note by note; some of his sums are wrong. So
    /// somebody middling has the wage of a day in half a minute, and whoever only hammers never has.
    /// </summary>
    [Theory]
    [InlineData(2.9, 0.72, 0.86, 80_000, 110_000)]
    [InlineData(2.7, 0.64, 0.97, 100_000, 130_000)]
    [InlineData(1.9, 0.40, 0.98, 140_000, 190_000)]
    [InlineData(0.0, 0.10, 0.00, 0, 0)]
    public void Whoever_reckons_well_earns_more_in_an_hour(double thinks, double note, float right, int least, int most)
    {
        const double Between = 1.25, Hour = 3600.0;
        // One Chance for all ten hours: each hour has other customers, yet the whole run repeats
        // exactly.
        var chance = new Chance(11);
        int wages = 0;
        for (int hour = 0; hour < 10; hour++)
        {
            var shift = new CashierShift(chance);
            for (double time = 0.0; time < Hour;)
            {
                shift.Call();
                // With the first row and a change of five notes, a customer takes 2.9 + 5 × 0.72 +
                // 1.25 = 7.75 seconds, which makes about 464 in an hour.
                time += thinks + note * Notes(shift.Change).Count + Between;
                // Who is never right skips ten notes below. That is more than the seven a change
                // can take, so he lays out nothing.
                if (chance.Happens(right))
                {
                    Serve(shift);
                }
                else
                {
                    // He forgets the last coin; who only hammers on one key gives nothing at all.
                    Notes(shift.Change).SkipLast(right > 0f ? 1 : 10).ToList().ForEach(coin => shift.Add(coin));
                    Assert.False(shift.Submit());
                }
            }

            wages += shift.Wage;
        }

        Assert.InRange(wages / 10, least, most);
    }

    [Fact]
    public void Whoever_hammers_on_every_key_serves_each_customer_once_and_is_paid_once()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Registry.SwitchScene(game.Place("Mini_Market"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Mini_Market");
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        CashierMiniGameTrigger counter = game.Host.World.Find<CashierMiniGameTrigger>()!;
        CashierMiniGameUI till = counter.cashierMiniGame!;
        MoneyManager money = game.Host.Services.Resolve<MoneyManager>()!;
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        // The steps of D10 under the id M06, so that the work at the till moves a quest with this
        // id.
        var job = new QuestSO { questId = "M06", objectiveConfigs = game.Host.Assets.Get<QuestSO>("D10")!.objectiveConfigs };
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(job, game.Host.Texts), QuestStatus.Active);
        int reports = 0, before = money.Gold;
        // Counts updates of this quest only; in the end there must be exactly one, however often
        // the till was opened and closed.
        quests.OnObjectiveUpdated += (quest, _) => reports += quest == "M06" ? 1 : 0;
        player.Teleport(counter.Transform.Position, player.Transform.Rotation);
        game.Until(() => counter.IsPlayerInRange);
        System.Numerics.Vector3 place = player.Transform.Position;

        // The key that takes over the till is still held, and gives nothing away.
        game.Host.Devices.Set(Key.E, true);
        game.Until(() => till.Shift != null);
        game.Seconds(0.5);
        // Half a second with the key held has neither closed the first sale nor called a second
        // customer.
        Assert.Equal((1, true), (till.Shift!.Customers, till.Shift.IsServing));
        int sold = 0;
        for (int i = 1; i <= 3; i++)
        {
            game.Host.Devices.Set(Key.E, false);
            game.Until(() => till.Shift.Customers == i);
            foreach (int note in Notes(till.Shift.Change))
            {
                // The number keys follow the order of CashierShift.Notes, with One for its first
                // entry, so the index of a note leads to its key.
                Press(Key.One + CashierShift.Notes.ToList().IndexOf(note));
            }

            Assert.Equal(till.Shift.Change, till.Shift.Given);
            Assert.True(till.whisper is { IsActive: true }, "The quest has words for this customer.");
            Assert.False(till.bubble!.ScreenArea.Overlaps(((Rectangle)till.whisper.Transform).ScreenArea), "One speaks over the other.");
            sold += till.Shift.Price;
            Assert.InRange(till.Shift.Price, 12_000, 29_000);
            game.Host.Devices.Set(Key.W, true);
            // Only the first E closes the sale. The rest, with coins, Open and Interact between
            // them, must neither sell again nor start another shift.
            for (int times = 0; times < 5; times++)
            {
                Press(Key.E);
                Press(Key.Five);
                counter.cashierMiniGame!.Open();
                counter.Interact(null);
            }

            Assert.Equal((i, sold), (till.Shift.Customers, till.Shift.Revenue));

            // A game that ends now has the wage all the same.
            game.Seconds(0.1);
            // The purse itself stays as it was while he works; the saved profile already holds the
            // wage so far.
            Assert.Equal((before, before + till.Shift.Wage), (money.Gold, game.Host.Services.Resolve<SaveSystemManager>()!.GetSaveData()!.Profile!.playerMoney));
        }

        // Read before the till closes, to be compared with the purse at the very end.
        int wage = till.Shift.Wage;
        for (int times = 0; times < 5; times++)
        {
            // Closing is asked for again and again, in three ways, but may pay only once.
            till.EndGame();
            Press(Key.Escape);
            Press(Key.E);
        }

        game.Until(() => !till.Object.IsActive);
        game.Host.Devices.Set(Key.W, false);
        game.Seconds(0.5);

        // Who has come to rest reads what he has earned, then what he has finished, and goes on.
        Press(Key.Enter);
        game.Seconds(2.0);
        Press(Key.Enter);
        game.Seconds(1.0);

        // Whoever changes his mind, with all fingers at once.
        foreach (double moment in new[] { 0.1, 0.4, 1.0 })
        {
            // Opened and left without a sale, at three different moments after the opening; none
            // of these visits may pay, report or leave the player stuck.
            till.Open();
            game.Seconds(moment);
            game.Host.Devices.Set(Key.One, true);
            game.Host.Devices.Set(Key.E, true);
            Press(Key.Escape);
            game.Host.Devices.Set(Key.One, false);
            game.Host.Devices.Set(Key.E, false);
            game.Until(() => !till.Object.IsActive);
            game.Seconds(0.5);
            Press(Key.Enter);
            game.Seconds(0.5);
        }

        Assert.Equal((before + wage, 1), (money.Gold, reports));
        Assert.InRange(System.Numerics.Vector3.Distance(place, player.Transform.Position), 0f, 0.3f);
        Assert.True(game.IsPlayable);
        Assert.Equal(0, till.line!.Transform.ChildCount);
        Assert.Equal("", string.Join("\n", game.Errors));

        // A press of 0.034 seconds lasts a little more than two frames at 60 a second, far shorter
        // than a person's.
        void Press(Key key)
        {
            game.Host.Devices.Set(key, true);
            game.Seconds(0.034);
            game.Host.Devices.Set(key, false);
            game.Seconds(0.034);
        }
    }

    /// <summary>He works through the evening into the night: the clock goes on, the purse gets empty, and Koko Halim says why.</summary>
    [Fact]
    public void Wages_come_out_of_a_purse_and_work_takes_its_hours()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        quests.RegisterQuestFromSave(RuntimeQuest.FromDefinition(quests.FindDefinition("M03")!, game.Host.Texts), QuestStatus.Completed);
        game.Registry.SwitchScene(game.Place("Mini_Market"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Mini_Market");
        CashierMiniGameUI till = game.Host.World.Find<CashierMiniGameTrigger>()!.cashierMiniGame!;
        MoneyManager money = game.Host.Services.Resolve<MoneyManager>()!;
        TimeManager clock = game.Host.World.Find<TimeManager>()!;
        clock.SetTimeAndDay(21f, 4);
        int before = money.Gold;
        till.Open();
        for (int i = 1; till.Wage < Purses.DailyWage; i++)
        {
            Assert.True(till.whisper is { IsActive: false }, "He has been told already.");
            // Ends the test if the wage stops growing, where the loop would otherwise run for
            // ever.
            Assert.InRange(i, 1, 60);
            game.Until(() => till.Shift is { IsServing: true });
            Notes(till.Shift!.Change).ForEach(till.AddChange);
            till.SubmitChange();
            // Each customer takes a third of an hour. The ninth brings the clock from 21 to 24,
            // which reads as day 5 at 0 and is counted here as 24 hours from the start of day 4.
            Assert.Equal(21f + i / 3f, (clock.CurrentDay - 4) * 24f + clock.CurrentTime, 0.1f);
        }

        game.Until(() => till.Shift is { IsServing: true });
        Assert.True(till.whisper is { IsActive: true });
        till.EndGame();
        game.Until(() => !till.Object.IsActive);
        // Exactly the daily wage arrives, whatever the last sale may have earned beyond it.
        Assert.Equal(Purses.DailyWage, money.Gold - before);

        // Whoever goes on that day works for nothing, and knows it.
        clock.SetTimeAndDay(clock.CurrentTime, 4);
        // The day was set back to 4 because the work may have passed midnight, and the same day's
        // purse is to be found empty. The notice is there at once, before anybody is served.
        till.Open();
        Assert.True(till.whisper is { IsActive: true });
        Notes(till.Shift!.Change).ForEach(till.AddChange);
        till.SubmitChange();
        till.EndGame();
        game.Until(() => !till.Object.IsActive);
        Assert.Equal(Purses.DailyWage, money.Gold - before);
        Assert.Equal("", string.Join("\n", game.Errors));
    }

    /// <summary>
    /// Needs a customer who is being served and nothing laid out yet; otherwise the exact change
    /// would not come out right.
    /// </summary>
    private static void Serve(CashierShift shift)
    {
        Notes(shift.Change).ForEach(note => Assert.True(shift.Add(note)));
        Assert.True(shift.Submit());
    }

    /// <summary>The change from the top: fifties, tens, ones, coins.</summary>
    private static List<int> Notes(int change)
    {
        var notes = new List<int>();
        // Taking the largest first relies on Notes being in rising order. With 1,000 and 500 as
        // the next sizes down, 2,500 becomes 1,000, 1,000 and 500; a change of 0 gives an empty
        // list.
        foreach (int note in CashierShift.Notes.Reverse())
        {
            for (; change >= note; change -= note)
            {
                notes.Add(note);
            }
        }

        return notes;
    }
}
