using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Kit;
using Corvane.Game.Save;
using Corvane.Game.Save.Records;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Kiosk;

/// <summary>
/// Hands over what was bought for real money, each purchase once: into the game that is played when it arrives, never into the menu.
/// The saved game and this computer both remember it, and the store keeps it open until it lies in the saved game.
/// </summary>
public sealed class IAPManager
{
    private const string FlagPrefix = "iap_tx_", DeliveredKey = "IAP_DELIVERED";

    private readonly Host _host;
    private readonly SaveSystemManager _saves;
    private readonly MoneyManager _money;
    private readonly SkinManager _wardrobe;
    private readonly MotorcycleManager _ride;
    private readonly AdsManager _ads;
    private readonly UIRegistry _uiRegistry;
    private readonly HashSet<Purchase> _inHand = [];
    private IStore? _store;
    private bool _isPurchasing;

    public IAPManager(Host host, SaveSystemManager saves, MoneyManager money, SkinManager wardrobe, MotorcycleManager ride, AdsManager ads, UIRegistry screens, GameManager game, TestSwitches switches)
    {
        (_host, _saves, _money, _wardrobe, _ride, _ads, _uiRegistry) = (host, saves, money, wardrobe, ride, ads, screens);
        game.OnLoadingComplete += () =>
        {
            Store ??= switches.HasSandboxStore ? new SandboxStore() : null;
            DeliverOpen();
        };
    }

    /// <summary>Raised when something was handed over.</summary>
    public event Action? OnDelivered;

    /// <summary>Nothing on a computer: nobody sells anything for real money there.</summary>
    public IStore? Store
    {
        get => _store;
        set
        {
            _store?.OnPaid -= DeliverOpen;
            _store = value;
            _store?.OnPaid += DeliverOpen;
            DeliverOpen();
        }
    }

    /// <summary>What the store sells; nothing without one.</summary>
    public IEnumerable<TopUpItem> AvailableTopUpItems =>
        _store is { } store ? Catalog.Where(item => store.GetPrice(item.productId).Length > 0 && (item.topUpType != TopUpType.NoAds || _ads.Network != null)) : [];

    private List<TopUpItem> Catalog => _host.Assets.Get<TopUpCatalog>(TopUpCatalog.AssetKey)?.availableTopUpItems ?? [];

    private string[] Delivered => _host.Preferences.GetText(DeliveredKey).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    public string GetLocalizedPriceString(string productId) => _store?.GetPrice(productId) ?? "";

    /// <summary>Whether it is one of the things that one buys only once, and has been.</summary>
    public bool IsProductOwned(TopUpItem item) => item.topUpType != TopUpType.Currency && _store?.IsOwned(item.productId) == true;

    /// <summary>Asks the store to sell something, one thing at a time.</summary>
    public void PurchaseProduct(string productId)
    {
        if (_isPurchasing || _store is not { } store)
        {
            return;
        }

        if (IsTooMuch(productId))
        {
            Tell("IAP_DIAMOND_LIMIT", SaveData.MAX_PLAYER_DIAMONDS);
            return;
        }

        _isPurchasing = true;
        store.Buy(productId, end =>
        {
            _isPurchasing = false;
            _host.Log.Info($"[IAPManager] Purchase of {productId}: {end}.");
            if (end is PurchaseEnd.Pending or PurchaseEnd.AlreadyOwned or PurchaseEnd.Failed)
            {
                Tell(end switch { PurchaseEnd.Pending => "IAP_PENDING", PurchaseEnd.AlreadyOwned => "IAP_ALREADY_OWNED", _ => "IAP_PURCHASE_FAILED" });
            }
        });
    }

    /// <summary>Hands over all that was paid and waits; while no game is played it goes on waiting.</summary>
    private void DeliverOpen()
    {
        foreach (Purchase purchase in _store?.Open.ToArray() ?? [])
        {
            if (_saves.IsGameRunning && _inHand.Add(purchase))
            {
                Deliver(purchase, _store!);
            }
        }

        if (_saves.IsGameRunning && _store is { } store)
        {
            Restore(store);
        }
    }

    /// <summary>What one buys only once belongs to every game, also on another computer.</summary>
    private void Restore(IStore store)
    {
        foreach (TopUpItem item in Catalog.Where(item => item.topUpType != TopUpType.Currency && store.IsOwned(item.productId)))
        {
            if (item.costumeSO == null || !_wardrobe.IsSkinOwned(item.costumeSO))
            {
                GrantReward(item.productId);
            }
        }
    }

    private async void Deliver(Purchase purchase, IStore store)
    {
        try
        {
            bool isNew = !Delivered.Contains(purchase.TransactionId) && !IsInSomeGame(purchase);
            if (isNew && !HandOver(purchase))
            {
                return;
            }

            // It stays open until it is on the disk, also when it was handed over before and that could not be written.
            if (Delivered.Contains(purchase.TransactionId) || (await _saves.SaveGameAsync(_saves.LiveSlot)).IsSaved)
            {
                Remember(purchase);
                store.Close(purchase);
            }

            if (isNew)
            {
                Tell("IAP_PURCHASE_SUCCESS");
                OnDelivered?.Invoke();
            }
        }
        finally
        {
            _inHand.Remove(purchase);
        }
    }

    private bool HandOver(Purchase purchase)
    {
        if (IsTooMuch(purchase.ProductId))
        {
            Tell("IAP_DIAMOND_LIMIT_PENDING", SaveData.MAX_PLAYER_DIAMONDS);
            return false;
        }

        if (!GrantReward(purchase.ProductId))
        {
            _host.Log.Error($"[IAPManager] {purchase.ProductId} was paid for and gives nothing.");
            Tell("IAP_PURCHASE_FAILED");
            return false;
        }

        _saves.SetGameFlag(FlagPrefix + purchase.TransactionId, true);
        return true;
    }

    /// <summary>Whichever of them got it: it came once.</summary>
    private bool IsInSomeGame(Purchase purchase)
    {
        string flag = FlagPrefix + purchase.TransactionId;
        return Enumerable.Range(1, SaveSystemManager.SlotCount).Any(slot => _saves.GetGameFlag(flag, false, slot));
    }

    private void Remember(Purchase purchase)
    {
        if (!Delivered.Contains(purchase.TransactionId))
        {
            _host.Preferences.SetText(DeliveredKey, string.Join('\n', [.. Delivered, purchase.TransactionId]));
            _host.Preferences.Flush();
        }
    }

    /// <returns>Whether there was anything to give.</returns>
    private bool GrantReward(string productId)
    {
        switch (Catalog.Find(item => item.productId == productId))
        {
            case { topUpType: TopUpType.NoAds }:
                _ads.ApplyRemoveAdsEntitlement(true);
                return true;
            case { topUpType: TopUpType.Currency, amount: > 0 } pack:
                _money.AddCurrency(pack.currencyType, pack.amount);
                return true;
            case { topUpType: TopUpType.Skin, costumeSO: { } costume }:
                _wardrobe.AddOwnedSkin(costume);
                return true;
            default:
                return _ride.TryGrantMotorcycle(productId);
        }
    }

    private bool IsTooMuch(string productId) => Catalog.Find(item => item.productId == productId) is { topUpType: TopUpType.Currency, currencyType: CurrencyType.Diamond } pack
        && _money.Diamond + (long)pack.amount > SaveData.MAX_PLAYER_DIAMONDS;

    private void Tell(string key, params object?[] values) => _uiRegistry.ShowMessageDialog(_host.Texts.Get(key, values: values), null);
}
