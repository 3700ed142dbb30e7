/*
 * Finds what a ray hits among many triangles: the nearest one, or whether there is one at all. The
 * constructor builds in two passes: Halves sorts the triangles into a binary tree of ranges, then
 * Builder gathers that tree into nodes of eight boxes and packs of up to eight triangles, laid out
 * in flat arrays. Nearest and Blocked walk those arrays from node 0 with a stack of their own,
 * testing eight boxes or triangles per step through Entered and Hits. Queries write to none of the
 * shared arrays, so LightBake can run many at once.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Corvane.ContentBuilder.Town.Light;

/// <summary>Triangles in boxes within boxes, eight to a box, so that a ray meets only a few of them, and eight at a time.</summary>
public sealed class TriangleTree
{
    /// <summary>
    /// Wide has to equal the number of floats in a Vector256, since Entered and Hits load all lanes
    /// at once. Deepest bounds the stack of a walk: each level takes one entry off and puts up to
    /// eight on, so 256 places last for 36 levels (1 + 36 × 7 = 253).
    /// </summary>
    private const int Wide = 8, Bins = 12, SideBySide = 20000, Deepest = 256;

    /// <summary>Where a box's numbers lie in its node, in steps of eight.</summary>
    private const int LowX = 0, LowY = 1, LowZ = 2, HighX = 3, HighY = 4, HighZ = 5, BoxSize = 6;

    /// <summary>A corner and two edges of three numbers each.</summary>
    private const int PackSize = 9;

    private readonly float[] _boxes;

    /// <summary>What lies in each box: another node, or the complement of a pack of triangles.</summary>
    private readonly int[] _contents;
    /// <summary>
    /// Seventy-two floats for each pack: the X of eight first corners, then their Y, and so on, so
    /// that one load fetches the same number of eight triangles.
    /// </summary>
    private readonly float[] _packs;
    /// <summary>
    /// Building reorders the triangles, so this leads from a lane of a pack back to the triangle's
    /// place among the given corners. LightBake indexes its own arrays with that number.
    /// </summary>
    private readonly int[] _numbers;

    /// <param name="corners">Three for each triangle.</param>
    public TriangleTree(ReadOnlySpan<Vector3> corners)
    {
        Count = corners.Length / 3;
        var builder = new Builder(new Halves(corners));
        (_boxes, _contents, _packs, _numbers) = ([.. builder.Boxes], [.. builder.Contents], builder.Packs, builder.Numbers);
    }

    public int Count { get; }

    /// <summary>The nearest triangle on the way, or −1; then the distance stays as given.</summary>
    [SkipLocalsInit]
    public int Nearest(Vector3 from, Vector3 direction, ref float distance)
    {
        // Distances count in lengths of the direction, so they are world units only if the
        // direction has length 1.
        var ray = new Ray(from, direction);
        Span<(int Content, float Near)> open = stackalloc (int, float)[Deepest];
        int depth = 1, found = -1;
        open[0] = (0, 0f);
        while (depth > 0)
        {
            (int content, float near) = open[--depth];
            // The entry was put here when the distance may have been longer. Once a triangle is
            // found at 5, a box waiting at 7 can hold nothing nearer and is dropped unopened.
            if (near >= distance)
            {
                continue;
            }

            if (content < 0)
            {
                uint hits = Hits(~content, ray, distance, out Vector256<float> way);
                // Each turn clears the lowest set bit: 0b10100 gives lane 2, then lane 4.
                for (; hits != 0u; hits &= hits - 1u)
                {
                    int lane = BitOperations.TrailingZeroCount(hits);
                    float at = way.GetElement(lane);
                    // Hits compared the whole pack with the distance from before this loop, so a
                    // later lane may still lie behind an earlier one. Of hits at 5 and then 7, the
                    // second is refused here.
                    if (at < distance)
                    {
                        distance = at;
                        found = _numbers[~content * Wide + lane];
                    }
                }

                continue;
            }

            uint boxes = Entered(content, ray, distance, out Vector256<float> entry);
            // Only the entries that this node adds, from here up, are sorted among themselves;
            // older ones stay below them.
            int first = depth;
            for (; boxes != 0u; boxes &= boxes - 1u)
            {
                int lane = BitOperations.TrailingZeroCount(boxes), place = depth++;
                float at = entry.GetElement(lane);

                // The nearest on top: what it holds may hide the others.
                for (; place > first && open[place - 1].Near < at; place--)
                {
                    open[place] = open[place - 1];
                }

                open[place] = (_contents[content * Wide + lane], at);
            }
        }

        return found;
    }

    /// <summary>Whether anything stands in the way.</summary>
    [SkipLocalsInit]
    public bool Blocked(Vector3 from, Vector3 direction, float distance)
    {
        var ray = new Ray(from, direction);
        Span<int> open = stackalloc int[Deepest];
        int depth = 1;
        open[0] = 0;
        while (depth > 0)
        {
            // Any hit ends the walk, so the order of boxes doesn't matter and no entry distance is
            // kept. A distance of 1e-4 or less can never be met in Hits, and the answer is then
            // false.
            int content = open[--depth];
            if (content < 0)
            {
                if (Hits(~content, ray, distance, out _) != 0u)
                {
                    return true;
                }

                continue;
            }

            for (uint boxes = Entered(content, ray, distance, out _); boxes != 0u; boxes &= boxes - 1u)
            {
                open[depth++] = _contents[content * Wide + BitOperations.TrailingZeroCount(boxes)];
            }
        }

        return false;
    }

    /// <summary>Which boxes of a node the ray enters before a distance, a bit each, and where.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private uint Entered(int node, in Ray ray, float distance, out Vector256<float> entry)
    {
        // No bounds are checked from here on, so the node must be one that Builder has added; a
        // wrong number would read foreign memory.
        ref float box = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(_boxes), node * BoxSize * Wide);
        // The ray is inside a box once it has passed the near side on all three axes, hence the
        // largest of the three. Zero as a fourth value lets a ray that starts inside a box enter
        // it at 0 instead of behind its start.
        entry = Vector256.MaxNative(
            Vector256.MaxNative(Reach(ref box, ray.NearX, ray.X, ray.InverseX), Reach(ref box, ray.NearY, ray.Y, ray.InverseY)),
            Vector256.MaxNative(Reach(ref box, ray.NearZ, ray.Z, ray.InverseZ), Vector256<float>.Zero));
        // The ray leaves at the first far side it passes, or at the distance if that comes sooner.
        // Entering X at 2 and Y at 4 but leaving X at 3 gives entry 4 and exit 3: a miss.
        Vector256<float> exit = Vector256.MinNative(
            Vector256.MinNative(Reach(ref box, ray.FarX, ray.X, ray.InverseX), Reach(ref box, ray.FarY, ray.Y, ray.InverseY)),
            Vector256.MinNative(Reach(ref box, ray.FarZ, ray.Z, ray.InverseZ), Vector256.Create(distance)));
        return Vector256.LessThanOrEqual(entry, exit).ExtractMostSignificantBits();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Vector256<float> Reach(ref float box, int side, Vector256<float> from, Vector256<float> inverse) =>
        (Vector256.LoadUnsafe(ref box, (nuint)(side * Wide)) - from) * inverse;

    /// <summary>Which triangles of a pack the ray meets before a distance, a bit each, and where.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private uint Hits(int pack, in Ray ray, float distance, out Vector256<float> way)
    {
        // The pack is not checked against the array either. In it lie the first corner in rows 0
        // to 2, the edge to the second in 3 to 5 and the edge to the third in 6 to 8.
        ref float triangles = ref Unsafe.Add(ref MemoryMarshal.GetArrayDataReference(_packs), pack * PackSize * Wide);
        Vector256<float> bx = Vector256.LoadUnsafe(ref triangles, 3 * Wide), by = Vector256.LoadUnsafe(ref triangles, 4 * Wide), bz = Vector256.LoadUnsafe(ref triangles, 5 * Wide);
        Vector256<float> cx = Vector256.LoadUnsafe(ref triangles, 6 * Wide), cy = Vector256.LoadUnsafe(ref triangles, 7 * Wide), cz = Vector256.LoadUnsafe(ref triangles, 8 * Wide);
        // This is the Möller–Trumbore test: the cross product of direction and second edge serves
        // both the determinant, called size here, and u.
        Vector256<float> acrossX = ray.TowardY * cz - ray.TowardZ * cy, acrossY = ray.TowardZ * cx - ray.TowardX * cz, acrossZ = ray.TowardX * cy - ray.TowardY * cx;
        Vector256<float> size = bx * acrossX + by * acrossY + bz * acrossZ, inverse = Vector256<float>.One / size;
        Vector256<float> gapX = ray.X - Vector256.LoadUnsafe(ref triangles), gapY = ray.Y - Vector256.LoadUnsafe(ref triangles, Wide), gapZ = ray.Z - Vector256.LoadUnsafe(ref triangles, 2 * Wide);
        Vector256<float> u = (gapX * acrossX + gapY * acrossY + gapZ * acrossZ) * inverse;
        Vector256<float> upX = gapY * bz - gapZ * by, upY = gapZ * bx - gapX * bz, upZ = gapX * by - gapY * bx;
        Vector256<float> v = (ray.TowardX * upX + ray.TowardY * upY + ray.TowardZ * upZ) * inverse;
        // For corners (0,0,0), (1,0,0), (0,1,0) and a ray from (0.25, 0.25, −1) along Z, size is
        // −1, u and v are 0.25 and the way is 1.
        way = (cx * upX + cy * upY + cz * upZ) * inverse;
        // A size near zero means a triangle seen edge-on or an empty lane, where the division
        // gives nothing usable. Abs lets triangles be hit from either side, so callers that care
        // must look at the normal themselves. The smallest way keeps a ray from meeting a surface
        // it starts on.
        Vector256<float> hits = Vector256.GreaterThanOrEqual(Vector256.Abs(size), Vector256.Create(1e-9f))
            & Vector256.GreaterThanOrEqual(u, Vector256<float>.Zero) & Vector256.GreaterThanOrEqual(v, Vector256<float>.Zero) & Vector256.LessThanOrEqual(u + v, Vector256<float>.One)
            & Vector256.GreaterThan(way, Vector256.Create(1e-4f)) & Vector256.LessThan(way, Vector256.Create(distance));
        return hits.ExtractMostSignificantBits();
    }

    /// <summary>A ray spread over eight lanes.</summary>
    private readonly struct Ray
    {
        public readonly Vector256<float> X, Y, Z, TowardX, TowardY, TowardZ, InverseX, InverseY, InverseZ;

        /// <summary>The sides of a box that it comes through first and last.</summary>
        public readonly int NearX, NearY, NearZ, FarX, FarY, FarZ;

        /// <summary>
        /// The near side follows from the sign of the direction, which must agree with the sign
        /// that Inverse gives; otherwise entry and exit would change places. Zero counts as
        /// positive in both.
        /// </summary>
        public Ray(Vector3 from, Vector3 direction)
        {
            (X, Y, Z) = (Vector256.Create(from.X), Vector256.Create(from.Y), Vector256.Create(from.Z));
            (TowardX, TowardY, TowardZ) = (Vector256.Create(direction.X), Vector256.Create(direction.Y), Vector256.Create(direction.Z));
            (InverseX, InverseY, InverseZ) = (Vector256.Create(Inverse(direction.X)), Vector256.Create(Inverse(direction.Y)), Vector256.Create(Inverse(direction.Z)));
            (NearX, FarX) = direction.X < 0f ? (HighX, LowX) : (LowX, HighX);
            (NearY, FarY) = direction.Y < 0f ? (HighY, LowY) : (LowY, HighY);
            (NearZ, FarZ) = direction.Z < 0f ? (HighZ, LowZ) : (LowZ, HighZ);
        }

        /// <summary>Nothing times infinity would be no number.</summary>
        private static float Inverse(float speed) => MathF.Abs(speed) < 1e-12f ? speed < 0f ? -1e12f : 1e12f : 1f / speed;
    }

    private readonly record struct Triangle(Vector3 A, Vector3 ToB, Vector3 ToC, int Number);

    /// <summary>Triangles, or, with a count of 0, two halves that follow each other.</summary>
    private struct Half
    {
        public Vector3 Low;
        public Vector3 High;
        /// <summary>
        /// With a Count above 0 this is the first triangle in Triangles; with 0 it is the index of
        /// the first of two child halves, the second being at First + 1.
        /// </summary>
        public int First;
        public int Count;

        /// <summary>
        /// Half of the real surface, which is enough because it is only compared: a box of 1 × 2 ×
        /// 3 gives 11, not 22.
        /// </summary>
        public readonly float Surface
        {
            get
            {
                Vector3 size = High - Low;
                return size.X * size.Y + size.Y * size.Z + size.Z * size.X;
            }
        }
    }

    /// <summary>All triangles, halved again and again where that costs a ray least.</summary>
    private sealed class Halves
    {
        private readonly Half[] _halves;
        /// <summary>
        /// Sorted in step with Triangles; Split has to swap both, or a triangle would be judged by
        /// another's middle.
        /// </summary>
        private readonly Vector3[] _middles;
        private int _count = 1;

        public Halves(ReadOnlySpan<Vector3> corners)
        {
            // Most of the halves are never needed, and what nobody has written takes no memory.
            Triangles = GC.AllocateUninitializedArray<Triangle>(corners.Length / 3);
            _middles = GC.AllocateUninitializedArray<Vector3>(Triangles.Length);
            // A binary tree with at most one leaf per triangle has at most 2n − 1 halves. The
            // memory starts with arbitrary content, so a half may be read only after its Split has
            // run. With no triangles the root still needs its one place.
            _halves = GC.AllocateUninitializedArray<Half>(Math.Max(1, Triangles.Length * 2));
            for (int i = 0; i < Triangles.Length; i++)
            {
                Vector3 a = corners[i * 3], b = corners[i * 3 + 1], c = corners[i * 3 + 2];
                Triangles[i] = new Triangle(a, b - a, c - a, i);
                _middles[i] = (a + b + c) / 3f;
            }

            Split(0, 0, Triangles.Length);
        }

        public Triangle[] Triangles { get; }

        /// <summary>How many of the halves hold triangles.</summary>
        public int PackCount => (_count + 1) / 2;

        public ref readonly Half Of(int half) => ref _halves[half];

        private void Split(int at, int first, int count)
        {
            Vector3 min = new(float.MaxValue), max = new(float.MinValue), low = min, high = max;
            for (int i = first; i < first + count; i++)
            {
                Include(ref Triangles[i], ref min, ref max);
                low = Vector3.Min(low, _middles[i]);
                high = Vector3.Max(high, _middles[i]);
            }

            ref Half half = ref _halves[at];
            (half.Low, half.High) = (min, max);
            // A range that fits one pack is a leaf.
            if (count <= Wide)
            {
                (half.First, half.Count) = (first, count);
                return;
            }

            Vector3 size = high - low;
            int axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
            // When all middles lie practically on one spot there is nothing to sort by, and Border
            // would divide by almost nothing. The lowest value as border sends everything right,
            // and the range is then halved by count.
            float border = size[axis] < 1e-5f ? low[axis] : Border(first, count, axis, low[axis], size[axis]);
            int left = first, right = first + count - 1;
            while (left <= right)
            {
                if (_middles[left][axis] < border)
                {
                    left++;
                }
                else
                {
                    (Triangles[left], Triangles[right]) = (Triangles[right], Triangles[left]);
                    (_middles[left], _middles[right]) = (_middles[right], _middles[left]);
                    // Left stays where it is, because the triangle just swapped in has not been
                    // looked at yet.
                    right--;
                }
            }

            // If the border left one side empty, the range is cut in the middle whatever the
            // order. So both children hold at least one triangle, and the recursion ends.
            int before = left == first || left == first + count ? count / 2 : left - first;
            // Two neighbouring places are taken in one step, since other threads may be splitting
            // too. The first split raises the count from 1 to 3 and gets places 1 and 2.
            int children = Interlocked.Add(ref _count, 2) - 2;
            (half.First, half.Count) = (children, 0);
            if (count > SideBySide)
            {
                // The two calls work on separate stretches of Triangles and _middles and write
                // separate halves; only _count is shared.
                Parallel.Invoke(() => Split(children, first, before), () => Split(children + 1, first + before, count - before));
            }
            else
            {
                Split(children, first, before);
                Split(children + 1, first + before, count - before);
            }
        }

        /// <summary>The border at which the two halves cost a ray least.</summary>
        private float Border(int first, int count, int axis, float low, float size)
        {
            Span<int> counts = stackalloc int[Bins];
            Span<Vector3> mins = stackalloc Vector3[Bins], maxs = stackalloc Vector3[Bins];
            counts.Clear();
            mins.Fill(new Vector3(float.MaxValue));
            maxs.Fill(new Vector3(float.MinValue));
            float scale = Bins / size;
            // Large ranges are sampled: of 20000 triangles every fourth is counted. The bins only
            // guide the choice of border, while the exact boxes come from Split.
            int step = Math.Max(1, count / 4096);
            for (int i = first; i < first + count; i += step)
            {
                // The highest middle would land in bin 12, one past the end. With low 2 and size 6
                // the scale is 2, so a middle at 5 falls in bin 6 and one at 8 is held to bin 11.
                int bin = Math.Min(Bins - 1, (int)((_middles[i][axis] - low) * scale));
                counts[bin]++;
                Include(ref Triangles[i], ref mins[bin], ref maxs[bin]);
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

            // Turns the cut back into a coordinate: with low 2 and scale 2, cut 3 lies at 3.5.
            return low + border / scale;
        }

        private static void Include(ref Triangle triangle, ref Vector3 min, ref Vector3 max)
        {
            // The corners are rebuilt from the edges, so the boxes enclose the same rounded
            // triangles that Hits tests.
            Vector3 b = triangle.A + triangle.ToB, c = triangle.A + triangle.ToC;
            min = Vector3.Min(min, Vector3.Min(triangle.A, Vector3.Min(b, c)));
            max = Vector3.Max(max, Vector3.Max(triangle.A, Vector3.Max(b, c)));
        }

        private static float Cost(ReadOnlySpan<int> counts, ReadOnlySpan<Vector3> mins, ReadOnlySpan<Vector3> maxs)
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
            // The number of triangles times the surface of their common box estimates the work for
            // a ray. An empty side has an inverted box whose surface means nothing, so it gets a
            // price that cuts with triangles on both sides stay below.
            return sum == 0 ? 1e30f : sum * (size.X * size.Y + size.Y * size.Z + size.Z * size.X);
        }
    }

    /// <summary>Gathers halves to nodes with eight boxes.</summary>
    private sealed class Builder
    {
        /// <summary>No ray enters a box that is inside out.</summary>
        private static readonly float[] s_empty = [.. Enumerable.Repeat(float.PositiveInfinity, HighX * Wide), .. Enumerable.Repeat(float.NegativeInfinity, (BoxSize - HighX) * Wide)];

        private readonly Halves _halves;
        private int _packCount;

        public Builder(Halves halves)
        {
            _halves = halves;
            Packs = new float[halves.PackCount * PackSize * Wide];
            Numbers = new int[halves.PackCount * Wide];
            // The root must be added first, as every walk starts at node 0.
            int root = AddNode();
            // Without triangles half 0 has a Count of 0 and would pass for a parted one. The root
            // then keeps its inside-out boxes, and every ray misses.
            if (halves.Triangles.Length > 0)
            {
                Fill(root, 0);
            }
        }

        public List<float> Boxes { get; } = [];

        public List<int> Contents { get; } = [];

        public float[] Packs { get; }

        public int[] Numbers { get; }

        private int AddNode()
        {
            int node = Contents.Count / Wide;

            Boxes.AddRange(s_empty);
            Contents.AddRange(stackalloc int[Wide]);
            return node;
        }

        /// <summary>Puts up to eight of the parts below one half into a node, the largest parted first.</summary>
        private void Fill(int node, int top)
        {
            Span<int> parts = stackalloc int[Wide];
            int count = 1;
            parts[0] = top;
            while (count < Wide)
            {
                int largest = -1;
                for (int i = 0; i < count; i++)
                {
                    // Only parted halves can be opened further. Taking the one with the largest
                    // surface first replaces the box that rays are most likely to enter.
                    if (_halves.Of(parts[i]).Count == 0 && (largest < 0 || _halves.Of(parts[i]).Surface > _halves.Of(parts[largest]).Surface))
                    {
                        largest = i;
                    }
                }

                if (largest < 0)
                {
                    break;
                }

                // The second child goes to a new place and the first takes over its parent's. The
                // order matters, since First is read through the parent: half 3 with children 8
                // and 9 puts 9 at the end, then 8 where 3 stood.
                parts[count++] = _halves.Of(parts[largest]).First + 1;
                parts[largest] = parts[count - 1] - 1;
            }

            for (int i = 0; i < count; i++)
            {
                Half part = _halves.Of(parts[i]);
                for (int axis = 0; axis < 3; axis++)
                {
                    // Eight boxes lie side by side for each of the six sides: the high Y of box 5
                    // in node 2 is at (2 × 6 + 4) × 8 + 5 = 133.
                    Boxes[(node * BoxSize + LowX + axis) * Wide + i] = part.Low[axis];
                    Boxes[(node * BoxSize + HighX + axis) * Wide + i] = part.High[axis];
                }

                if (part.Count > 0)
                {
                    // The complement is negative even for pack 0, which becomes −1, so the sign
                    // alone tells packs from nodes.
                    Contents[node * Wide + i] = ~AddPack(part);
                }
                else
                {
                    int below = AddNode();
                    Contents[node * Wide + i] = below;
                    Fill(below, parts[i]);
                }
            }
        }

        /// <summary>Places that stay empty have no size, and are never hit.</summary>
        private int AddPack(in Half part)
        {
            // Each leaf half is packed once, so the numbers stay below the PackCount that sized
            // the arrays.
            int pack = _packCount++;
            Span<float> numbers = Packs.AsSpan(pack * PackSize * Wide, PackSize * Wide);
            for (int i = 0; i < part.Count; i++)
            {
                Triangle triangle = _halves.Triangles[part.First + i];
                Numbers[pack * Wide + i] = triangle.Number;
                for (int axis = 0; axis < 3; axis++)
                {
                    numbers[axis * Wide + i] = triangle.A[axis];
                    numbers[(axis + 3) * Wide + i] = triangle.ToB[axis];
                    numbers[(axis + 6) * Wide + i] = triangle.ToC[axis];
                }
            }

            return pack;
        }
    }
}
