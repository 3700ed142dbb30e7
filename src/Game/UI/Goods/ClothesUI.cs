/*
 * Fills in ShowroomUI for costumes: SkinManager answers for owning and wearing, the purse for
 * payment. The price shown, the reason for refusing and the sum taken all rest on the same
 * AmountOf and CurrencyOf, so they agree. A purchase goes from payment through ownership to Use,
 * which puts the costume on and plays TakeSound.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Economy;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>Clothes to choose from: what is bought is put on at once.</summary>
public abstract class ClothesUI : ShowroomUI<CostumeSO>
{
    public Label? priceText;
    public Label? aboutText;

    [Inject] private SkinManager _wardrobe = null!;

    protected SkinManager Wardrobe => _wardrobe;

    /// <summary>What is heard when something is put on.</summary>
    protected virtual string TakeSound => "Cloth";

    protected override (string Buy, string Use, string InUse) ButtonTexts => (Host.Texts.Get("MIRROR_BUY"), Host.Texts.Get("MIRROR_WEAR"), Host.Texts.Get("MIRROR_WORN"));

    protected override string NameOf(CostumeSO goods) => goods.GetDisplayName(Host.Texts);

    protected override string PriceOf(CostumeSO goods) => Money(CurrencyOf(goods), AmountOf(goods));

    protected override string? WhyNot(CostumeSO goods) => WhyNot(CurrencyOf(goods), AmountOf(goods));

    protected override bool IsOwned(CostumeSO goods) => _wardrobe.IsSkinOwned(goods);

    protected override bool IsInUse(CostumeSO goods) => _wardrobe.IsWorn(goods);

    protected override bool Buy(CostumeSO goods)
    {
        // Payment comes first: when the purse refuses, the costume is neither added nor put on.
        if (!Purse.SpendCurrency(CurrencyOf(goods), AmountOf(goods)))
        {
            return false;
        }

        _wardrobe.AddOwnedSkin(goods);
        Use(goods);
        return true;
    }

    protected override void Use(CostumeSO goods)
    {
        _wardrobe.Wear(goods);
        Audio.PlaySFX(TakeSound);
    }

    protected override void ShowDetails(CostumeSO goods)
    {
        aboutText?.Text = goods.GetDescription(Host.Texts);
        priceText?.Text = IsOwned(goods) ? "" : PriceOf(goods);
    }

    /// <summary>
    /// MathF.Round takes halves to the even neighbour: 2.5 costs 2, 3.5 costs 4, and 0.5 comes to
    /// 0.
    /// </summary>
    private static int AmountOf(CostumeSO costume) => (int)MathF.Round(costume.itemPrice);

    /// <summary>
    /// Any item type but DIAMOND is paid in gold.
    /// </summary>
    private static CurrencyType CurrencyOf(CostumeSO costume) => costume.currency == ItemType.DIAMOND ? CurrencyType.Diamond : CurrencyType.Gold;
}
