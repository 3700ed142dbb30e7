/*
 * Plays the shop from the customer's side: how a catalogue is split over shelves, how purchases
 * move gold and goods, what the keys do on the shop page and what makes that page close. The shelf
 * test only calls two static methods and the gloves need no more than a player course; the other
 * tests start an OpenGame of their own. These put the game into a state, let seconds or frames
 * pass until the page, trigger or kite has followed, act, and then read gold, inventory or target.
 * The waits matter, because a page is looked up in the world and isn't there at once.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Places;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Things;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Goods;
using Corvane.Play;

namespace Corvane.Game.Tests.Things;

public sealed class ShopTests
{
    /// <summary>
    /// Seven items need three shelves of three, three and one, even if there are five names for
    /// them; with two names the second shelf takes the remaining four. Tabs limit the count in the
    /// same way: twelve items would fill four shelves, but two tabs leave three for the first and
    /// nine for the last. Without a name there is no shelf at all.
    /// </summary>
    [Theory]
    [InlineData(7, 3, 5, new[] { 3, 3, 1 })]
    [InlineData(7, 2, 5, new[] { 3, 4 })]
    [InlineData(7, 5, 5, new[] { 3, 3, 1 })]
    [InlineData(2, 3, 5, new[] { 2 })]
    [InlineData(12, 4, 2, new[] { 3, 9 })]
    [InlineData(5, 0, 5, new int[0])]
    public void EveryShelfHoldsThreeAndTheLastTheRest(int items, int names, int tabs, int[] shelves)
    {
        // The count comes first because the second method needs it to tell which shelf is the last
        // and takes the rest.
        int count = ItemShopUI.GetNamedCatalogCategoryCount(items, names, tabs);
        Assert.Equal(shelves, Enumerable.Range(0, count).Select(i => ItemShopUI.GetNamedCatalogItemCount(items, count, i)));
    }

    [Fact]
    public void TheMinimarketSellsSoapOnceForEachPressAndClosesByItself()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Registry.SwitchScene(game.Place("Mini_Market"), 0, true, false, null);
        // The counter is looked for only when the journey is over: the game must be playable and
        // the current scene must be the shop.
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Mini_Market");
        game.Seconds(0.1);
        var counters = new List<ShopTrigger>();
        game.Host.World.FindAll(counters);
        // The search covers the whole world, so the scene's name picks the counter; Single fails
        // if there is none or a second one.
        ShopTrigger counter = counters.Single(found => found.Object.Scene.Name == "Mini_Market");
        MoneyManager money = game.Host.Services.Resolve<MoneyManager>()!;
        InventoryManager inventory = game.Host.Services.Resolve<InventoryManager>()!;
        // Enough for two soaps at 10 each and not for a third: 25, 15, 5.
        money.SetCurrency(CurrencyType.Gold, 25);
        game.Host.Services.Resolve<PlayerRegistry>()!.PlayerManager!.Teleport(counter.Transform.Position, Quaternion.Identity);
        game.Seconds(0.7);
        Assert.True(counter.IsPlayerInRange);

        // Whoever hammers on the key stays in the shop.
        for (int i = 0; i < 5; i++)
        {
            game.Host.Devices.Set(Key.E, true);
            game.Seconds(0.05);
            game.Host.Devices.Set(Key.E, false);
            game.Seconds(0.05);
        }

        game.Until(() => game.Host.World.Find<ItemShopUI>() != null);
        game.Seconds(0.5);
        ItemShopUI shop = game.Host.World.Find<ItemShopUI>()!;
        // While the page is open the counter no longer counts him as in range, although he hasn't
        // moved; after closing it must do so again.
        Assert.False(counter.IsPlayerInRange);
        ItemSO soap = game.Service<Screens>().PageOf<ShopGoods>(Screens.Counter)!.Items.Single(item => item.itemID == "soap");
        // Called directly, a purchase waits for no answer, not even the second one, which takes 10
        // of the remaining 15.
        shop.PurchaseItem(soap);
        shop.PurchaseItem(soap);
        shop.PurchaseItem(soap);
        // The third call found 5 gold for a price of 10 and changed neither gold nor goods.
        Assert.Equal((5, 2), (money.Gold, inventory.GetOwnedItems().Count(item => item == soap)));
        shop.backButton!.Click();
        game.Until(() => game.Host.World.Find<ItemShopUI>() == null);
        game.Seconds(0.2);
        Assert.True(counter.IsPlayerInRange);
        game.Host.Texts.SetLanguage(1);
        // The name is read after the language has changed, so it must follow the choice and not
        // keep its first text.
        Assert.StartsWith("Belanja di ", counter.objName);
        Assert.Equal("", string.Join("\n", game.Errors));
    }

    [Fact]
    public void Whoever_is_to_bring_eggs_is_led_to_the_counter_that_sells_them()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        // With the other quests gone, the kite has only this one to lead to.
        quests.ClearAllQuests();
        game.Host.World.Find<DailyQuestManager>()!.Bring("D07", 1);
        game.Registry.SwitchScene(game.Place("Mini_Market"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Mini_Market");
        var counters = new List<ShopTrigger>();
        game.Host.World.FindAll(counters);
        ShopTrigger counter = counters.Single(found => found.Object.Scene.Name == "Mini_Market");
        QuestDirectionIndicatorService kite = game.Host.Services.Resolve<QuestDirectionIndicatorService>()!;
        game.Until(() => kite.ActiveTarget == counter.Transform);

        ItemSO egg = game.Host.Assets.Get<ItemSO>("egg")!;
        for (int i = 0; i < 3; i++)
        {
            game.Host.Services.Resolve<InventoryManager>()!.AddItem(egg);
        }

        // With three eggs in the bag the counter stops being the goal, though nothing was bought
        // there.
        game.Until(() => kite.ActiveTarget != counter.Transform);
    }

    /// <summary>Half of what he has goes over the counter at once; for more he is asked, and may say no.</summary>
    [Theory]
    [InlineData(20, false, 10)]
    [InlineData(19, true, 9)]
    public void More_than_half_of_everything_wants_a_yes(int owned, bool isAsked, int left)
    {
        using OpenGame game = new OpenGame().InTheMenu();
        game.InTheStreet();
        MoneyManager money = game.Service<MoneyManager>();
        // Rice costs 10. Of 20 that is exactly half and goes through unasked; of 19 it is more
        // than 9.5, so the question comes up.
        money.SetCurrency(CurrencyType.Gold, owned);
        game.Service<Screens>().Open(Screens.Counter, new ShopGoods("Warung", [game.Host.Assets.Get<ItemSO>("rice")!], []));
        game.Until(() => game.Host.World.Find<ItemShopUI>() != null);
        game.Seconds(1.0);
        ItemShopUI shop = game.The<ItemShopUI>();
        ConfirmationUI question = game.The<ConfirmationUI>();
        // A no must leave the gold as it was, and must not count for the next press, which has to
        // ask again.
        if (isAsked)
        {
            shop.buyButton!.Click();
            game.Frames(2);
            question.cancelButton!.Click();
            Assert.Equal(owned, money.Gold);
        }

        shop.buyButton!.Click();
        game.Frames(2);
        Assert.Equal(isAsked, question.IsActiveAndEnabled);
        // If nothing was asked, the question is closed and this click changes nothing: the gold
        // already went from 20 to 10. If it was asked, only this click takes the 10 from the 19.
        question.okButton!.Click();
        Assert.Equal(left, money.Gold);
    }

    /// <summary>The button names the key already while the frame is still on the goods: then it buys, and right goes on to the next thing.</summary>
    [Fact]
    public void One_press_buys_what_the_frame_is_on()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        MoneyManager money = game.Service<MoneyManager>();
        money.SetCurrency(CurrencyType.Gold, 1000);
        ItemSO[] goods = [game.Host.Assets.Get<ItemSO>("rice")!, game.Host.Assets.Get<ItemSO>("egg")!];
        game.Service<Screens>().Open(Screens.Counter, new ShopGoods("Warung", goods, []));
        game.Until(() => game.Host.World.Find<ItemShopUI>() != null);
        game.Seconds(1.0);
        // The frame starts on the rice: right goes to the egg and left back, Enter buys one rice,
        // right returns to the egg, and two Enters buy two.
        foreach (Key key in (Key[])[Key.Right, Key.Left, Key.Enter, Key.Right, Key.Enter, Key.Enter])
        {
            game.Press(key);
            game.Seconds(0.3);
        }

        Assert.Equal(["egg", "egg", "rice"], game.Service<InventoryManager>().GetOwnedItems().Select(static item => item.itemID).Order());

        // From the last thing right leads to the receipt, where it counts.
        ItemShopUI shop = game.The<ItemShopUI>();
        foreach (Key key in (Key[])[Key.Right, Key.Right, Key.Up, Key.Enter])
        {
            game.Press(key);
            game.Seconds(0.3);
        }

        // One Enter raised the things owned from three to five, so the receipt had been counted up
        // to two before it.
        Assert.Equal((false, 5), (shop.buyButton!.IsFocused, game.Service<InventoryManager>().GetOwnedItems().Count));
    }

    [Theory]
    [InlineData("fight")]
    [InlineData("journey")]
    public void NobodyGoesOnShoppingInA(string interruption)
    {
        using OpenGame game = new OpenGame().InTheStreet();
        game.Service<Screens>().Open(Screens.Counter, new ShopGoods("Warung", [], []));
        game.Until(() => game.Host.World.Find<ItemShopUI>() != null);
        game.Seconds(0.5);
        if (interruption == "fight")
        {
            game.Host.Services.Resolve<ICombatModeService>()!.EnterCombatImmediate();
        }
        else
        {
            game.Registry.SwitchScene(game.Place("House"), 0, true, false, null);
            game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "House");
        }

        // No key or button closes the page here; it has to go because of the fight or the journey
        // alone.
        game.Until(() => game.Host.World.Find<ItemShopUI>() == null);
        Assert.Equal("", string.Join("\n", game.Errors));
    }

    [Fact]
    public void EveryBodyWearsTheGlovesButOnceAndNeverForGood()
    {
        using var course = new Player.PlayerCourse();
        InventoryManager inventory = course.Host.Services.Resolve<InventoryManager>()!;
        float bare = Strength();
        inventory.AddItem("champion_gloves", 1);
        inventory.EquipItem(inventory.Find("champion_gloves"));
        Assert.Equal(bare + 4f, Strength());
        course.Spawn(Vector3.Zero);
        course.Wait(0.1f);
        // The new body must get the 4 exactly once: bare + 8 would mean the gloves were counted
        // twice, bare alone that they were lost.
        Assert.Equal(bare + 4f, Strength());
        // The bonus belongs to the total only. In the permanent value it would outlast the gloves.
        Assert.Equal(bare, course.Player.Get<PlayerStats>()!.GetPermanentStat(StatType.Strength));
        inventory.InitializeInventory([], null);
        Assert.Equal(bare, Strength());

        // Asks the course for its player at each call, so after Spawn it doesn't read a body kept
        // from before.
        float Strength() => course.Player.Get<PlayerStats>()!.GetTotalStatLevel(StatType.Strength);
    }
}
