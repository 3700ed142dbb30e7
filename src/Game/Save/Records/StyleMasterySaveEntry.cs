namespace Corvane.Game.Save.Records;

/// <summary>How far the player has come in one combat style.</summary>
public sealed class StyleMasterySaveEntry
{
    public string? styleId;
    public float masteryXp;
    public int masteryLevel = 1;
    public int spentPoints;
    public List<string> unlockedNodeIds = [];
    public List<string> landedNodeIds = [];
    public List<string> rankedNodeIds = [];

    /// <summary>The ranks, in the order of <see cref="rankedNodeIds"/>.</summary>
    public List<int> nodeRanks = [];
}
