/*
 * Simplifies a triangle mesh by merging the two ends of an edge into one point, cheapest edge
 * first, where the cost is mainly the squared distance to the planes gathered at both ends. The
 * constructor copies the mesh and gives each corner its planes. The first Reduce thins a large
 * mesh in rough rounds and then fills the queue; after that, edges are taken singly, checked,
 * collapsed, and their neighbours priced anew. State stays between calls, so sizes have to be
 * asked for from large to small: a larger one later just returns the mesh as it stands.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Takes away the edges that are missed least, one after the other. It can be stopped at several sizes, from fine to coarse.
/// </summary>
internal sealed class Simplifier
{
    /// <summary>Long edges cost extra, so that flat regions keep well-shaped triangles.</summary>
    private const double LengthCost = 0.00012;

    /// <summary>Above so many triangles whole rounds of edges go, down to twice what is wanted.</summary>
    private const int ManyTriangles = 12000;

    /// <summary>
    /// A round of Thin tries at most one in this many of its edges: with 30000 edges, the cheapest
    /// 3750.
    /// </summary>
    private const int ShareOfARound = 8;

    private readonly Vector3[] _points;
    private readonly int[] _triangles;
    private readonly bool[] _gone;
    /// <summary>
    /// The living triangles at each point. An empty list is how Reduce tells that a point was
    /// merged away.
    /// </summary>
    private readonly List<int>[] _around;
    /// <summary>
    /// Goes up with each collapse a point takes part in and can't go down. So the sum over two
    /// points is unchanged only if neither was touched, and one number exposes an outdated queue
    /// entry.
    /// </summary>
    private readonly int[] _version;
    /// <summary>
    /// Ten numbers per point: the upper half of a symmetric 4 by 4 matrix, row by row, giving the
    /// weighted sum of squared distances to the planes collected there.
    /// </summary>
    private readonly double[] _quadrics;
    private readonly float[] _importance;

    /// <summary>For which collapse a point was last seen as a neighbour.</summary>
    private readonly int[] _seenFor;
    private int _collapses;
    private readonly Candidates _queue;
    private int _left;
    private bool _isThinned;

    /// <param name="importance">1 for ordinary places; larger where detail is worth more triangles.</param>
    public Simplifier(Surface surface, Func<Vector3, float> importance)
    {
        // Collapse writes to both arrays, so without copies the caller's surface would change.
        _points = (Vector3[])surface.Points.Clone();
        _triangles = (int[])surface.Triangles.Clone();
        int count = _triangles.Length / 3;
        _gone = new bool[count];
        _queue = new Candidates(Math.Min(count, ManyTriangles * 2) * 2);
        _left = count;
        _around = new List<int>[_points.Length];
        _version = new int[_points.Length];
        _quadrics = new double[_points.Length * 10];
        _importance = new float[_points.Length];
        _seenFor = new int[_points.Length];
        for (int i = 0; i < _points.Length; i++)
        {
            _around[i] = new List<int>(8);
            _importance[i] = importance(_points[i]);
        }

        for (int t = 0; t < count; t++)
        {
            int a = _triangles[t * 3], b = _triangles[t * 3 + 1], c = _triangles[t * 3 + 2];
            Vector3 cross = Vector3.Cross(_points[b] - _points[a], _points[c] - _points[a]);
            float area = cross.Length() * 0.5f;
            _around[a].Add(t);
            _around[b].Add(t);
            _around[c].Add(t);
            if (area > 1e-6f)
            {
                Vector3 n = cross / (area * 2f);
                foreach (int corner in (ReadOnlySpan<int>)[a, b, c])
                {
                    // Each corner gets a third of the area, so a big triangle weighs as much as
                    // small ones covering the same place.
                    AddPlane(corner, n, -Vector3.Dot(n, _points[a]), area / 3f * _importance[corner]);
                }
            }
        }
    }

    public Surface Reduce(int triangles)
    {
        // Later calls go on with the queue as it is. Thinning stops at 12000 for 3000 wanted
        // triangles and at 20000 for 10000.
        if (!_isThinned)
        {
            _isThinned = true;
            Thin(Math.Max(triangles * 2, ManyTriangles));
            Edges(Offer);
        }

        float longest = 3.6f * MeanEdge(triangles);
        var refused = new List<(int A, int B)>();
        while (_left > triangles && _queue.TryTake(out Candidates.Edge edge))
        {
            (int a, int b) = (edge.A, edge.B);
            if (_around[a].Count == 0 || _around[b].Count == 0 || edge.Versions != _version[a] + _version[b])
            {
                continue;
            }

            if (!Fits(a, b, edge.Place, longest) || !Fits(b, a, edge.Place, longest) || Shared(a, b) != 2)
            {
                // Held back until the loop ends: put back at once, it would come out first again
                // and the loop would not end.
                refused.Add((a, b));
                continue;
            }

            // A price depends only on the two ends of an edge, so after this just the edges at a
            // need a new one.
            Collapse(a, b, edge.Place);
            OfferAround(a);
        }

        // What was too long for this size may fit a coarser one.
        foreach ((int a, int b) in refused)
        {
            if (_around[a].Count > 0 && _around[b].Count > 0)
            {
                Offer(a, b);
            }
        }

        int[] numbers = new int[_points.Length];
        Array.Fill(numbers, -1);
        var points = new List<Vector3>();
        var kept = new List<int>(_left * 3);
        for (int t = 0; t < _gone.Length; t++)
        {
            if (_gone[t])
            {
                continue;
            }

            for (int k = 0; k < 3; k++)
            {
                int corner = _triangles[t * 3 + k];
                if (numbers[corner] < 0)
                {
                    numbers[corner] = points.Count;
                    points.Add(_points[corner]);
                }

                kept.Add(numbers[corner]);
            }
        }

        return new Surface(points.ToArray(), kept.ToArray());
    }

    /// <summary>As long as there is far too much of everything, the exact order doesn't show: in each round the cheapest edges go, each point with one of them at most.</summary>
    private void Thin(int triangles)
    {
        if (_left <= triangles)
        {
            return;
        }

        float longest = 3.6f * MeanEdge(triangles);
        // In a closed surface each edge belongs to two triangles, so there are three edges for
        // every two triangles: 20000 triangles get room for 30064 edges.
        int most = _left * 3 / 2 + 64;
        float[] costs = GC.AllocateUninitializedArray<float>(most);
        (int A, int B)[] edges = GC.AllocateUninitializedArray<(int, int)>(most);
        int[] movedIn = new int[_points.Length];
        // Rounds count from 1 because movedIn starts with zeros. A round that removes nothing ends
        // the loop, as the next would refuse the same edges.
        for (int round = 1, before = int.MaxValue; _left > triangles && _left < before; round++)
        {
            before = _left;
            int count = 0;
            Edges((a, b) =>
            {
                if (count < most)
                {
                    (costs[count], edges[count]) = ((float)Price(a, b).Cost, (a, b));
                    count++;
                }
            });
            int found = Cheapest(costs, edges, count, count / ShareOfARound), wanted = Math.Min(found, count / ShareOfARound);
            Array.Sort(costs, edges, 0, found);
            for (int i = 0; i < wanted && _left > triangles; i++)
            {
                (int a, int b) = edges[i];
                // This edge was priced before the round began. The price no longer holds once an
                // end has moved, and one of the two may even be merged away.
                if (movedIn[a] == round || movedIn[b] == round)
                {
                    continue;
                }

                Vector3 place = Price(a, b).Place;
                if (Fits(a, b, place, longest) && Fits(b, a, place, longest) && Shared(a, b) == 2)
                {
                    Collapse(a, b, place);
                    movedIn[a] = movedIn[b] = round;
                }
            }
        }
    }

    /// <summary>Brings those that cost least to the front, a few more than wanted, and tells how many they are.</summary>
    private static int Cheapest(float[] costs, (int A, int B)[] edges, int count, int wanted)
    {
        // A sorted sample of every 61st cost gives a limit without sorting them all. For 30000
        // edges and 3750 wanted there are 492 samples; the limit is the one at index 61 + 9 + 1 =
        // 71, which lets roughly 4400 edges through.
        const int Every = 61;
        float[] some = new float[(count + Every - 1) / Every];
        for (int i = 0; i < some.Length; i++)
        {
            some[i] = costs[i * Every];
        }

        Array.Sort(some);
        float limit = some[Math.Min(some.Length - 1, wanted / Every + some.Length / 50 + 1)];
        int found = 0;
        for (int i = 0; i < count; i++)
        {
            if (costs[i] <= limit)
            {
                (costs[i], costs[found]) = (costs[found], costs[i]);
                (edges[i], edges[found]) = (edges[found], edges[i]);
                found++;
            }
        }

        return found;
    }

    /// <summary>Each edge once.</summary>
    private void Edges(Action<int, int> act)
    {
        for (int t = 0; t < _gone.Length; t++)
        {
            for (int k = 0; k < 3 && !_gone[t]; k++)
            {
                int a = _triangles[t * 3 + k], b = _triangles[t * 3 + (k + 1) % 3];
                // Neighbouring triangles run along their common edge in opposite directions, so
                // just one of them sees it from the lower to the higher number. This relies on a
                // closed, evenly wound surface.
                if (a < b)
                {
                    act(a, b);
                }
            }
        }
    }

    /// <summary>
    /// Not measured: the edge of an equilateral triangle if the present area were shared out among
    /// the wanted number. An area of 1000000 and 10000 triangles give about 15.2.
    /// </summary>
    private float MeanEdge(int triangles)
    {
        double area = 0;
        for (int t = 0; t < _gone.Length; t++)
        {
            if (!_gone[t])
            {
                Vector3 a = _points[_triangles[t * 3]];
                area += Vector3.Cross(_points[_triangles[t * 3 + 1]] - a, _points[_triangles[t * 3 + 2]] - a).Length() * 0.5;
            }
        }

        return (float)Math.Sqrt(area / triangles * 2.3);
    }

    /// <summary>
    /// Adds the weight times the square of n·p + d, as coefficients of p. n must have length 1, and
    /// Price depends on this order.
    /// </summary>
    private void AddPlane(int corner, Vector3 n, double d, double weight)
    {
        Span<double> q = _quadrics.AsSpan(corner * 10, 10);
        q[0] += weight * n.X * n.X;
        q[1] += weight * n.X * n.Y;
        q[2] += weight * n.X * n.Z;
        q[3] += weight * n.X * d;
        q[4] += weight * n.Y * n.Y;
        q[5] += weight * n.Y * n.Z;
        q[6] += weight * n.Y * d;
        q[7] += weight * n.Z * n.Z;
        q[8] += weight * n.Z * d;
        q[9] += weight * d * d;
    }

    private void Offer(int a, int b)
    {
        (double cost, Vector3 place) = Price(a, b);
        _queue.Add(new Candidates.Edge(a, b, _version[a] + _version[b], place), cost);
    }

    /// <summary>What it costs to make one point of an edge, and where that lies best.</summary>
    private (double Cost, Vector3 Place) Price(int a, int b)
    {
        Span<double> q = stackalloc double[10];
        for (int i = 0; i < 10; i++)
        {
            q[i] = _quadrics[a * 10 + i] + _quadrics[b * 10 + i];
        }

        Vector3 middle = (_points[a] + _points[b]) * 0.5f;
        float length = Vector3.Distance(_points[a], _points[b]);

        // The best place lies near the edge, or the planes are too alike to tell.
        double soft = (q[0] + q[4] + q[7]) * 0.002 + 1e-9;
        // Softening the diagonal keeps the system solvable where the planes are alike: if they all
        // face along Z, the point moves along Z only.
        double xx = q[0] + soft, yy = q[4] + soft, zz = q[7] + soft;
        // Solves for the offset from the middle, not for the place itself, so the softening pulls
        // towards the middle and not towards the origin.
        double rx = -q[3] - (q[0] * middle.X + q[1] * middle.Y + q[2] * middle.Z);
        double ry = -q[6] - (q[1] * middle.X + q[4] * middle.Y + q[5] * middle.Z);
        double rz = -q[8] - (q[2] * middle.X + q[5] * middle.Y + q[7] * middle.Z);
        double determinant = xx * (yy * zz - q[5] * q[5]) - q[1] * (q[1] * zz - q[5] * q[2]) + q[2] * (q[1] * q[5] - yy * q[2]);
        Vector3 place = middle;
        if (Math.Abs(determinant) > 1e-30)
        {
            var offset = new Vector3(
                (float)((rx * (yy * zz - q[5] * q[5]) + ry * (q[2] * q[5] - q[1] * zz) + rz * (q[1] * q[5] - q[2] * yy)) / determinant),
                (float)((rx * (q[5] * q[2] - q[1] * zz) + ry * (xx * zz - q[2] * q[2]) + rz * (q[1] * q[2] - xx * q[5])) / determinant),
                (float)((rx * (q[1] * q[5] - yy * q[2]) + ry * (q[1] * q[2] - xx * q[5]) + rz * (xx * yy - q[1] * q[1])) / determinant));
            if (offset.Length() < length)
            {
                place = middle + offset;
            }
        }

        double x = place.X, y = place.Y, z = place.Z;
        double error = q[0] * x * x + 2 * q[1] * x * y + 2 * q[2] * x * z + 2 * q[3] * x + q[4] * y * y + 2 * q[5] * y * z + 2 * q[6] * y + q[7] * z * z + 2 * q[8] * z + q[9];
        double weight = Math.Max(_importance[a], _importance[b]);
        // Rounding can push a tiny error below zero. The error is area times squared distance,
        // hence the fourth power of the length: at weight 1, length 10 adds 1.2 and length 20 adds
        // 19.2.
        return (Math.Max(0, error) + LengthCost * weight * Math.Pow(length, 4), place);
    }

    private bool Fits(int moved, int other, Vector3 place, float longest)
    {
        foreach (int t in _around[moved])
        {
            int k = _triangles[t * 3] == moved ? 0 : _triangles[t * 3 + 1] == moved ? 1 : 2;
            int b = _triangles[t * 3 + (k + 1) % 3], c = _triangles[t * 3 + (k + 2) % 3];
            if (b == other || c == other)
            {
                continue;
            }

            Vector3 before = Vector3.Cross(_points[b] - _points[moved], _points[c] - _points[moved]);
            Vector3 after = Vector3.Cross(_points[b] - place, _points[c] - place);
            float area = after.Length();
            float reach = MathF.Max(Vector3.DistanceSquared(place, _points[b]), Vector3.DistanceSquared(place, _points[c]));
            // Refuses a triangle whose normal would turn by more than about 75 degrees, one that
            // would become a sliver, and one reaching too far from place. area is twice the true
            // area; in an equilateral triangle it is 0.87 of reach.
            if (Vector3.Dot(before, after) < 0.25f * before.Length() * area || area < 0.09f * reach || reach > longest * longest)
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// Counts the points joined to both ends, among the first 64 neighbours of a. An inner edge has
    /// the two corners opposite it; a third means a ring of three edges that a collapse would pinch
    /// together.
    /// </summary>
    private int Shared(int a, int b)
    {
        // Two neighbours in common, or the surface would fold onto itself.
        int shared = 0;
        Span<int> seen = stackalloc int[64];
        int count = 0;
        foreach (int t in _around[a])
        {
            for (int k = 0; k < 3; k++)
            {
                int c = _triangles[t * 3 + k];
                if (c == a || c == b || count == seen.Length || seen[..count].Contains(c))
                {
                    continue;
                }

                seen[count++] = c;
                if (Touches(b, c))
                {
                    shared++;
                }
            }
        }

        return shared;
    }

    private bool Touches(int a, int b)
    {
        foreach (int t in _around[a])
        {
            if (_triangles[t * 3] == b || _triangles[t * 3 + 1] == b || _triangles[t * 3 + 2] == b)
            {
                return true;
            }
        }

        return false;
    }

    private void Collapse(int a, int b, Vector3 place)
    {
        _points[a] = place;
        _importance[a] = MathF.Max(_importance[a], _importance[b]);
        for (int i = 0; i < 10; i++)
        {
            // The sum keeps the planes of all points merged so far, so errors are measured against
            // the first surface and don't creep.
            _quadrics[a * 10 + i] += _quadrics[b * 10 + i];
        }

        foreach (int t in _around[b])
        {
            int k = _triangles[t * 3] == b ? 0 : _triangles[t * 3 + 1] == b ? 1 : 2;
            // With both ends in one point this triangle has no area left. It leaves the lists of a
            // and of its third corner, but not b's, which is being walked through and is cleared
            // afterwards.
            if (_triangles[t * 3] == a || _triangles[t * 3 + 1] == a || _triangles[t * 3 + 2] == a)
            {
                _gone[t] = true;
                _left--;
                _around[a].Remove(t);
                for (int other = 0; other < 3; other++)
                {
                    int c = _triangles[t * 3 + other];
                    if (c != a && c != b)
                    {
                        _around[c].Remove(t);
                    }
                }
            }
            else
            {
                _triangles[t * 3 + k] = a;
                _around[a].Add(t);
            }
        }

        _around[b].Clear();
        _version[a]++;
        _version[b]++;
    }

    private void OfferAround(int a)
    {
        _collapses++;
        foreach (int t in _around[a])
        {
            for (int k = 0; k < 3; k++)
            {
                int c = _triangles[t * 3 + k];
                // A neighbour usually belongs to two triangles at a. The collapse number marks it
                // as offered without clearing an array each time.
                if (c != a && _seenFor[c] != _collapses)
                {
                    _seenFor[c] = _collapses;
                    Offer(a, c);
                }
            }
        }
    }
}
