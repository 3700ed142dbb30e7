using Corvane.Game.Core;

namespace Corvane.Game.Clothes;

/// <summary>The mirror inside the wardrobe's door, and everything that hangs there.</summary>
public sealed class WardrobeUI : MirrorUI
{
    protected override string Scene => Screens.Wardrobe;

    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category) => Wardrobe.GetOwnedCostumes().Where(costume => costume.category == category);
}
