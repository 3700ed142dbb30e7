using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.ContentBuilder.Town.Light;

/// <summary>Triangles sorted into boxes within boxes, so that a ray meets only a few of them.</summary>
public sealed class TriangleTree
{
    private const int LeafSize = 4, Bins = 12;

    private readonly Node[] _nodes;
    private readonly Triangle[] _triangles;
    private int _nodeCount;

    /// <param name="corners">Three for each triangle.</param>
    public TriangleTree(ReadOnlySpan<Vector3> corners)
    {
        int count = corners.Length / 3;
        var triangles = new Triangle[count];
        var middles = new Vector3[count];
        for (int i = 0; i < count; i++)
        {
            Vector3 a = corners[i * 3], b = corners[i * 3 + 1], c = corners[i * 3 + 2];
            triangles[i] = new Triangle(a, b - a, c - a, i);
            middles[i] = (a + b + c) / 3f;
        }

        _triangles = triangles;
        _nodes = new Node[Math.Max(1, count * 2)];
        _nodeCount = 1;
        Split(0, 0, count, middles);
    }

    public int Count => _triangles.Length;

    /// <summary>The nearest triangle on the way, or −1; then the distance stays as given.</summary>
    public int Nearest(Vector3 from, Vector3 direction, ref float distance)
    {
        Vector3 inverse = Vector3.One / direction;
        Span<int> open = stackalloc int[64];
        int depth = 0, found = -1, at = 0;
        if (Enter(ref _nodes[0], from, inverse, distance) == float.MaxValue)
        {
            return -1;
        }

        while (true)
        {
            ref Node node = ref _nodes[at];
            if (node.Count > 0)
            {
                for (int i = node.First; i < node.First + node.Count; i++)
                {
                    if (Hit(ref _triangles[i], from, direction, ref distance))
                    {
                        found = _triangles[i].Number;
                    }
                }
            }
            else
            {
                float near = Enter(ref _nodes[node.First], from, inverse, distance), far = Enter(ref _nodes[node.First + 1], from, inverse, distance);
                int first = node.First, second = first + 1;
                if (far < near)
                {
                    (near, far, first, second) = (far, near, second, first);
                }

                if (near != float.MaxValue)
                {
                    if (far != float.MaxValue)
                    {
                        open[depth++] = second;
                    }

                    at = first;
                    continue;
                }
            }

            if (depth == 0)
            {
                return found;
            }

            at = open[--depth];
        }
    }

    /// <summary>Whether anything stands in the way.</summary>
    public bool Blocked(Vector3 from, Vector3 direction, float distance)
    {
        Vector3 inverse = Vector3.One / direction;
        Span<int> open = stackalloc int[64];
        int depth = 1;
        open[0] = 0;
        while (depth > 0)
        {
            ref Node node = ref _nodes[open[--depth]];
            if (Enter(ref node, from, inverse, distance) == float.MaxValue)
            {
                continue;
            }

            if (node.Count == 0)
            {
                open[depth++] = node.First;
                open[depth++] = node.First + 1;
                continue;
            }

            for (int i = node.First; i < node.First + node.Count; i++)
            {
                float reach = distance;
                if (Hit(ref _triangles[i], from, direction, ref reach))
                {
                    return true;
                }
            }
        }

        return false;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float Enter(ref Node node, Vector3 from, Vector3 inverse, float distance)
    {
        Vector3 a = (node.Min - from) * inverse, b = (node.Max - from) * inverse;
        Vector3 near = Vector3.Min(a, b), far = Vector3.Max(a, b);
        float enter = MathF.Max(MathF.Max(near.X, near.Y), near.Z), leave = MathF.Min(MathF.Min(far.X, far.Y), far.Z);
        return enter <= leave && leave > 0f && enter < distance ? enter : float.MaxValue;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static bool Hit(ref Triangle triangle, Vector3 from, Vector3 direction, ref float distance)
    {
        Vector3 across = Vector3.Cross(direction, triangle.ToC);
        float size = Vector3.Dot(triangle.ToB, across);
        if (MathF.Abs(size) < 1e-9f)
        {
            return false;
        }

        float inverse = 1f / size;
        Vector3 gap = from - triangle.A;
        float u = Vector3.Dot(gap, across) * inverse;
        if (u is < 0f or > 1f)
        {
            return false;
        }

        Vector3 up = Vector3.Cross(gap, triangle.ToB);
        float v = Vector3.Dot(direction, up) * inverse;
        if (v < 0f || u + v > 1f)
        {
            return false;
        }

        float t = Vector3.Dot(triangle.ToC, up) * inverse;
        if (t <= 1e-4f || t >= distance)
        {
            return false;
        }

        distance = t;
        return true;
    }

    private void Split(int at, int first, int count, Vector3[] middles)
    {
        Vector3 min = new(float.MaxValue), max = new(float.MinValue), low = min, high = max;
        for (int i = first; i < first + count; i++)
        {
            ref Triangle t = ref _triangles[i];
            Vector3 b = t.A + t.ToB, c = t.A + t.ToC;
            min = Vector3.Min(min, Vector3.Min(t.A, Vector3.Min(b, c)));
            max = Vector3.Max(max, Vector3.Max(t.A, Vector3.Max(b, c)));
            low = Vector3.Min(low, middles[i]);
            high = Vector3.Max(high, middles[i]);
        }

        ref Node node = ref _nodes[at];
        node.Min = min;
        node.Max = max;
        Vector3 size = high - low;
        int axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        if (count <= LeafSize || size[axis] < 1e-5f)
        {
            node.First = first;
            node.Count = count;
            return;
        }

        float border = Border(first, count, middles, axis, low[axis], size[axis]);
        int left = first, right = first + count - 1;
        while (left <= right)
        {
            if (middles[left][axis] < border)
            {
                left++;
            }
            else
            {
                (_triangles[left], _triangles[right]) = (_triangles[right], _triangles[left]);
                (middles[left], middles[right]) = (middles[right], middles[left]);
                right--;
            }
        }

        int half = left - first;
        if (half == 0 || half == count)
        {
            half = count / 2;
        }

        int children = Interlocked.Add(ref _nodeCount, 2) - 2;
        node.First = children;
        node.Count = 0;
        if (count > 20000)
        {
            Parallel.Invoke(() => Split(children, first, half, middles), () => Split(children + 1, first + half, count - half, middles));
        }
        else
        {
            Split(children, first, half, middles);
            Split(children + 1, first + half, count - half, middles);
        }
    }

    /// <summary>The border at which the two halves cost a ray least.</summary>
    private float Border(int first, int count, Vector3[] middles, int axis, float low, float size)
    {
        Span<int> counts = stackalloc int[Bins];
        Span<Vector3> mins = stackalloc Vector3[Bins], maxs = stackalloc Vector3[Bins];
        counts.Clear();
        mins.Fill(new Vector3(float.MaxValue));
        maxs.Fill(new Vector3(float.MinValue));
        float scale = Bins / size;
        int step = Math.Max(1, count / 4096);
        for (int i = first; i < first + count; i += step)
        {
            int bin = Math.Min(Bins - 1, (int)((middles[i][axis] - low) * scale));
            ref Triangle t = ref _triangles[i];
            Vector3 b = t.A + t.ToB, c = t.A + t.ToC;
            counts[bin]++;
            mins[bin] = Vector3.Min(mins[bin], Vector3.Min(t.A, Vector3.Min(b, c)));
            maxs[bin] = Vector3.Max(maxs[bin], Vector3.Max(t.A, Vector3.Max(b, c)));
        }

        float best = float.MaxValue;
        int border = Bins / 2;
        for (int cut = 1; cut < Bins; cut++)
        {
            float cost = Cost(counts[..cut], mins[..cut], maxs[..cut]) + Cost(counts[cut..], mins[cut..], maxs[cut..]);
            if (cost < best)
            {
                (best, border) = (cost, cut);
            }
        }

        return low + border / scale;

        static float Cost(ReadOnlySpan<int> counts, ReadOnlySpan<Vector3> mins, ReadOnlySpan<Vector3> maxs)
        {
            int sum = 0;
            Vector3 min = new(float.MaxValue), max = new(float.MinValue);
            for (int i = 0; i < counts.Length; i++)
            {
                sum += counts[i];
                min = Vector3.Min(min, mins[i]);
                max = Vector3.Max(max, maxs[i]);
            }

            Vector3 size = max - min;
            return sum == 0 ? 1e30f : sum * (size.X * size.Y + size.Y * size.Z + size.Z * size.X);
        }
    }

    private struct Node
    {
        public Vector3 Min;
        public int First;
        public Vector3 Max;
        public int Count;
    }

    private readonly record struct Triangle(Vector3 A, Vector3 ToB, Vector3 ToC, int Number);
}
