namespace Corvane.Game.Clothes;

/// <summary>The mirror inside the wardrobe's door, and everything that hangs there.</summary>
public sealed class WardrobeUI : MirrorUI
{
    public const string ScreenScene = "Wardrobe";

    protected override string Scene => ScreenScene;

    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category) => Wardrobe.GetOwnedCostumes().Where(costume => costume.category == category);
}
