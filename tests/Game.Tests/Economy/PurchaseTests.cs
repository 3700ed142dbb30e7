/*
 * Checks that a paid purchase is given once, to the game being played, whatever the store answers
 * and wherever the program stops. The SandboxStore and the folder outlive the single games of a
 * test, so a second SavingGame stands for a restart with the same store and files. Buy starts a
 * purchase, Deliver has the open ones brought again, and both let frames pass before anything is
 * checked.
 */
using Corvane.Game.Economy;
using Corvane.Game.Kiosk;
using Corvane.Game.Tests.Save;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Tests.Economy;

/// <summary>Whatever a store does: what was paid comes once, and into the game that is played.</summary>
public sealed class PurchaseTests : IDisposable
{
    private const string Pack = "diamond_100";

    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-store-").FullName;
    private readonly SandboxStore _store = new();

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData(PurchaseEnd.Paid, 100, "IAP_PURCHASE_SUCCESS")]
    [InlineData(PurchaseEnd.Cancelled, 0, null)]
    [InlineData(PurchaseEnd.Failed, 0, "IAP_PURCHASE_FAILED")]
    [InlineData(PurchaseEnd.AlreadyOwned, 0, "IAP_ALREADY_OWNED")]
    [InlineData(PurchaseEnd.Pending, 0, "IAP_PENDING")]
    public void Each_answer_of_the_store_ends_the_purchase(PurchaseEnd answer, int diamonds, string? news)
    {
        using SavingGame game = Play(1);
        _store.Answer = answer;
        Buy(game, Pack);
        Assert.Equal(diamonds, game.Money.Diamond);
        // A cancelled purchase has no news, so not a single message may appear.
        Assert.Equal(news == null ? [] : [game.Host.Texts.Get(news)], game.Dialogs.Messages);

        // The next one can be bought, whether or not anybody has read that.
        _store.Answer = PurchaseEnd.Paid;
        // A purchase that had not ended would block this one, which must add its 100 in all five
        // cases.
        Buy(game, Pack);
        Assert.Equal(diamonds + 100, game.Money.Diamond);
        Assert.Empty(_store.Open);
    }

    /// <summary>Killed before the save, the game has none of it: then it goes to whichever is played next.</summary>
    [Theory]
    [InlineData("")]
    [InlineData("after the save")]
    [InlineData("before the save")]
    public void What_is_brought_twice_is_given_once_wherever_the_program_dies(string killed)
    {
        // The store brings purchases again that were already given, so the game itself has to know
        // them.
        _store.IsForgetful = true;
        using (SavingGame game = Play(1))
        {
            Assert.True(game.Save(1).IsSaved);
            string file = game.Saves.GetSlotFilePath(1);
            // The slot as it was before buying; written back later, it plays a program that died
            // before its save.
            byte[] before = File.ReadAllBytes(file);
            Buy(game, Pack);
            Buy(game, "gold_20k");
            Assert.Equal((100, 20000), (game.Money.Diamond, game.Money.Gold));
            if (killed.Length > 0)
            {
                // Both deaths lose the list in the preferences. After this, the saved game is what
                // can still tell that something was given.
                game.Host.Preferences.Delete("IAP_DELIVERED");
            }

            if (killed == "before the save")
            {
                File.WriteAllBytes(file, before);
            }
        }

        bool isLost = killed == "before the save";
        using SavingGame again = Play(2);
        // Slot 2 gets the goods if slot 1 lost them, and nothing otherwise, even when the
        // preferences have forgotten the delivery.
        Assert.Equal(isLost ? (100, 20000) : (0, 0), (again.Money.Diamond, again.Money.Gold));
        Assert.True(again.Load(1));
        Deliver(again);
        // Another delivery after loading slot 1 changes nothing: the goods are in one of the two
        // games and not in both.
        Assert.Equal(isLost ? (0, 0) : (100, 20000), (again.Money.Diamond, again.Money.Gold));
    }

    [Fact]
    public void What_was_paid_before_a_game_is_open_waits_for_it()
    {
        string file;
        using (SavingGame game = Play(1))
        {
            // Seven gold mark this save, so that the end of the test can tell it was loaded and
            // kept.
            game.Money.SetCurrency(CurrencyType.Gold, 7);
            Assert.True(game.Save(1).IsSaved);
            file = game.Saves.GetSlotFilePath(1);
            // With no store set, the game does not take part in the payment that follows.
            Purchases(game).Store = null;
        }

        _store.Pay(Pack);
        byte[] before = File.ReadAllBytes(file);
        using var menu = new SavingGame(_folder);
        Purchases(menu).Store = _store;
        // No game was started or loaded here, so the purchase must stay open and the slot file
        // must not change by a byte.
        Settle(menu);
        Assert.Single(_store.Open);
        Assert.Equal(before, File.ReadAllBytes(file));
        Assert.True(menu.Load(1));
        Deliver(menu);
        Assert.Equal((100, 7, 0), (menu.Money.Diamond, menu.Money.Gold, _store.Open.Count));
    }

    [Fact]
    public void What_one_buys_only_once_belongs_to_every_game()
    {
        CostumeSO army;
        using (SavingGame game = Play(1))
        {
            army = game.Host.Assets.Get<CostumeSO>("set_corvane")!;
            Buy(game, "topWear_corvane_army");
            Assert.True(game.Host.Services.Resolve<SkinManager>()!.IsSkinOwned(army));
        }

        using SavingGame other = Play(2);
        // Slot 2 bought nothing, yet owns the costume that was paid for in slot 1.
        Assert.True(other.Host.Services.Resolve<SkinManager>()!.IsSkinOwned(army));
    }

    [Fact]
    public void What_gives_nothing_and_what_nobody_can_carry_stay_open()
    {
        using SavingGame game = Play(1);
        // A skin product that names no skin: it can be paid for but has nothing to give.
        game.Host.Assets.Get<TopUpCatalog>(TopUpCatalog.AssetKey)!.availableTopUpItems.Add(new TopUpItem { productId = "bare", topUpType = TopUpType.Skin });
        game.Money.SetCurrency(CurrencyType.Diamond, 999_900);
        _store.Pay("bare");
        _store.Pay(Pack);
        _store.Pay(Pack);
        Deliver(game);
        // 999,900 and one pack reach the million. The second pack has no room and stays open
        // whole, beside the bare product.
        Assert.Equal((1_000_000, 2), (game.Money.Diamond, _store.Open.Count));
        Assert.Contains(game.Host.Texts.Get("IAP_PURCHASE_FAILED"), game.Dialogs.Messages);
        // Makes room for exactly the pack that waits; the next delivery takes it and leaves the
        // bare one.
        game.Money.SpendCurrency(CurrencyType.Diamond, 100);
        Deliver(game);
        Assert.Equal("bare", Assert.Single(_store.Open).ProductId);
    }

    [Fact]
    public void Without_a_store_nothing_is_for_sale()
    {
        using SavingGame game = Play(1);
        Purchases(game).Store = null;
        Buy(game, Pack);
        Assert.Equal((0, 0), (game.Money.Diamond, Purchases(game).AvailableTopUpItems.Count()));
    }

    private static IAPManager Purchases(SavingGame game) => game.Host.Services.Resolve<IAPManager>()!;

    private static void Buy(SavingGame game, string product)
    {
        Purchases(game).PurchaseProduct(product);
        Settle(game);
    }

    /// <summary>Brings the store's open purchases once more.</summary>
    private static void Deliver(SavingGame game)
    {
        // Looks idle, but setting the property is what makes the manager take up the store's open
        // purchases, even if it is the same store.
        Purchases(game).Store = Purchases(game).Store;
        Settle(game);
    }

    private static void Settle(SavingGame game)
    {
        for (int i = 0; i < 10; i++)
        {
            game.Frame();
        }
    }

    private SavingGame Play(int slot)
    {
        var game = new SavingGame(_folder);
        game.StartNew(slot);
        // Set after the game has started, so that what the store still holds goes into this slot.
        Purchases(game).Store = _store;
        Settle(game);
        return game;
    }
}
