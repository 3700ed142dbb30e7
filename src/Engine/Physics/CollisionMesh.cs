/*
 * Sorts solids into a tree of bounding boxes, so that a question can pass over whole groups at
 * once. The constructor drops unsound solids, packs the rest into pieces and has Build cut them in
 * two again and again, while Split reorders _pieces and _bounds in step, until a leaf covers a run
 * of at most four. Visit walks that tree along a Way, nearer child first, and hands over each
 * piece whose box is met; the visitor may shorten the way and so rule out nodes still waiting.
 * After construction the arrays are only read.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>
/// The solid shape of a place, sorted so that a question to thousands of pieces looks at a few.
/// It never changes, so it can be made on any thread and shared.
/// </summary>
public sealed class CollisionMesh
{
    private const int LeafSize = 4;
    private const int Slots = 16;

    private readonly Node[] _nodes;
    private readonly Piece[] _pieces;
    private readonly Box[] _bounds;
    private int _nodeCount;

    /// <param name="name">Stands in the report about pieces without a size or place.</param>
    /// <param name="log">Hears about pieces that had to be left out.</param>
    public CollisionMesh(CollisionData data, string name = "", Log? log = null)
        : this(SolidsOf(data), name, log)
    {
        // Taken from the data as given, not from the sorted pieces; a mesh made straight from
        // solids keeps 0.
        Fingerprint = Physics.Fingerprint.Of(data);
    }

    internal CollisionMesh(IEnumerable<Solid> solids, string name = "", Log? log = null)
    {
        var pieces = new List<Piece>();
        int left = 0;
        foreach (Solid solid in solids)
        {
            if (IsSound(solid))
            {
                pieces.Add(new Piece(solid));
            }
            else
            {
                left++;
            }
        }

        if (left > 0)
        {
            log?.Error($"[Physics] {left} pieces of '{name}' have no size or no place and are left out.");
        }

        LeftOut = left;
        _pieces = [.. pieces];
        _bounds = new Box[_pieces.Length];
        _nodes = new Node[Math.Max(1, _pieces.Length)];
        if (_pieces.Length > 0)
        {
            for (int i = 0; i < _bounds.Length; i++)
            {
                _bounds[i] = _pieces[i].Solid.Bounds;
            }

            Build(0, _pieces.Length);
            Bounds = _nodes[0].Bounds;
        }
    }

    /// <summary>A solid without its parts that only few kinds need. A box keeps its rotation where a triangle keeps its third corner.</summary>
    private readonly struct Piece
    {
        private readonly SolidKind _kind;
        private readonly GroundKind _ground;
        private readonly Vector3 _a;
        private readonly Vector3 _b;
        private readonly Vector3 _c;
        private readonly Vector3 _face;

        public Piece(in Solid solid)
        {
            _kind = solid.Kind;
            _ground = solid.Ground;
            _a = solid.A;
            _b = solid.B;
            // Any kind but triangle and box is kept by its radius alone and comes back as a
            // capsule, so a further kind needs its own case here and in Solid.
            _c = solid.Kind switch
            {
                SolidKind.Triangle => solid.C,
                SolidKind.Box => new Vector3(solid.Turn.X, solid.Turn.Y, solid.Turn.Z),
                _ => new Vector3(solid.Radius),
            };
            // For a box, X brings back the W of its rotation, whose other three parts are in _c.
            _face = solid.Kind == SolidKind.Triangle ? solid.Face : new Vector3(solid.Turn.W);
        }

        public Solid Solid => _kind switch
        {
            SolidKind.Triangle => Physics.Solid.Triangle(_a, _b, _c, _face, _ground),
            SolidKind.Box => Physics.Solid.Box(_a, _b, new Quaternion(_c, _face.X), _ground),
            _ => Physics.Solid.Capsule(_a, _b, _c.X, _ground),
        };
    }

    /// <summary>Count is 0 for a joint, whose children are the next node and the one at First.</summary>
    private record struct Node(Box Bounds, int First, int Count);

    public Box Bounds { get; } = Box.Empty;

    public int Count => _pieces.Length;

    public int LeftOut { get; }

    internal ulong Fingerprint { get; }

    /// <summary>
    /// Counts in the order that Build left behind, not the order in which the solids came; Visit
    /// hands out the same index.
    /// </summary>
    internal Solid this[int index] => _pieces[index].Solid;

    internal static IEnumerable<Solid> SolidsOf(CollisionData data)
    {
        foreach (CollisionBox box in data.Boxes)
        {
            yield return Solid.Box(box.Center, box.HalfSize, Maths.Turn(box.Yaw), box.Ground);
        }

        foreach (CollisionTriangle triangle in data.Triangles)
        {
            yield return Solid.Triangle(triangle.A, triangle.B, triangle.C, triangle.Ground);
        }
    }

    /// <summary>
    /// A NaN half size fails the comparison with 0, and the squared length of the turn catches a
    /// bad number in any of its four parts, such as from a yaw that is not finite.
    /// </summary>
    private static bool IsSound(in Solid solid) =>
        Maths.IsFinite(solid.A) && Maths.IsFinite(solid.B) && solid.Kind switch
        {
            SolidKind.Triangle => Maths.IsFinite(solid.Face) && solid.Face != Vector3.Zero,
            SolidKind.Box => solid.B is { X: > 0f, Y: > 0f, Z: > 0f } && float.IsFinite(solid.Turn.LengthSquared()),
            _ => solid.Radius > 0f,
        };

    internal void Visit<TVisitor>(ref Way way, ref TVisitor visitor) where TVisitor : struct, ISolidVisitor, allows ref struct
    {
        if (_pieces.Length == 0)
        {
            return;
        }

        if (!way.Meets(_nodes[0].Bounds))
        {
            return;
        }

        Span<int> waiting = stackalloc int[96];
        int at = 0, count = 0;

        // Those that wait since before the way grew shorter may lie beyond its end by now.
        int doubtful = 0;
        while (true)
        {
            ref readonly Node node = ref _nodes[at];
            if (node.Count == 0)
            {
                ref readonly Node left = ref _nodes[at + 1], right = ref _nodes[node.First];
                bool meetsLeft = way.Meets(left.Bounds), meetsRight = way.Meets(right.Bounds);
                if (meetsLeft & meetsRight)
                {
                    waiting = Stack.Room(waiting, count);
                    // The centre less far along the way is visited first, so that a hit there can
                    // shorten the way before the other child's turn comes.
                    bool isLeftNearer = Vector3.Dot(left.Bounds.Center - right.Bounds.Center, way.Direction) <= 0f;
                    waiting[count++] = isLeftNearer ? node.First : at + 1;
                    at = isLeftNearer ? at + 1 : node.First;
                    continue;
                }

                if (meetsLeft | meetsRight)
                {
                    at = meetsLeft ? at + 1 : node.First;
                    continue;
                }
            }
            else
            {
                // Remembered because the visitor gets the way by reference; a changed length
                // afterwards shows that it was cut.
                float length = way.Length;
                for (int i = node.First; i < node.First + node.Count; i++)
                {
                    if (way.Meets(_bounds[i]))
                    {
                        visitor.Visit(_pieces[i].Solid, i, ref way);
                    }
                }

                // Everything now waiting was tested against the longer way. With three waiting,
                // doubtful becomes 3 and slots 0 to 2 are tested again when taken; if nothing was
                // cut, the old mark stays.
                doubtful = way.Length != length ? count : doubtful;
            }

            do
            {
                if (count == 0)
                {
                    return;
                }

                at = waiting[--count];
            }
            while (count < doubtful && !way.Meets(_nodes[at].Bounds));
            // Nodes pushed later into the freed slots are tested against the current way, so the
            // mark must sink with the stack.
            doubtful = Math.Min(doubtful, count);
        }
    }

    /// <summary>Splits where the two halves' boxes are smallest for what is in them.</summary>
    private int Build(int first, int count)
    {
        // The number is taken before the children are built, which puts the left child right after
        // its parent. Six pieces cut three and three give joint 0, leaves 1 and 2, and First of
        // the joint is 2.
        int at = _nodeCount++;
        Box all = Box.Empty;
        Box centers = Box.Empty;
        for (int i = first; i < first + count; i++)
        {
            all = all.Grown(_bounds[i]);
            centers = centers.Grown(_bounds[i].Center);
        }

        Vector3 size = centers.Size;
        // The axis along which the centres spread widest, with ties going to X, then Z: a spread
        // of (2, 5, 3) gives 1, which is Y.
        int axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Z >= size.Y ? 2 : 1;
        if (count <= LeafSize)
        {
            _nodes[at] = new Node(all, first, count);
            return at;
        }

        int middle = Split(first, count, axis, centers.Min[axis], size[axis]);
        Build(first, middle - first);
        int right = Build(middle, first + count - middle);
        _nodes[at] = new Node(all, right, 0);
        return at;
    }

    private int Split(int first, int count, int axis, float start, float size)
    {
        Span<Box> boxes = stackalloc Box[Slots];
        Span<int> counts = stackalloc int[Slots];
        Span<float> costs = stackalloc float[Slots];
        boxes.Fill(Box.Empty);
        counts.Clear();
        // Just under 16 slots, so that the furthest centre stays inside the arrays: over a spread
        // of 8 it lands at 15.99, thus in slot 15. Without any spread, all go to slot 0 and
        // nothing is divided by zero.
        float slots = size > 0f ? (Slots - 0.01f) / size : 0f;
        for (int i = first; i < first + count; i++)
        {
            int slot = (int)((_bounds[i].Center[axis] - start) * slots);
            boxes[slot] = boxes[slot].Grown(_bounds[i]);
            counts[slot]++;
        }

        Box box = Box.Empty;
        int sum = 0;
        for (int slot = 0; slot < Slots - 1; slot++)
        {
            box = box.Grown(boxes[slot]);
            sum += counts[slot];
            // The cost of a left half that ends with this slot: its pieces times the surface of
            // their common box, as a larger box is met more often.
            costs[slot] = sum * Surface(box);
        }

        box = Box.Empty;
        sum = 0;
        int best = -1;
        float least = float.PositiveInfinity;
        for (int slot = Slots - 1; slot > 0; slot--)
        {
            box = box.Grown(boxes[slot]);
            sum += counts[slot];
            float cost = costs[slot - 1] + sum * Surface(box);
            // Both halves must hold something, or Build would call itself with the same pieces for
            // ever. The slot kept is the first of the right half.
            if (sum > 0 && sum < count && cost < least)
            {
                (least, best) = (cost, slot);
            }
        }

        if (best < 0)
        {
            // Centres that share one spot offer no cut between slots, so the run is halved by
            // number in its present order.
            return first + count / 2;
        }

        int low = first;
        int high = first + count - 1;
        while (low <= high)
        {
            // Must be the same sum that filled the slots, or pieces would land in a half other
            // than the one whose cost was weighed. After a swap low stays, because the piece
            // brought there has not been looked at yet.
            if ((int)((_bounds[low].Center[axis] - start) * slots) < best)
            {
                low++;
                continue;
            }

            (_bounds[low], _bounds[high]) = (_bounds[high], _bounds[low]);
            (_pieces[low], _pieces[high]) = (_pieces[high], _pieces[low]);
            high--;
        }

        // Now the first piece of the right half; everything before it lies in a slot below best.
        return low;
    }

    private static float Surface(Box box)
    {
        Vector3 size = box.Size;
        // Half the real surface, which is enough for comparing: 1 by 2 by 3 gives 11 instead of
        // 22. An empty range of slots costs nothing.
        return box.IsEmpty ? 0f : size.X * size.Y + size.Y * size.Z + size.Z * size.X;
    }
}
