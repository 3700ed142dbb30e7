using Corvane.Game.Save.Records;

namespace Corvane.Game.Combat.Styles;

/// <content>How the progress comes out of a slot and goes into one.</content>
public sealed partial class StyleMasteryService
{
    /// <summary>Without its styles or their rules the game knows less than the slot does, which then keeps what it has.</summary>
    public bool CanBeSaved => Config != null && Catalog is { Styles.Count: > 0 };

    public List<StyleMasterySaveEntry> ToSaveEntries() => [.. _styles.Select(static style => new StyleMasterySaveEntry
    {
        styleId = style.Key,
        masteryXp = style.Value.Xp,
        masteryLevel = style.Value.Level,
        spentPoints = style.Value.SpentPoints,
        unlockedNodeIds = [.. style.Value.Unlocked],
        landedNodeIds = [.. style.Value.Landed],
        rankedNodeIds = [.. style.Value.Ranks.Keys],
        nodeRanks = [.. style.Value.Ranks.Values],
    })];

    /// <summary>Takes the place of everything that was learned before; nothing at all for a new game.</summary>
    public void LoadFromSave(IReadOnlyList<StyleMasterySaveEntry>? entries, string? equippedStyleId)
    {
        _styles.Clear();
        _lastFunded = ("", 0);
        foreach (StyleMasterySaveEntry? entry in entries ?? [])
        {
            if (entry is { styleId.Length: > 0 })
            {
                _styles[entry.styleId] = Read(entry);
            }
        }

        EquippedStyleId = IsOwned(equippedStyleId) ? equippedStyleId! : "";
        OnEquippedStyleChanged?.Invoke(EquippedStyleId);
    }

    private StyleProgress Read(StyleMasterySaveEntry entry)
    {
        // A style that this version doesn't know may come back with all that was learned.
        int highest = TreeFor(entry.styleId) == null ? int.MaxValue : GetMaxLevel(entry.styleId);
        var progress = new StyleProgress { Xp = entry.masteryXp, Level = Math.Clamp(entry.masteryLevel, 1, highest), SpentPoints = Math.Max(0, entry.spentPoints) };
        progress.Unlocked.UnionWith((entry.unlockedNodeIds ?? []).Where(static id => !string.IsNullOrEmpty(id)));
        progress.Landed.UnionWith((entry.landedNodeIds ?? []).Where(static id => !string.IsNullOrEmpty(id)));
        foreach ((string id, int rank) in (entry.rankedNodeIds ?? []).Zip(entry.nodeRanks ?? []))
        {
            if (!string.IsNullOrEmpty(id) && rank > 0)
            {
                progress.Ranks[id] = Math.Min(rank, Config?.MaxNodeRank ?? int.MaxValue);
            }
        }

        return progress;
    }
}
