using Corvane.Engine.Content;
using Corvane.Game.Economy;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Kiosk;

public enum TopUpType
{
    Currency = 0,
    Skin = 1,

    /// <summary>The motorcycle that names the product.</summary>
    Motorcycle = 2,

    /// <summary>No advertisements any more.</summary>
    NoAds = 3,
}

/// <summary>Something that a store sells for real money, and what the player gets for it. What it costs there only the store knows.</summary>
public sealed class TopUpItem
{
    [MustBeSet] public string productId = "";
    public TopUpType topUpType;

    /// <summary>The key of its name.</summary>
    [MustBeSet] public string itemName = "";
    [MustBeSet] public string icon = "";
    public CurrencyType currencyType;
    public int amount;
    public CostumeSO? costumeSO;
}

/// <summary>All that can be bought for real money where there is a store. Each of these things can be had for gold or diamonds too.</summary>
public sealed class TopUpCatalog : Asset, IChecked
{
    public const string AssetKey = "presents/top-ups";

    [MustBeSet] public List<TopUpItem> availableTopUpItems = [];

    public void Check(IContentCheck check) => availableTopUpItems.ForEach(item => check.NeedText(item.itemName));
}
