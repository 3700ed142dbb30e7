using Corvane.Game.Core;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>The mirror inside the wardrobe's door, and everything that hangs there.</summary>
public sealed class WardrobeUI : MirrorUI
{
    protected override string Scene => Screens.Wardrobe;

    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category) => Wardrobe.GetOwnedCostumes().Where(costume => costume.category == category);
}
