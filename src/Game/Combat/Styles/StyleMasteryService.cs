using Corvane.Engine;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Styles;

/// <summary>
/// Which styles the player has learned, how far, and which one he fights in. Points are levels that aren't spent yet. It
/// saves nothing by itself.
/// </summary>
public sealed partial class StyleMasteryService
{
    private readonly Lazy<StyleMasteryConfig?> _config;
    private readonly Lazy<CombatStyleCatalog?> _catalog;
    private readonly OrderedDictionary<string, StyleProgress> _styles = [];

    public StyleMasteryService(Host host) =>
        (_config, _catalog) = (new(() => host.Assets.Get<StyleMasteryConfig>(StyleMasteryConfig.SharedKey)), new(() => host.Assets.Get<CombatStyleCatalog>(CombatStyleCatalog.SharedKey)));

    internal StyleMasteryService(StyleMasteryConfig? config, CombatStyleCatalog? catalog) => (_config, _catalog) = (new(config), new(catalog));

    /// <summary>How far one style has come.</summary>
    internal sealed class StyleProgress
    {
        /// <summary>Towards the next level.</summary>
        public float Xp;
        public int Level = 1;
        public int SpentPoints;

        /// <summary>Only what was learned for points.</summary>
        public readonly HashSet<string> Unlocked = [];
        public readonly HashSet<string> Landed = [];
        public readonly OrderedDictionary<string, int> Ranks = [];
    }

    /// <summary>Raised with the style's name, like all others here.</summary>
    public event Action<string>? OnStyleProgressChanged;

    /// <summary>Raised with the style's name and the move's.</summary>
    public event Action<string, string>? OnNodeUnlocked;

    public event Action<string>? OnStyleGranted;

    public event Action<string>? OnEquippedStyleChanged;

    /// <summary>Raised when fights have brought a style to another level, with that.</summary>
    public event Action<string, int>? OnLevelReached;

    public StyleMasteryConfig? Config => _config.Value;

    public CombatStyleCatalog? Catalog => _catalog.Value;

    /// <summary>Empty until the first fighter has brought his style.</summary>
    public string EquippedStyleId { get; private set; } = "";

    public IReadOnlyCollection<string> OwnedStyleIds => _styles.Keys;

    /// <summary>Whether points are left for a move that can be learned now.</summary>
    public bool HasSomethingToLearn => _styles.Keys.Any(id => TreeFor(id) is { } tree && tree.Nodes.Any(node => CanUnlock(tree.Stance, node.Attack) == UnlockRefusal.None));

    public bool IsOwned(string? styleId) => Progress(styleId) != null;

    public bool IsUsable(CombatStance? stance, float combatMastery) => stance != null && IsOwned(stance.StyleId) && combatMastery >= stance.RequiredCombatMastery;

    public float GetXp(string? styleId) => Progress(styleId)?.Xp ?? 0f;

    public int GetLevel(string? styleId) => Progress(styleId)?.Level ?? 0;

    /// <returns>0 when there is no next level.</returns>
    public float GetXpToNextLevel(string? styleId) =>
        Progress(styleId) is { } progress && Config is { } config && progress.Level < GetMaxLevel(styleId) ? config.XpToNextLevel(progress.Level) : 0f;

    /// <summary>Where the whole tree is learned and trained to the end.</summary>
    public int GetMaxLevel(string? styleId)
    {
        if (Config is not { } config)
        {
            return 1;
        }

        return TreeFor(styleId) is { } tree && config.PointsPerMasteryLevel > 0
            ? Math.Max(1, (int)MathF.Ceiling(tree.Nodes.Sum(node => CostFor(node) + (config.MaxNodeRank * config.NodeRankCost)) / (float)config.PointsPerMasteryLevel))
            : Math.Max(1, config.MaxMasteryLevel);
    }

    public int GetAvailablePoints(string? styleId) =>
        Progress(styleId) is { } progress && Config is { } config ? Math.Max(0, config.PointsForLevel(progress.Level) - progress.SpentPoints) : 0;

    /// <summary>Whoever isn't taught the style in this tree is free to do everything: a move outside it is never locked.</summary>
    public bool IsNodeUnlocked(CombatStance? stance, Attack? attack)
    {
        if (stance == null || attack == null || Config == null || stance.StyleId.Length == 0 || TreeFor(stance.StyleId)?.Get(attack) is not { } node)
        {
            return true;
        }

        return IsFree(node) || Progress(stance.StyleId)?.Unlocked.Contains(node.NodeId) == true;
    }

    /// <summary>Whether it was learned for points; what everybody knows was not.</summary>
    public bool IsNodeUnlockedById(string? styleId, string? nodeId) => nodeId != null && Progress(styleId)?.Unlocked.Contains(nodeId) == true;

    public int GetNodeRank(string? styleId, string? nodeId) => Progress(styleId) is { } progress && nodeId != null ? progress.Ranks.GetValueOrDefault(nodeId) : 0;

    public int GetNodeRank(CombatStance? stance, Attack? attack) => GetNodeRank(stance?.StyleId, attack?.EffectiveNodeId);

    /// <summary>What a style's points make of one of its blows: all of them grow with each point, and those that were trained once more.</summary>
    public float DamageMultiplierFor(CombatStance? stance, Attack? attack) =>
        (1f + DamageBonusFor(stance?.StyleId)) * (1f + ((Config?.DamageBonusPerNodeRank ?? 0f) * GetNodeRank(stance, attack)));

    /// <summary>How much harder all blows of a style are for the points that were spent in it.</summary>
    /// <param name="more">With so many points more.</param>
    public float DamageBonusFor(string? styleId, int more = 0) =>
        Config is { } config && Progress(styleId) is { } progress ? MathF.Min(config.MostDamageBonus, config.DamageBonusPerPoint * (progress.SpentPoints + more)) : 0f;

    public void Equip(string? styleId)
    {
        if (IsOwned(styleId) && styleId != EquippedStyleId)
        {
            EquippedStyleId = styleId!;
            OnEquippedStyleChanged?.Invoke(EquippedStyleId);
        }
    }

    /// <summary>Whoever has no style yet knows the one he was born with.</summary>
    public void EnsureBootstrapped(CombatStance? stance)
    {
        if (stance is not { StyleId.Length: > 0 } || Config == null || IsOwned(EquippedStyleId))
        {
            return;
        }

        if (_styles.Count == 0)
        {
            GrantStyle(stance.StyleId);
        }

        Equip(IsOwned(stance.StyleId) ? stance.StyleId : _styles.GetAt(0).Key);
    }

    internal StyleProgress? Progress(string? styleId) => string.IsNullOrEmpty(styleId) ? null : _styles.GetValueOrDefault(styleId);

    internal CombatStyleTree? TreeFor(string? styleId) => CombatStyleTree.For(Catalog?.Resolve(styleId));

    /// <summary>Known without learning it.</summary>
    internal bool IsFree(CombatStyleTree.Node node) => node.Attack.IsKnownFromTheStart || node.Depth <= (Config?.FreeNodeDepth ?? 0);

    internal int CostFor(CombatStyleTree.Node? node) => node == null || node.Attack.IsKnownFromTheStart ? 0 : Config?.CostForDepth(node.Depth) ?? 0;

    internal int RequiredMasteryFor(CombatStyleTree.Node? node) =>
        node == null || Config is not { } config ? 0 : node.Attack.RequiredMasteryLevel > 0 ? node.Attack.RequiredMasteryLevel : config.RequiredMasteryForDepth(node.Depth);
}
