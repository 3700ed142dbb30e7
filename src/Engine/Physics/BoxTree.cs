/*
 * Keeps colliders in a binary tree of boxes, stored in one array and linked by index, so that a
 * search can skip whole branches it misses. Add returns the index of a leaf, which stays the
 * collider's handle through Move until Remove. An inner node has two children and a box around
 * both. Insert and Detach change the links and then let Refresh walk up to the root, repairing
 * boxes and swapping nodes where that tightens them.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>Finds colliders by where they are. Boxes are kept a little too large, so that small moves cost nothing.</summary>
internal sealed class BoxTree
{
    private const float Margin = 0.1f;
    private const int None = -1;

    private Node[] _nodes = new Node[256];
    private int _used;
    /// <summary>
    /// Head of a chain of freed nodes, linked through their Parent; _used counts the slots ever
    /// handed out.
    /// </summary>
    private int _free = None;
    private int _root = None;

    private struct Node
    {
        public Box Bounds;
        public int Parent;
        public int Left;
        public int Right;
        public Collider? Collider;

        public readonly bool IsLeaf => Left == None;
    }

    public int Add(Collider collider, Box bounds)
    {
        int leaf = Take();
        _nodes[leaf].Bounds = bounds.Grown(Margin);
        _nodes[leaf].Collider = collider;
        Insert(leaf);
        return leaf;
    }

    public void Remove(int leaf)
    {
        Detach(leaf);
        Free(leaf);
    }

    public void Move(int leaf, Box bounds)
    {
        Box kept = _nodes[leaf].Bounds;
        // A box that still holds the collider is kept unless its diagonal is longer than the new
        // one by 0.8 or more, as after a collider shrank; then it is drawn in.
        if (kept.Contains(bounds.Min) && kept.Contains(bounds.Max) && kept.Size.Length() < bounds.Size.Length() + 8f * Margin)
        {
            return;
        }

        Detach(leaf);
        _nodes[leaf].Bounds = bounds.Grown(Margin);
        Insert(leaf);
    }

    /// <summary>Shows the visitor every collider whose box lies in the way; the way may grow shorter while it looks.</summary>
    public void Visit<TVisitor>(ref Way way, ref TVisitor visitor) where TVisitor : struct, IColliderVisitor, allows ref struct
    {
        if (_root == None)
        {
            return;
        }

        // These are bare indices, so the visitor must not change the tree.
        Span<int> waiting = stackalloc int[128];
        int count = 0;
        waiting[count++] = _root;
        while (count > 0)
        {
            ref Node node = ref _nodes[waiting[--count]];
            if (!way.Meets(node.Bounds))
            {
                continue;
            }

            if (node.IsLeaf)
            {
                visitor.Visit(node.Collider!, ref way);
            }
            else
            {
                waiting = Stack.Room(waiting, count);
                // The nearer child is pushed last and so looked at first; a hit there can shorten
                // the way and spare the farther one. With direction +X, a left centre at 2 and a
                // right one at 5 give -3, so left is nearer.
                bool isLeftNearer = Vector3.Dot(_nodes[node.Left].Bounds.Center - _nodes[node.Right].Bounds.Center, way.Direction) <= 0f;
                waiting[count++] = isLeftNearer ? node.Right : node.Left;
                waiting[count++] = isLeftNearer ? node.Left : node.Right;
            }
        }
    }

    private int Take()
    {
        int taken = _free;
        if (taken != None)
        {
            _free = _nodes[taken].Parent;
        }
        else
        {
            if (_used == _nodes.Length)
            {
                // The array is replaced here, so no reference to a node may be held across a call
                // to Take.
                Array.Resize(ref _nodes, _used * 2);
            }

            taken = _used++;
        }

        _nodes[taken] = new Node { Parent = None, Left = None, Right = None };
        return taken;
    }

    private void Free(int node)
    {
        _nodes[node] = new Node { Parent = _free, Left = None, Right = None };
        _free = node;
    }

    private static float Surface(Box box)
    {
        Vector3 size = box.Size;
        // Half the real surface, which is enough for comparing: 1 by 2 by 3 gives 11.
        return size.X * size.Y + size.Y * size.Z + size.Z * size.X;
    }

    private void Insert(int leaf)
    {
        if (_root == None)
        {
            _root = leaf;
            _nodes[leaf].Parent = None;
            return;
        }

        Box bounds = _nodes[leaf].Bounds;
        int at = _root;
        while (!_nodes[at].IsLeaf)
        {
            float together = Surface(_nodes[at].Bounds.Grown(bounds));
            // The cost of pairing with this whole branch, against going down, where this box has
            // to grow as well. With a surface of 10 now and 12 together, here is 24 and below is
            // 4, so a side whose Descent is under 20 wins.
            float here = 2f * together;
            float below = 2f * (together - Surface(_nodes[at].Bounds));
            float left = below + Descent(_nodes[at].Left, bounds);
            float right = below + Descent(_nodes[at].Right, bounds);
            if (here < left && here < right)
            {
                break;
            }

            at = left <= right ? _nodes[at].Left : _nodes[at].Right;
        }

        int parent = _nodes[at].Parent;
        int joint = Take();
        _nodes[joint].Parent = parent;
        _nodes[joint].Left = at;
        _nodes[joint].Right = leaf;
        _nodes[at].Parent = joint;
        _nodes[leaf].Parent = joint;
        Replace(parent, at, joint);
        Refresh(joint);
    }

    private float Descent(int node, Box bounds)
    {
        float together = Surface(_nodes[node].Bounds.Grown(bounds));
        // Beside a leaf a whole new joint would be needed; an inner node merely grows.
        return _nodes[node].IsLeaf ? together : together - Surface(_nodes[node].Bounds);
    }

    private void Detach(int leaf)
    {
        // The joint above goes too, and the sibling takes its place. The leaf's own slot remains,
        // for Move to insert again or Remove to free.
        int parent = _nodes[leaf].Parent;
        if (parent == None)
        {
            _root = None;
            return;
        }

        int sibling = _nodes[parent].Left == leaf ? _nodes[parent].Right : _nodes[parent].Left;
        int above = _nodes[parent].Parent;
        _nodes[sibling].Parent = above;
        Replace(above, parent, sibling);
        Free(parent);
        Refresh(above);
    }

    /// <summary>
    /// Changes just the link downwards; callers set Parent themselves.
    /// </summary>
    private void Replace(int parent, int old, int by)
    {
        if (parent == None)
        {
            _root = by;
        }
        else if (_nodes[parent].Left == old)
        {
            _nodes[parent].Left = by;
        }
        else
        {
            _nodes[parent].Right = by;
        }
    }

    private void Refresh(int at)
    {
        while (at != None)
        {
            Sum(at);
            // The same leaves stay below this node, so its own box needs no second Sum.
            Improve(at);
            at = _nodes[at].Parent;
        }
    }

    private void Sum(int at)
    {
        ref Node node = ref _nodes[at];
        node.Bounds = _nodes[node.Left].Bounds.Grown(_nodes[node.Right].Bounds);
    }

    /// <summary>Swaps a child with a grandchild of the other side where that makes a box smaller.</summary>
    private void Improve(int at)
    {
        int left = _nodes[at].Left;
        int right = _nodes[at].Right;
        float best = 0f;
        int child = None;
        int grandchild = None;
        Compare(left, right, ref best, ref child, ref grandchild);
        Compare(right, left, ref best, ref child, ref grandchild);
        if (child == None)
        {
            return;
        }

        int middle = _nodes[grandchild].Parent;
        Replace(at, child, grandchild);
        Replace(middle, grandchild, child);
        _nodes[grandchild].Parent = at;
        _nodes[child].Parent = middle;
        Sum(middle);
    }

    private void Compare(int candidate, int parent, ref float best, ref int child, ref int grandchild)
    {
        if (_nodes[parent].IsLeaf)
        {
            return;
        }

        int first = _nodes[parent].Left;
        int second = _nodes[parent].Right;
        float now = Surface(_nodes[parent].Bounds);
        // How much the parent's surface changes if its first child goes out and the candidate
        // comes in: from 30 to 22 is -8. As best starts at 0, only a real shrinking counts.
        float firstOut = Surface(_nodes[candidate].Bounds.Grown(_nodes[second].Bounds)) - now;
        float secondOut = Surface(_nodes[candidate].Bounds.Grown(_nodes[first].Bounds)) - now;
        if (MathF.Min(firstOut, secondOut) < best)
        {
            best = MathF.Min(firstOut, secondOut);
            child = candidate;
            grandchild = firstOut <= secondOut ? first : second;
        }
    }
}
