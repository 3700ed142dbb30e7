using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Styles;

/// <summary>What it takes to learn a style, and what it gives.</summary>
public sealed class StyleMasteryConfig : Asset
{
    public const string SharedKey = "StyleMasteryConfig";

    /// <summary>For somebody beaten, in shares of the present level.</summary>
    [AtLeast(0)] public float KillXpLevelFraction = 0.02f;
    [AtLeast(0)] public float CombatMasteryXpBonusPerPoint = 0.02f;

    /// <summary>For a learned move that lands for the first time.</summary>
    [AtLeast(0)] public float FirstLandingXp = 50f;

    /// <summary>For a style that was won again.</summary>
    [AtLeast(0)] public float DuplicateStyleXp = 500f;
    [AtLeast(1)] public float MasteryCurveBase = 100f;
    [AtLeast(0)] public float MasteryCurveExponent = 1.2f;

    /// <summary>For styles without a tree; all others end where everything in them is learned.</summary>
    [AtLeast(1)] public int MaxMasteryLevel = 10;
    public int PointsPerMasteryLevel = 1;

    /// <summary>So deep in its tree everybody knows a style's moves.</summary>
    public int FreeNodeDepth = 1;

    /// <summary>By depth; whatever lies deeper takes the last value.</summary>
    public int[] NodeCostByDepth = [0, 0, 1, 1, 2, 2, 3];
    public int[] RequiredMasteryByDepth = [0, 0, 1, 2, 4, 6, 8];
    public int MaxNodeRank = 3;
    public int NodeRankCost = 1;
    public float DamageBonusPerNodeRank = 0.1f;

    /// <summary>What each point that was spent in a style adds to all its blows, and the most that comes of it.</summary>
    [AtLeast(0)] public float DamageBonusPerPoint;
    [AtLeast(0)] public float MostDamageBonus = 0.6f;
    [AtLeast(0)] public int RespecCostDiamond = 10;

    public int CostForDepth(int depth) => Sample(NodeCostByDepth, depth, 1);

    public int RequiredMasteryForDepth(int depth) => Sample(RequiredMasteryByDepth, depth, 1);

    public float XpToNextLevel(int level) => MathF.Round(MasteryCurveBase * MathF.Pow(Math.Max(level, 1), MasteryCurveExponent), MidpointRounding.ToEven);

    public int PointsForLevel(int level) => Math.Max(level, 0) * PointsPerMasteryLevel;

    internal static int Sample(int[]? table, int index, int fallback) => table is { Length: > 0 } ? table[Math.Clamp(index, 0, table.Length - 1)] : fallback;
}
