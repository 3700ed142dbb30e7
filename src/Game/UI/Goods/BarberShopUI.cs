/*
 * Turns the clothes mirror into a barber's by overriding its texts, sound and goods, and remembers
 * from the first purchase until the next opening that something was paid for, so that MomentOf
 * answers differently.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>The barber's mirror: a cut costs nothing, colour does, and what was won somewhere is cut as well.</summary>
public sealed class BarberShopUI : MirrorUI
{
    private bool _hasPaid;

    protected override string Scene => Screens.Barber;

    protected override string Speaker => "barber";

    protected override (string Buy, string Use, string InUse) ButtonTexts => base.ButtonTexts with { Use = Host.Texts.Get("MIRROR_CUT") };

    protected override string TakeSound => "Scissors";

    protected override string OwnedKeyOf(CostumeSO costume) => costume.isDefaultCostume ? "MIRROR_FREE" : base.OwnedKeyOf(costume);

    protected override string MomentOf(bool hasChanged) => _hasPaid ? "_paid" : base.MomentOf(hasChanged);

    protected override void OnEnable()
    {
        // Cleared before the base opens, so that nothing it does there still sees the last visit's
        // payment.
        _hasPaid = false;
        base.OnEnable();
    }

    protected override bool Buy(CostumeSO goods) => _hasPaid |= base.Buy(goods);

    /// <summary>
    /// Costumes priced 0 turn up only once they are owned, and unfinished ones stay out even then.
    /// </summary>
    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category) =>
        Wardrobe.Library.GetByCategory(category).Where(costume => !costume.isUnfinished && (costume.itemPrice > 0f || Wardrobe.IsSkinOwned(costume)));
}
