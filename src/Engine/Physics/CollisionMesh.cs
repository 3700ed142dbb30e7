using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>
/// The solid shape of a place, sorted so that a question to thousands of pieces looks at a few.
/// It never changes, so it can be made on any thread and shared.
/// </summary>
public sealed class CollisionMesh
{
    private const int LeafSize = 4;

    private readonly Node[] _nodes;
    private readonly Piece[] _pieces;
    private int _nodeCount;

    /// <param name="name">Stands in the report about pieces without a size or place.</param>
    /// <param name="log">Hears about pieces that had to be left out.</param>
    public CollisionMesh(CollisionData data, string name = "", Log? log = null)
    {
        var pieces = new List<Piece>(data.Boxes.Count + data.Triangles.Count);
        int left = 0;
        foreach (CollisionBox box in data.Boxes)
        {
            if (Maths.IsFinite(box.Center) && Maths.IsFinite(box.HalfSize) && float.IsFinite(box.Yaw)
                && MathF.Min(box.HalfSize.X, MathF.Min(box.HalfSize.Y, box.HalfSize.Z)) > 0f)
            {
                (float sine, float cosine) = MathF.SinCos(box.Yaw * 0.5f * Maths.DegreesToRadians);
                pieces.Add(new Piece(true, box.Ground, box.Center, box.HalfSize, new Vector3(sine, cosine, 0f)));
            }
            else
            {
                left++;
            }
        }

        foreach (CollisionTriangle triangle in data.Triangles)
        {
            float area = Vector3.Cross(triangle.B - triangle.A, triangle.C - triangle.A).Length();
            if (float.IsFinite(area) && area > 1e-7f)
            {
                pieces.Add(new Piece(false, triangle.Ground, triangle.A, triangle.B, triangle.C));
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
        _nodes = new Node[Math.Max(1, _pieces.Length)];
        if (_pieces.Length > 0)
        {
            var bounds = new Box[_pieces.Length];
            for (int i = 0; i < bounds.Length; i++)
            {
                bounds[i] = _pieces[i].Solid.Bounds;
            }

            Build(bounds, 0, _pieces.Length);
            Bounds = _nodes[0].Bounds;
        }
    }

    private readonly record struct Piece(bool IsBox, GroundKind Ground, Vector3 A, Vector3 B, Vector3 C)
    {
        public Solid Solid => IsBox ? Physics.Solid.Box(A, B, new Quaternion(0f, C.X, 0f, C.Y), Ground) : Physics.Solid.Triangle(A, B, C, Ground);
    }

    /// <summary>Count is 0 for a joint, whose children are the next node and the one at First.</summary>
    private record struct Node(Box Bounds, int First, int Count);

    public Box Bounds { get; } = Box.Empty;

    public int Count => _pieces.Length;

    public int LeftOut { get; }

    internal Solid this[int index] => _pieces[index].Solid;

    internal void Visit<TVisitor>(ref Way way, ref TVisitor visitor) where TVisitor : struct, ISolidVisitor, allows ref struct
    {
        if (_pieces.Length == 0)
        {
            return;
        }

        Span<int> waiting = stackalloc int[64];
        int count = 0;
        waiting[count++] = 0;
        while (count > 0)
        {
            int at = waiting[--count];
            ref readonly Node node = ref _nodes[at];
            if (!way.Meets(node.Bounds))
            {
                continue;
            }

            if (node.Count == 0)
            {
                int left = at + 1;
                int right = node.First;
                bool isLeftNearer = Vector3.Dot(_nodes[left].Bounds.Center - _nodes[right].Bounds.Center, way.Direction) <= 0f;
                waiting[count++] = isLeftNearer ? right : left;
                waiting[count++] = isLeftNearer ? left : right;
                continue;
            }

            for (int i = node.First; i < node.First + node.Count; i++)
            {
                Solid solid = _pieces[i].Solid;
                if (way.Meets(solid.Bounds))
                {
                    visitor.Visit(solid, i, ref way);
                }
            }
        }
    }

    private int Build(Box[] bounds, int first, int count)
    {
        int at = _nodeCount++;
        Box all = Box.Empty;
        Box centers = Box.Empty;
        for (int i = first; i < first + count; i++)
        {
            all = all.Grown(bounds[i]);
            centers = centers.Grown(bounds[i].Center);
        }

        if (count <= LeafSize)
        {
            _nodes[at] = new Node(all, first, count);
            return at;
        }

        Vector3 size = centers.Size;
        int axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Z >= size.Y ? 2 : 1;
        int middle = first + count / 2;
        Select(bounds, first, first + count - 1, middle, axis);
        Build(bounds, first, middle - first);
        int right = Build(bounds, middle, first + count - middle);
        _nodes[at] = new Node(all, right, 0);
        return at;
    }

    /// <summary>Puts the pieces that lie lower along the axis before the middle one, the others after it.</summary>
    private void Select(Box[] bounds, int low, int high, int middle, int axis)
    {
        while (low < high)
        {
            float pivot = bounds[(low + high) / 2].Center[axis];
            int i = low;
            int j = high;
            while (i <= j)
            {
                while (bounds[i].Center[axis] < pivot)
                {
                    i++;
                }

                while (bounds[j].Center[axis] > pivot)
                {
                    j--;
                }

                if (i <= j)
                {
                    (bounds[i], bounds[j]) = (bounds[j], bounds[i]);
                    (_pieces[i], _pieces[j]) = (_pieces[j], _pieces[i]);
                    i++;
                    j--;
                }
            }

            if (middle <= j)
            {
                high = j;
            }
            else if (middle >= i)
            {
                low = i;
            }
            else
            {
                return;
            }
        }
    }
}
