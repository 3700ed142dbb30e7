/*
 * Fills a showroom with the purchase manager's available top-up items and passes an order on to
 * that manager by product id. Nothing is bought or put to use here: Buy returns false and Use is
 * empty. From OnEnable to OnDisable the manager's OnDelivered event calls Show, so goods that
 * arrive some time after the order still reach the open screen.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Kiosk;

namespace Corvane.Game.UI.Goods;

/// <summary>What a store sells for real money. Without a store nobody comes here.</summary>
public sealed class TopUpUI : ShowroomUI<TopUpItem>
{
    public Image? icon;
    public Label? priceText;

    [Inject] private IAPManager _purchases = null!;

    protected override string Scene => Screens.Kiosk;

    /// <summary>
    /// The middle text can stay empty: IsInUse gives the same answer as IsOwned, so no item is ever
    /// owned but not in use.
    /// </summary>
    protected override (string Buy, string Use, string InUse) ButtonTexts => (Host.Texts.Get("SHOP_BUY"), "", Host.Texts.Get("MIRROR_OWNED"));

    protected override IEnumerable<TopUpItem> GetGoods() => _purchases.AvailableTopUpItems;

    protected override string NameOf(TopUpItem goods) => Host.Texts.Get(goods.itemName, values: [Interface.Number(goods.amount)]);

    protected override string PriceOf(TopUpItem goods) => _purchases.GetLocalizedPriceString(goods.productId);

    protected override string? WhyNot(TopUpItem goods) => null;

    protected override bool IsOwned(TopUpItem goods) => _purchases.IsProductOwned(goods);

    protected override bool IsInUse(TopUpItem goods) => IsOwned(goods);

    /// <summary>The store asks itself.</summary>
    protected override void Order(TopUpItem goods) => _purchases.PurchaseProduct(goods.productId);

    protected override bool Buy(TopUpItem goods) => false;

    protected override void Use(TopUpItem goods)
    {
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        // Taken off again in OnDisable; otherwise the manager would go on calling Show on a closed
        // screen.
        _purchases.OnDelivered += Show;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _purchases.OnDelivered -= Show;
    }

    protected override void Fill(SceneObject card, TopUpItem goods)
    {
        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = NameOf(goods);
        card.Transform.Find("Picture")?.Object.Get<Image>()?.PictureName = goods.icon;
    }

    protected override void ShowCard(Button card, TopUpItem goods) =>
        card.Transform.Find("Price")?.Object.Get<Label>()?.Text = IsOwned(goods) ? Host.Texts.Get("MIRROR_OWNED") : PriceOf(goods);

    protected override void ShowDetails(TopUpItem goods)
    {
        icon?.PictureName = goods.icon;
        // An owned item has no price here, while its card says MIRROR_OWNED in that place.
        priceText?.Text = IsOwned(goods) ? "" : PriceOf(goods);
    }
}
