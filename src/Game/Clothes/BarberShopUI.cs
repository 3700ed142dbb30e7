using Corvane.Engine;

namespace Corvane.Game.Clothes;

/// <summary>The barber's mirror: haircuts cost nothing, and what was won somewhere is cut as well.</summary>
public sealed class BarberShopUI : MirrorUI
{
    public const string ScreenScene = "Barber";

    private const int Places = 6;

    /// <summary>Fills the last place of the chart until somebody has won one more haircut.</summary>
    public SceneObject? notice;

    protected override string Scene => ScreenScene;

    protected override string Speaker => "barber";

    protected override (string Buy, string Use, string InUse) ButtonTexts => base.ButtonTexts with { Use = Host.Texts.Get("MIRROR_CUT") };

    protected override string TakeSound => "Scissors";

    protected override string OwnedKeyOf(CostumeSO costume) => costume.isDefaultCostume ? "MIRROR_FREE" : base.OwnedKeyOf(costume);

    protected override IEnumerable<CostumeSO> GetGoods(CostumeType category)
    {
        List<CostumeSO> cuts = [.. Wardrobe.GetOwnedCostumes().Where(costume => costume.category == category && !costume.isUnfinished)];
        notice?.SetActive(cuts.Count < Places);
        return cuts;
    }
}
