using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Things;

/// <summary>Before a counter: whoever presses the interact key sees the goods, as long as somebody is there to sell them.</summary>
public sealed class ShopTrigger : Interactable
{
    private const string ShopScene = "Item Shop";

    public string shopName = "Item Shop";
    public IReadOnlyList<ItemSO> shopItems = [];
    public IReadOnlyList<string> shopCategoryNames = [];

    /// <summary>Where the shop has one, its keeper must be there.</summary>
    public ShopCounter? counter;

    [Inject] private GameRegistry _game = null!;

    /// <summary>Opens a counter to customers, if anybody knows what its trade sells.</summary>
    public static void AddTo(ShopCounter counter)
    {
        AssetStore assets = counter.Host.Assets;
        if (assets.KeysOf<ShopStock>().Select(assets.Get<ShopStock>).FirstOrDefault(stock => stock!.trades.Contains(counter.trade)) is not { } stock)
        {
            return;
        }

        Place<ShopTrigger>(counter.Object.Scene, "Customers", counter.Transform.Position, counter.Transform.Yaw, shop =>
        {
            shop.shopName = counter.title.Length > 0 ? counter.title : stock.shopName;
            (shop.shopItems, shop.shopCategoryNames, shop.counter) = (stock.shopItems, stock.shopCategoryNames, counter);
        });
    }

    protected override void OnWake() => objName = Host.Texts.Get(shopName, fallback: shopName);

    protected override bool IsOpen() =>
        counter is null or { Keeper: not null } && World.GetScene(ShopScene) == null && !World.IsLoading(ShopScene) && base.IsOpen();

    protected override bool Act()
    {
        Leave();
        _game.OpenItemShop(shopName, shopItems, shopCategoryNames);
        return true;
    }
}
