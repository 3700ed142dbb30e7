/*
 * Checks which motorcycles belong to the player and which one is selected, in each save slot, with
 * a MotorcycleManager inside a game that saves to a temporary folder. The constructor gives the
 * manager six motorcycles in a fixed order and starts slot 1, so the tests can name them by index
 * and append a seventh as 6. Ownership comes from save flags, a purchase or a grant, and is read
 * back after a new game or a load. The shop test runs a separate OpenGame instead.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Tests.Save;
using Corvane.Game.UI.Goods;
using Corvane.Game.Vehicles;
using Corvane.Play;

namespace Corvane.Game.Tests.Vehicles;

/// <summary>What belongs to the player, in which saved game.</summary>
public sealed class OwningTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-owning-").FullName;
    private readonly SavingGame _game;
    private readonly MotorcycleManager _ride;

    public OwningTests()
    {
        _game = new SavingGame(_folder);
        SceneObject place = _game.Host.World.Create("Motorcycles", active: false);
        _ride = place.Add<MotorcycleManager>();
        // The order sets the indexes used below: embah 0, kurir 1, capung 2, elang 3, lumpur 4,
        // kilat 5. The list is filled while the object is still inactive.
        _ride.motorcycles = [.. new[] { "embah", "kurir", "capung", "elang", "lumpur", "kilat" }.Select(key => _game.Host.Assets.Get<MotorcycleDataSO>(key)!)];
        place.SetActive(true);
        _game.StartNew(1);
    }

    public void Dispose()
    {
        // The game goes first, because its saves lie in the folder that is then deleted.
        _game.Dispose();
        Directory.Delete(_folder, true);
    }

    [Fact]
    public void EverySlotHasItsOwnAndKeepsWhereItStands()
    {
        Assert.False(_ride.IsOwned);
        Assert.False(_ride.SelectMotorcycle(3));
        _game.Saves.SetGameFlag("motorcycle_owned_0", true);
        _game.Saves.SetGameFlag("motorcycle_owned_3", true);
        Assert.True(_ride.SelectMotorcycle(3));
        _ride.Park(new(12f, 1f, -5f), 90f);
        _game.Save(1);

        _game.StartNew(2);
        // Slot 2 must begin with nothing of slot 1: index 0, not owned, not parked.
        Assert.Equal((0, false, false), (_ride.SelectedMotorcycleIndex, _ride.IsOwned, _game.Record.Vehicles.isParked));
        _game.Saves.SetGameFlag("motorcycle_owned_1", true);
        Assert.True(_ride.SelectMotorcycle(1));
        _game.Save(2);

        Assert.True(_game.Load(1));
        Assert.Equal((3, true, 12f), (_ride.SelectedMotorcycleIndex, _ride.IsOwned, _game.Record.Vehicles.parkedX));
        Assert.True(_game.Load(2));
        Assert.Equal((1, true), (_ride.SelectedMotorcycleIndex, _ride.IsOwned));
    }

    [Fact]
    public void OnlyWhatIsPaidIsHis()
    {
        // He has exactly the price of index 2. Indexes 3 and 4 must cost more than that, and 6 is
        // one past the last.
        int price = _ride.motorcycles[2].price;
        _game.Money.SetCurrency(CurrencyType.Gold, price);
        Assert.Equal(MotorcyclePurchaseResult.InvalidMotorcycle, _ride.TryPurchaseMotorcycle(6));
        Assert.Equal(MotorcyclePurchaseResult.InsufficientFunds, _ride.TryPurchaseMotorcycle(3));
        Assert.Equal(MotorcyclePurchaseResult.InsufficientFunds, _ride.TryPurchaseMotorcycle(4));
        Assert.Equal((price, false), (_game.Money.Gold, _ride.IsOwned));
        Assert.Equal(MotorcyclePurchaseResult.Success, _ride.TryPurchaseMotorcycle(2));
        Assert.Equal((0, 2, true), (_game.Money.Gold, _ride.SelectedMotorcycleIndex, _ride.IsOwned));
        Assert.Equal(MotorcyclePurchaseResult.AlreadyOwned, _ride.TryPurchaseMotorcycle(2));
        Assert.Equal(VehicleKind.None, _ride.MountedVehicleKind);
    }

    [Fact]
    public void WhatWasPaidForIsHisInEverySlot()
    {
        _ride.motorcycles.Add(new MotorcycleDataSO { iapProductId = "moto_gold", vehicleTemplate = _ride.motorcycles[0].vehicleTemplate });
        Assert.Equal(MotorcyclePurchaseResult.RequiresIAP, _ride.TryPurchaseMotorcycle(6));
        Assert.False(_ride.TryGrantMotorcycle("moto"));
        Assert.True(_ride.TryGrantMotorcycle("moto_gold"));
        // A grant makes it his but leaves the selection at 0, while a purchase also selects.
        Assert.Equal((true, 0), (_ride.IsMotorcycleOwned(6), _ride.SelectedMotorcycleIndex));
        // Nothing was saved in between, so the grant must reach a new slot by itself.
        _game.StartNew(2);
        Assert.True(_ride.IsMotorcycleOwned(6));
    }

    [Fact]
    public void WhatTheKioskSellsIsOnlyShownInTheShop()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        MotorcycleManager ride = game.The<MotorcycleManager>();
        ride.motorcycles.Add(new MotorcycleDataSO { displayName = "Emas", iapProductId = "moto_gold", vehicleTemplate = ride.motorcycles[0].vehicleTemplate });
        game.Service<Screens>().Open(Screens.Motorcycles);
        game.Until(() => game.Host.World.Find<MotorcycleShopUI>() is { cardContent.ChildCount: > 0 });
        MotorcycleShopUI shop = game.The<MotorcycleShopUI>();
        // The appended motorcycle is expected on the last card.
        shop.cardContent!.Children[^1].Object.Get<Button>()!.Click();
        Assert.Equal(game.Host.Texts.Get("RIDE_KIOSK_ONLY"), shop.takeButton!.LockReason);
    }
}
