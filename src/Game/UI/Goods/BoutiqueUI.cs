using Corvane.Game.Core;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>The mirror in the boutique: everything that is for sale.</summary>
public sealed class BoutiqueUI : MirrorUI
{
    protected override string Scene => Screens.Boutique;

    protected override string Speaker => "boutique";

    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category) => Wardrobe.Library.GetByCategory(category).Where(static costume => costume.itemPrice > 0f);
}
