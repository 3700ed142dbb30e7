using System.Runtime.CompilerServices;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Styles;

/// <summary>Which presses lead to which move of a style. A move that several chains reach grows where the shortest one ends.</summary>
public sealed class CombatStyleTree
{
    private static readonly ConditionalWeakTable<CombatStance, CombatStyleTree> s_trees = [];

    private readonly List<Node> _nodes = [];
    private readonly Dictionary<string, Node> _byId = [];
    private readonly List<Attack> _unreachable = [];

    private CombatStyleTree(CombatStance stance)
    {
        Stance = stance;
        Build();
    }

    /// <param name="ParentNodeId">None for the two moves that open a chain.</param>
    /// <param name="InputPath">The presses that lead here from a quiet stance.</param>
    public sealed record Node(Attack Attack, string NodeId, int Depth, string? ParentNodeId, IReadOnlyList<ComboTiming> InputPath);

    public CombatStance Stance { get; }

    /// <summary>Level by level, the quick branch before the delayed one.</summary>
    public IReadOnlyList<Node> Nodes => _nodes;

    /// <summary>Follow-ups that stand in the style and that no press leads to.</summary>
    public IReadOnlyList<Attack> UnreachableNodes => _unreachable;

    public static CombatStyleTree? For(CombatStance? stance) => stance == null ? null : s_trees.GetValue(stance, static stance => new CombatStyleTree(stance));

    public Node? Get(string? nodeId) => string.IsNullOrEmpty(nodeId) ? null : _byId.GetValueOrDefault(nodeId);

    public Node? Get(Attack? attack) => Get(attack?.EffectiveNodeId);

    public bool IsUnreachable(Attack? attack) => attack != null && _unreachable.Contains(attack);

    /// <summary>The moves that lead to a node, the first one first, and its own at the end.</summary>
    public List<Attack> ChainTo(Node node)
    {
        var chain = new List<Attack>();
        for (Node? at = node; at != null && chain.Count <= node.Depth; at = Get(at.ParentNodeId))
        {
            chain.Insert(0, at.Attack);
        }

        return chain;
    }

    private void Build()
    {
        var visited = new HashSet<Attack>();
        var open = new Queue<Node>();
        Grow(Stance.NormalStartingAttack, ComboTiming.Quick, null);
        Grow(Stance.SpecialStartingAttack, ComboTiming.Delayed, null);
        while (open.TryDequeue(out Node? parent))
        {
            Attack? quick = parent.Attack.GetFollowUpByTiming(ComboTiming.Quick), delayed = parent.Attack.GetFollowUpByTiming(ComboTiming.Delayed);
            Grow(quick, ComboTiming.Quick, parent);
            Grow(delayed, ComboTiming.Delayed, parent);
            _unreachable.AddRange(parent.Attack.FollowUps.Select(static link => link.NextAttack).OfType<Attack>().Where(next => next != quick && next != delayed));
        }

        Attack[] lost = [.. _unreachable.Where(attack => !_byId.ContainsKey(attack.EffectiveNodeId)).Distinct()];
        _unreachable.Clear();
        _unreachable.AddRange(lost);

        void Grow(Attack? attack, ComboTiming press, Node? parent)
        {
            if (attack == null || !visited.Add(attack))
            {
                return;
            }

            var node = new Node(attack, attack.EffectiveNodeId, parent == null ? 0 : parent.Depth + 1, parent?.NodeId, [.. parent?.InputPath ?? [], press]);
            _nodes.Add(node);
            open.Enqueue(node);
            if (node.NodeId.Length > 0)
            {
                _byId[node.NodeId] = node;
            }
        }
    }
}
