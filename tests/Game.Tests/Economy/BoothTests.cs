/*
 * Tests the print booth on three levels: GachaRules alone over many draws, GachaDraw with its
 * purse, counters and history across a restart, and GachaUI worked by keys. The tests on
 * SavingGame begin with Play, which starts slot 1 in the temporary folder with a chosen number of
 * diamonds. The restart test opens the same folder again, so what it reads there must have been
 * written by the first game.
 */
using Corvane.Engine.Input;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Kiosk;
using Corvane.Game.Tests.Save;
using Corvane.Game.UI.Goods;
using Corvane.Play;

namespace Corvane.Game.Tests.Economy;

/// <summary>Foto Kilat keeps what it promises, and forgets nothing.</summary>
public sealed class BoothTests : IDisposable
{
    /// <summary>
    /// Enough draws for the tolerance below: for independent draws with a share of one half the
    /// standard deviation is about 0.0016, so 0.005 is some three times that.
    /// </summary>
    private const int Draws = 100_000;

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-booth-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void In_the_long_run_everything_comes_as_often_as_the_slate_says()
    {
        using SavingGame game = Play(0);
        GachaPoolSO pool = Booth(game).Pool;
        var rules = new GachaRules(pool);
        var counters = default(PullCounters);
        var counts = new Dictionary<(GachaRewardType, GachaTier), int>();
        int sinceCostume = 0, sinceRare = 0;
        for (int i = 0; i < Draws; i++)
        {
            // The rules are asked directly, past the purse, so no diamonds are needed. The
            // counters go in by reference and carry the run of misses from one draw to the next.
            GachaReward print = rules.Draw(ref counters, game.Host.Chance, static _ => true);
            counts[(print.rewardType, print.tier)] = counts.GetValueOrDefault((print.rewardType, print.tier)) + 1;
            // The comparison takes in SR and the tiers ordered before it, so a better print also
            // ends the wait for a costume.
            sinceCostume = print.tier <= GachaTier.SR ? 0 : sinceCostume + 1;
            sinceRare = print.tier == GachaTier.SSR ? 0 : sinceRare + 1;
            // Nine misses in a row are the most allowed: the counter may reach 9, and the tenth
            // print must set it back to 0. For SSR the fiftieth must.
            Assert.True(sinceCostume < 10 && sinceRare < 50);
        }

        foreach ((PrintKind kind, float share) in Booth(game).GetShares())
        {
            // A kind that was never drawn counts as 0 instead of throwing, and fails here if its
            // promised share is above the tolerance.
            Assert.Equal(share, counts.GetValueOrDefault((kind.Type, kind.Tier)) / (float)Draws, 0.005f);
        }
    }

    [Fact]
    public void Both_promises_come_nearer_with_each_print_also_over_a_restart()
    {
        // Declared outside the using block, because the values are compared after the first game
        // is closed.
        int rare, costume;
        using (SavingGame game = Play(199))
        {
            Assert.Equal((50, 10), (Booth(game).PullsUntilSSR, Booth(game).PullsUntilSR));
            Assert.Single(Booth(game).Pull(false));
            Assert.Equal(10, Booth(game).GetHistory().entries.Count + 9);
            game.Money.SetCurrency(CurrencyType.Diamond, 179);
            // One diamond short of 180, ten prints are refused whole: no print comes, and the
            // purse keeps its 179.
            Assert.Empty(Booth(game).Pull(true));
            Assert.Equal(179, game.Money.Diamond);
            game.Money.SetCurrency(CurrencyType.Diamond, 180);
            IReadOnlyList<GachaReward> ten = Booth(game).Pull(true);
            Assert.Contains(ten, print => print.tier <= GachaTier.SR);
            int last = ten.ToList().FindLastIndex(print => print.tier == GachaTier.SSR);
            (rare, costume) = (Booth(game).PullsUntilSSR, Booth(game).PullsUntilSR);
            // Without an SSR among the ten, the single print and the ten leave 50 - 11 = 39.
            // Otherwise the count starts again after the last one: at index 3 six prints follow,
            // which leaves 44.
            Assert.Equal(last < 0 ? 39 : 50 - (9 - last), rare);
            // Save is not called in this test; one more frame and the closing of the game must be
            // enough to keep counters and history.
            game.Frame();
        }

        using var again = new SavingGame(_folder);
        Assert.True(again.Load(1));
        // The numbering goes on from the single print, so the last of the ten is number 11.
        Assert.Equal((rare, costume, 11), (Booth(again).PullsUntilSSR, Booth(again).PullsUntilSR, Booth(again).GetHistory().entries[^1].index));
    }

    [Fact]
    public void What_he_has_is_not_printed_again_and_damaged_values_begin_anew()
    {
        using SavingGame game = Play(100_000);
        // A negative number, a word and broken JSON are planted before the first pull. Drawing
        // must neither throw nor carry them on.
        game.Saves.SetStringValue("Gacha_PullsSinceSR", "-7");
        game.Saves.SetStringValue("Gacha_PullsSinceSSR", "many");
        game.Saves.SetStringValue("Gacha_History", "{\"entries\":[");
        var prints = new List<GachaReward>();
        for (int i = 0; i < 30; i++)
        {
            prints.AddRange(Booth(game).Pull(true));
        }

        List<object> costumes = [.. prints.Where(static print => print.rewardType == GachaRewardType.COSTUME).Select(static print => print.rewardObject!)];

        Assert.Equal(costumes.Distinct().Count(), costumes.Count);
        // Three hundred prints are enough to bring each costume of both lists, and the check above
        // rules out repeats.
        Assert.Equal(Booth(game).Pool.costumesNormal.Count + Booth(game).Pool.costumesRare.Count, costumes.Count);
        // The history keeps 100 entries while the numbering runs on to 300, so the oldest are
        // dropped and the newest stands last.
        Assert.Equal(100, Booth(game).GetHistory().entries.Count);
        Assert.Equal(300, Booth(game).GetHistory().entries[^1].index);

        // Nobody stands in the street here: what he learned waits for him.
        Assert.Equal(prints.Where(static print => print.rewardType == GachaRewardType.EXP).Sum(static print => print.quantity), game.Saves.GetCharacterStats("arga")!.currentXP);
    }

    [Fact]
    public void By_keys_alone_ten_prints_are_taken_and_the_chances_are_one_key_away()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Service<MoneyManager>().SetCurrency(CurrencyType.Diamond, 180);
        game.Service<Screens>().Open(Screens.Kiosk, ShopPage.Gacha);
        game.Until(() => game.Host.World.Find<GachaUI>() != null);
        game.Seconds(0.5);
        GachaUI booth = game.The<GachaUI>();
        game.Press(Key.Enter);
        Assert.True(booth.IsRevealing);

        // A beginner learns something from a print, and not everything.
        Assert.All(game.Service<GachaDraw>().GetHistory().entries.Where(static print => print.type == nameof(GachaRewardType.EXP)), static print => Assert.InRange(print.qty, 1, 80));
        // The second Enter cuts the revealing short, so that all ten prints lie open; the third
        // closes the popup.
        game.Press(Key.Enter);
        game.Seconds(0.3);
        Assert.Equal((false, 10), (booth.IsRevealing, booth.rewardPopupContainer!.ChildCount));
        game.Press(Key.Enter);
        Assert.False(booth.rewardPopup!.IsActive);
        game.Seconds(0.2);
        game.Press(Key.Tab);
        Assert.Contains("%", game.The<GachaNoticesUI>().ratesText!.Text);
        Assert.Contains("#10", game.The<GachaNoticesUI>().historyText!.Text);
        game.Seconds(0.2);
        game.Press(Key.Tab);
        game.Seconds(0.2);

        // Back leads to where one came from, and not into a kiosk that one never opened.
        game.Press(Key.Escape);
        game.Until(() => game.Host.World.Find<ShopUI>() == null);
        Assert.Equal(1f, game.Host.Time.Scale);
    }

    private static GachaDraw Booth(SavingGame game) => game.Host.Services.Resolve<GachaDraw>()!;

    /// <summary>
    /// The caller owns the game and must dispose it before the folder is deleted. The purse is
    /// filled after slot 1 has started.
    /// </summary>
    private SavingGame Play(int diamonds)
    {
        var game = new SavingGame(_folder);
        game.StartNew(1);
        game.Money.SetCurrency(CurrencyType.Diamond, diamonds);
        return game;
    }
}
