/*
 * Holds walkable ground as triangles and answers questions about it: the nearest place, the floor
 * beneath a point, the nearest rim. The constructor numbers connected triangles as islands and
 * sorts all triangles into a grid of 4 m squares seen from above. A query goes through this grid
 * in square rings around its point and stops once farther rings can give nothing better. NearestOn
 * and OnSide choose points as seen from above, and exact heights come from _heights.
 */
using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>
/// The ground of one place on which people can walk, as triangles that know their neighbours.
/// Triangles that are connected make an island and carry its number.
/// </summary>
public sealed partial class NavigationMesh
{
    private const float BucketSize = 4f;

    private readonly Vector3[] _corners;
    private readonly (int A, int B, int C)[] _triangles;
    /// <summary>
    /// Entry A is the triangle across side 0 as SideOf counts them, B across side 1 and C across
    /// side 2; a negative one marks a rim.
    /// </summary>
    private readonly (int A, int B, int C)[] _neighbours;
    private readonly int[] _islands;
    private readonly GroundHeights _heights;
    private readonly Vector2 _origin;
    private readonly int _width;
    private readonly int _depth;
    /// <summary>
    /// The triangles of square i stand in _inBuckets from _buckets[i] up to, but not including,
    /// _buckets[i + 1]. One entry more than there are squares closes the last one.
    /// </summary>
    private readonly int[] _buckets;
    private readonly int[] _inBuckets;

    internal NavigationMesh(ulong groundHash, Vector3[] corners, (int A, int B, int C)[] triangles, (int A, int B, int C)[] neighbours, GroundHeights heights)
    {
        GroundHash = groundHash;
        _corners = corners;
        _triangles = triangles;
        _neighbours = neighbours;
        _heights = heights;
        Bounds = Box.Of(corners);
        // Must come before Sort, which reads the triangles through the indexer and so needs
        // _islands.
        _islands = FindIslands();
        if (triangles.Length > 0)
        {
            _origin = new Vector2(Bounds.Min.X, Bounds.Min.Z);
            // The extra square takes corners on the far rim: 8 m across makes 3 squares, and a
            // corner at 8 m falls into the third. Without triangles the grid stays 0 by 0 and
            // queries find nothing.
            _width = (int)(Bounds.Size.X / BucketSize) + 1;
            _depth = (int)(Bounds.Size.Z / BucketSize) + 1;
        }

        (_buckets, _inBuckets) = Sort();
        _nodes = new Node[triangles.Length];
    }

    /// <summary>Tells from which ground it was made.</summary>
    public ulong GroundHash { get; }

    public Box Bounds { get; }

    public int TriangleCount => _triangles.Length;

    public int IslandCount { get; private set; }

    public (Vector3 A, Vector3 B, Vector3 C, int Island) this[int triangle]
    {
        get
        {
            (int a, int b, int c) = _triangles[triangle];
            return (_corners[a], _corners[b], _corners[c], _islands[triangle]);
        }
    }

    internal int IslandOf(MeshPlace place) => _islands[place.Triangle];

    /// <summary>The place nearest to a point, not farther than a radius, on one island or on any (0).</summary>
    internal MeshPlace Nearest(Vector3 to, float radius, int island = 0)
    {
        MeshPlace best = MeshPlace.None;
        float least = radius;
        int rings = (int)MathF.Ceiling(radius / BucketSize) + 1;
        // A square in ring n can be as near as (n - 1) * 4 m, since the point may stand at the
        // edge of its own square. With a best distance of 3 m, ring 1 is still searched and ring 2
        // is not.
        for (int ring = 0; ring <= rings && (ring - 1) * BucketSize < least; ring++)
        {
            foreach (int bucket in new Ring(this, to, ring))
            {
                if (IsFarther(bucket, to, least))
                {
                    continue;
                }

                for (int i = _buckets[bucket]; i < _buckets[bucket + 1]; i++)
                {
                    if (island != 0 && _islands[_inBuckets[i]] != island)
                    {
                        continue;
                    }

                    // Passing least spares the height lookup for triangles that are already too
                    // far off to the side.
                    Vector3 point = NearestOn(_inBuckets[i], to, least);
                    float distance = (point - to).Length();
                    // A place at exactly the radius still counts, but only while none is found;
                    // after that a place has to be nearer to win.
                    if (distance < least || (distance == least && !best.IsReal))
                    {
                        least = distance;
                        best = new MeshPlace(_inBuckets[i], point);
                    }
                }
            }
        }

        return best;
    }

    /// <summary>The floor on which somebody at a point stands, or above which they are.</summary>
    internal MeshPlace Beneath(Vector3 point, float sideways, float down, float up)
    {
        MeshPlace best = MeshPlace.None;
        float least = float.PositiveInfinity;
        int rings = (int)MathF.Ceiling(sideways / BucketSize);
        for (int ring = 0; ring <= rings; ring++)
        {
            foreach (int bucket in new Ring(this, point, ring))
            {
                for (int i = _buckets[bucket]; i < _buckets[bucket + 1]; i++)
                {
                    Vector3 found = NearestOn(_inBuckets[i], point, sideways);
                    float level = Maths.Level(found - point).Length();
                    float rise = found.Y - point.Y;
                    // Distance sideways weighs four times as much as distance in height: a floor 1
                    // m straight below costs 1 and wins against one 0.5 m aside at the same
                    // height, which costs 2.
                    float cost = level * 4f + MathF.Abs(rise);
                    if (level <= sideways && rise <= up && rise >= -down && cost < least)
                    {
                        least = cost;
                        best = new MeshPlace(_inBuckets[i], found);
                    }
                }
            }

            // What lies only in squares farther out is at least as far away as the rim of these.
            float toRim = ToRim(point) + ring * BucketSize;
            // Ends once squares farther out are beyond reach, or would cost more than the best
            // even at the same height: in ring 0, 1 m from the rim, they cost about 4, so a best
            // cost of 3 ends it.
            if (toRim > sideways || toRim * 4f > least)
            {
                break;
            }
        }

        return best;
    }

    /// <summary>From a point to the nearest side of its square, or a hair less.</summary>
    private float ToRim(Vector3 point)
    {
        const float Hair = 0.002f;
        float x = (point.X - _origin.X) / BucketSize, z = (point.Z - _origin.Y) / BucketSize;
        (x, z) = (x - MathF.Floor(x), z - MathF.Floor(z));
        // Both are now shares of a square from 0 to 1. A point 6.5 m from the origin is at 1.625
        // squares, so along that axis the nearer side is 0.375 * 4 = 1.5 m away.
        return MathF.Min(MathF.Min(x, 1f - x), MathF.Min(z, 1f - z)) * BucketSize - Hair;
    }

    /// <summary>The nearest rim of the walkable ground that belongs to a place's own island.</summary>
    internal bool NearestEdge(MeshPlace from, float radius, out Vector3 point, out Vector3 normal)
    {
        float least = radius;
        point = from.Position;
        normal = Vector3.Zero;
        int rings = (int)MathF.Ceiling(radius / BucketSize) + 1;
        for (int ring = 0; ring <= rings && (ring - 1) * BucketSize < least; ring++)
        {
            foreach (int bucket in new Ring(this, from.Position, ring))
            {
                if (IsFarther(bucket, from.Position, least))
                {
                    continue;
                }

                for (int i = _buckets[bucket]; i < _buckets[bucket + 1]; i++)
                {
                    int triangle = _inBuckets[i];
                    for (int side = 0; side < 3 && _islands[triangle] == _islands[from.Triangle]; side++)
                    {
                        if (Pick(_neighbours[triangle], side) >= 0)
                        {
                            continue;
                        }

                        (Vector3 a, Vector3 b) = SideOf(triangle, side);
                        Vector3 found = OnSide(a, b, from.Position);
                        float distance = Maths.Level(found - from.Position).Length();
                        // The distance is level, so height is checked apart; otherwise the rim of
                        // a floor far above or below would count. A rim at exactly the radius does
                        // not.
                        if (distance < least && MathF.Abs(found.Y - from.Position.Y) < Walker.Headroom)
                        {
                            least = distance;
                            point = found;
                            normal = Maths.Normalize(new Vector3(a.Z - b.Z, 0f, b.X - a.X));
                        }
                    }
                }
            }
        }

        // No rim was found if the normal is still zero, and point is then the starting position.
        return normal != Vector3.Zero;
    }

    /// <summary>Whether nothing in a bucket is as near as that.</summary>
    private bool IsFarther(int bucket, Vector3 point, float distance)
    {
        const float Slack = 0.01f;
        var away = new Vector2(point.X - _origin.X - bucket % _width * BucketSize, point.Z - _origin.Y - bucket / _width * BucketSize);
        // Clamping gives the nearest point of the square, and what remains is the level gap to it.
        // A point 3 m beside the square is farther than 2.5, as 9 > 2.51 * 2.51. The slack keeps
        // squares that rounding alone would drop.
        return (away - Vector2.Clamp(away, Vector2.Zero, new Vector2(BucketSize))).LengthSquared() > (distance + Slack) * (distance + Slack);
    }

    private static int Pick((int A, int B, int C) three, int side) => side == 0 ? three.A : side == 1 ? three.B : three.C;

    /// <summary>The side opposite a corner, with the triangle to its left.</summary>
    private (Vector3 From, Vector3 To) SideOf(int triangle, int side)
    {
        (int a, int b, int c) = _triangles[triangle];
        return side == 0 ? (_corners[b], _corners[c]) : side == 1 ? (_corners[c], _corners[a]) : (_corners[a], _corners[b]);
    }

    private static Vector3 OnSide(Vector3 a, Vector3 b, Vector3 to)
    {
        Vector3 along = Maths.Level(b - a);
        float squared = along.LengthSquared();
        // The share is found as seen from above and kept on the side, then applied to the full
        // vector so that the height follows along. A side with hardly any level length gives its
        // first corner.
        return a + (b - a) * (squared > 1e-9f ? Maths.Clamp01(Vector3.Dot(to - a, along) / squared) : 0f);
    }

    /// <summary>Twice the area seen from above, positive when the third point lies to the left of the line between the others.</summary>
    private static float Turn(Vector3 a, Vector3 b, Vector3 c) => (b.X - a.X) * (c.Z - a.Z) - (b.Z - a.Z) * (c.X - a.X);

    /// <summary>The point of a triangle that lies nearest as seen from above, on the exact ground. Beyond the reach its height is only rough.</summary>
    private Vector3 NearestOn(int triangle, Vector3 to, float reach)
    {
        (int ia, int ib, int ic) = _triangles[triangle];
        (Vector3 a, Vector3 b, Vector3 c) = (_corners[ia], _corners[ib], _corners[ic]);
        float ab = Turn(a, b, to);
        float bc = Turn(b, c, to);
        float ca = Turn(c, a, to);
        Vector3 point;
        // Inside means to the left of all three sides, or on them, so the corners must run in the
        // order that makes Turn positive.
        if (ab >= 0f && bc >= 0f && ca >= 0f)
        {
            float area = ab + bc + ca;
            // Each corner is weighted by the part of the area opposite to it: ab = 1, bc = 2 and
            // ca = 1 give a one half, and b and c a quarter each.
            point = area > 0f ? (a * bc + b * ca + c * ab) / area : a;
            point.X = to.X;
            point.Z = to.Z;
        }
        else
        {
            Vector3 first = OnSide(a, b, to);
            Vector3 second = OnSide(b, c, to);
            Vector3 third = OnSide(c, a, to);
            float toFirst = Maths.Level(first - to).LengthSquared();
            float toSecond = Maths.Level(second - to).LengthSquared();
            float toThird = Maths.Level(third - to).LengthSquared();
            point = toFirst <= toSecond && toFirst <= toThird ? first : toSecond <= toThird ? second : third;
            if (MathF.Min(toFirst, MathF.Min(toSecond, toThird)) > reach * reach)
            {
                return point;
            }
        }

        point.Y = _heights.At(point.X, point.Z, point.Y);
        return point;
    }

    private int[] FindIslands()
    {
        int[] islands = new int[_triangles.Length];
        var waiting = new Stack<int>();
        for (int seed = 0; seed < islands.Length; seed++)
        {
            if (islands[seed] != 0)
            {
                continue;
            }

            // Numbers start at 1, because 0 marks a triangle not visited yet and stands for any
            // island in Nearest.
            islands[seed] = ++IslandCount;
            waiting.Push(seed);
            while (waiting.TryPop(out int at))
            {
                for (int side = 0; side < 3; side++)
                {
                    int next = Pick(_neighbours[at], side);
                    if (next >= 0 && islands[next] == 0)
                    {
                        islands[next] = IslandCount;
                        waiting.Push(next);
                    }
                }
            }
        }

        return islands;
    }

    /// <summary>Lists the triangles that touch each square of the ground.</summary>
    private (int[] Buckets, int[] InBuckets) Sort()
    {
        int[] buckets = new int[_width * _depth + 1];
        int[] inBuckets = [];
        // A counting sort: the first pass counts the triangles of each square, the second puts
        // them in place. Both must pick the same squares, or triangles would land in the wrong
        // bucket.
        for (int pass = 0; pass < 2; pass++)
        {
            for (int triangle = 0; triangle < _triangles.Length; triangle++)
            {
                (Vector3 a, Vector3 b, Vector3 c, _) = this[triangle];
                Vector3 min = Vector3.Min(a, Vector3.Min(b, c));
                Vector3 max = Vector3.Max(a, Vector3.Max(b, c));
                (int left, int near) = BucketOf(min);
                (int right, int far) = BucketOf(max);
                for (int z = near; z <= far; z++)
                {
                    for (int x = left; x <= right; x++)
                    {
                        if (!Touches(a, b, c, x, z))
                        {
                            continue;
                        }

                        int bucket = z * _width + x;
                        if (pass == 0)
                        {
                            buckets[bucket]++;
                        }
                        else
                        {
                            inBuckets[--buckets[bucket]] = triangle;
                        }
                    }
                }
            }

            if (pass == 0)
            {
                for (int i = 1; i < buckets.Length; i++)
                {
                    // Sums turn the counts into ends, and the second pass counts each end down to
                    // its start. Counts 2, 0, 3 and the spare 0 become 2, 2, 5, 5 and finish as 0,
                    // 2, 2, 5.
                    buckets[i] += buckets[i - 1];
                }

                inBuckets = new int[buckets[^1]];
            }
        }

        return (buckets, inBuckets);
    }

    /// <summary>
    /// Meant for points within Bounds: they never lie before the origin, so cutting off the
    /// fraction rounds down.
    /// </summary>
    private (int X, int Z) BucketOf(Vector3 point) => ((int)((point.X - _origin.X) / BucketSize), (int)((point.Z - _origin.Y) / BucketSize));

    private bool Touches(Vector3 a, Vector3 b, Vector3 c, int x, int z)
    {
        var low = new Vector3(_origin.X + x * BucketSize, 0f, _origin.Y + z * BucketSize);
        // Sort has already limited x and z to the triangle's bounding box, so only the directions
        // of its three sides are left to test.
        return !IsBeyond(a, b, low) && !IsBeyond(b, c, low) && !IsBeyond(c, a, low);
    }

    /// <summary>Whether a whole square lies to the right of a line.</summary>
    private static bool IsBeyond(Vector3 a, Vector3 b, Vector3 low)
    {
        // Picks the corner of the square that lies farthest to the left of the line; if even this
        // one is on the right, the whole square is. The small tolerance keeps squares that the
        // line just touches.
        float x = b.Z - a.Z < 0f ? low.X + BucketSize : low.X;
        float z = b.X - a.X > 0f ? low.Z + BucketSize : low.Z;
        return Turn(a, b, new Vector3(x, 0f, z)) < -1e-3f;
    }

    /// <summary>The squares at a distance from the one around a point.</summary>
    private struct Ring
    {
        private readonly int _left, _right, _near, _far, _width, _depth;
        private int _x, _z;

        public Ring(NavigationMesh mesh, Vector3 around, int distance)
        {
            // Floor and not a cast, because the point may lie outside the grid: -0.5 squares must
            // give -1, and a cast would give 0.
            int x = (int)MathF.Floor((around.X - mesh._origin.X) / BucketSize);
            int z = (int)MathF.Floor((around.Z - mesh._origin.Y) / BucketSize);
            (_left, _right, _near, _far) = (x - distance, x + distance, z - distance, z + distance);
            (_width, _depth) = (mesh._width, mesh._depth);
            (_x, _z) = (_left - 1, _near);
        }

        public readonly int Current => _z * _width + _x;

        public readonly Ring GetEnumerator() => this;

        public bool MoveNext()
        {
            // Goes on past squares outside the grid, so that Current can index _buckets directly.
            do
            {
                if (++_x > _right)
                {
                    _x = _left;
                    _z++;
                }
                else if (_z > _near && _z < _far && _x > _left && _x < _right)
                {
                    // Rows between the first and the last have only their two ends in the ring, so
                    // the inner squares are jumped over: distance 1 gives 8 squares and distance 2
                    // gives 16, before the grid cuts any off.
                    _x = _right;
                }

                if (_z > _far)
                {
                    return false;
                }
            }
            while (_x < 0 || _z < 0 || _x >= _width || _z >= _depth);

            return true;
        }
    }
}
