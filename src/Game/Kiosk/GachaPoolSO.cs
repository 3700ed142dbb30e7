using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Kiosk;

/// <summary>One kind of print: its share of all that come by chance, and what is on it.</summary>
internal sealed record PrintKind(GachaRewardType Type, GachaTier Tier, float Share, IReadOnlyList<Asset> Pool, int From = 1, int Through = 1)
{
    public bool IsAmount => Type is GachaRewardType.EXP or GachaRewardType.GOLD or GachaRewardType.DIAMOND;
}

/// <summary>What Foto Kilat prints, how often, and for how much.</summary>
public sealed class GachaPoolSO : Asset, IChecked
{
    public const string AssetKey = "presents/photo-booth";

    public List<CombatStance> combatStyles = [];
    public List<CostumeSO> costumesRare = [];
    public List<CharacterBaseStats> allysSSR = [];
    public List<CostumeSO> costumesNormal = [];
    public List<CharacterBaseStats> allysSR = [];
    public List<CharacterBaseStats> allysR = [];

    /// <summary>Half of all the rarest prints show it, and whoever misses it gets it with the next one.</summary>
    public CostumeSO? featuredSSR;

    // Together they make 1.
    public float combatStyleProb = 0.03f;
    public float costumeRareProb = 0.02f;
    public float allySSRProb = 0.01f;
    public float allySRProb = 0.04f;
    public float costumeNormalProb = 0.07f;
    public float allyRProb = 0.08f;
    public float diamondProb = 0.1f;
    public float goldLargeProb = 0.17f;
    public float expLargeProb = 0.16f;
    public float goldSmallProb = 0.17f;
    public float expSmallProb = 0.15f;

    /// <summary>The last of so many prints is a costume, if none was before it.</summary>
    public int srPityThreshold = 10;

    /// <summary>The last of so many is one of the rarest; from the soft start on they come more often with each print.</summary>
    public int ssrPityThreshold = 50;
    public int ssrSoftPityStart = 41;

    public int singlePullCost = 20;
    public int multiPullCount = 10;
    public int multiPullCost = 180;

    private PrintKind[]? _kinds;

    /// <summary>The rarest first.</summary>
    internal IReadOnlyList<PrintKind> Kinds => _kinds ??=
    [
        new(GachaRewardType.COMBAT_STYLE, GachaTier.SSR, combatStyleProb, combatStyles),
        new(GachaRewardType.COSTUME, GachaTier.SSR, costumeRareProb, costumesRare),
        new(GachaRewardType.ALLY, GachaTier.SSR, allySSRProb, allysSSR),
        new(GachaRewardType.COSTUME, GachaTier.SR, costumeNormalProb, costumesNormal),
        new(GachaRewardType.ALLY, GachaTier.SR, allySRProb, allysSR),
        new(GachaRewardType.ALLY, GachaTier.R, allyRProb, allysR),
        new(GachaRewardType.DIAMOND, GachaTier.A, diamondProb, [], 15, 30),
        new(GachaRewardType.GOLD, GachaTier.B, goldLargeProb, [], 30000, 50000),
        new(GachaRewardType.EXP, GachaTier.C, expLargeProb, [], 300, 500),
        new(GachaRewardType.GOLD, GachaTier.D, goldSmallProb, [], 10000, 20000),
        new(GachaRewardType.EXP, GachaTier.E, expSmallProb, [], 50, 200),
    ];

    public void Check(IContentCheck check)
    {
        float sum = Kinds.Sum(static kind => kind.Share);
        if (MathF.Abs(sum - 1f) > 0.001f)
        {
            check.Mistake($"the shares make {sum}, not 1");
        }

        if (!Kinds.Any(static kind => kind is { Tier: GachaTier.SSR, Share: > 0f }) || !Kinds.Any(static kind => kind is { Tier: GachaTier.SR, Share: > 0f }))
        {
            check.Mistake("what is promised, SR and SSR, needs a share");
        }

        if (Kinds.FirstOrDefault(static kind => kind is { IsAmount: false, Share: > 0f, Pool.Count: 0 }) is { } empty)
        {
            check.Mistake($"there is nothing to print for {empty.Type} {empty.Tier}");
        }
    }
}
