/*
 * Offers the full costumes that have a price, on the base class's handling of cards, choice and
 * purchase. What it adds are the pictures: a whole figure on each card, and a bust of the chosen
 * costume in the portrait.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>The shop window: whole costumes, each worn by a doll that looks like the player.</summary>
public sealed class ShopWindowUI : ClothesUI
{
    /// <summary>Shows the chosen one from close by.</summary>
    public Image? portrait;

    protected override string Scene => Screens.Kiosk;

    /// <summary>
    /// A costume with a price of zero isn't for sale and gets no card.
    /// </summary>
    protected override IEnumerable<CostumeSO> GetGoods() => Wardrobe.Library.GetByCategory(CostumeType.FULL_COSTUME).Where(static costume => costume.itemPrice > 0f);

    protected override void Fill(SceneObject card, CostumeSO goods) =>
        card.Transform.Find("Figure")?.Object.Get<Image>()?.Picture = Interface.Picture(Wardrobe.GetPhotograph("figure", goods));

    protected override void ShowCard(Button card, CostumeSO goods)
    {
        card.Transform.Find("Spot")?.Object.SetActive(goods == Chosen);
        // Being worn goes before being owned, and the price is shown only when neither holds.
        card.Transform.Find("Price")?.Object.Get<Label>()?.Text = IsInUse(goods) ? ButtonTexts.InUse : IsOwned(goods) ? Host.Texts.Get("MIRROR_OWNED") : PriceOf(goods);
    }

    protected override void LookAt(CostumeSO goods, bool isFirst) => portrait?.Picture = Interface.Picture(Wardrobe.GetPhotograph("bust", goods));
}
