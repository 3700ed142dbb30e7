/*
 * Finds paths across the triangles. FindPath first tries Walk, which goes straight from triangle
 * to triangle; if that does not end in the target's triangle, Search spreads over the neighbours
 * in the manner of A*, Follow turns its parent links into a corridor, and Pull tightens this into
 * bends. FollowGround then adds corners where the ground rises or falls. The node array, the queue
 * and both lists belong to the mesh, so only one FindPath may run on it at a time.
 */
using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>Ways over the mesh: straight ones, and those that lead round things.</summary>
public sealed partial class NavigationMesh
{
    /// <summary>A search for the nearest reachable point gives up after this many triangles.</summary>
    private const int MostPartialSteps = 500;

    /// <summary>The path gets a corner wherever the ground leaves the straight line by more than this.</summary>
    private const float LineTolerance = 0.1f;

    /// <summary>
    /// One entry for each triangle, used again by every search. An entry counts only while its
    /// Search equals _search, which saves clearing the array each time.
    /// </summary>
    private readonly Node[] _nodes;
    private readonly List<int> _corridor = [];
    private readonly List<Vector3> _bends = [];
    private readonly PriorityQueue<int, float> _open = new();
    /// <summary>
    /// Goes up before each search, so the first one runs as 1 and the zeros of a new array are
    /// already out of date.
    /// </summary>
    private int _search;

    private struct Node
    {
        public int Search;
        public int Parent;
        public float Cost;
        public bool IsDone;
        public Vector3 Entry;
    }

    /// <summary>Goes straight towards a point as far as the mesh reaches.</summary>
    /// <param name="normal">Where it ended at a rim: the direction back onto the mesh.</param>
    internal MeshPlace Walk(MeshPlace from, Vector3 to, out Vector3 normal)
    {
        int at = from.Triangle;
        int came = -1;
        Vector3 start = from.Position;
        normal = Vector3.Zero;
        for (int guard = 0; guard < _triangles.Length + 1; guard++)
        {
            int exit = -1;
            float least = 1f;
            for (int side = 0; side < 3; side++)
            {
                (Vector3 a, Vector3 b) = SideOf(at, side);
                float end = Turn(a, b, to);
                // A side matters only if the target lies beyond it. The side just come through is
                // left out, as rounding could otherwise send the walk back and forth.
                if (end >= 0f || (came >= 0 && Pick(_neighbours[at], side) == came))
                {
                    continue;
                }

                // The share of the whole line that lies before this side: 3 at the start and -1 at
                // the target give 3 / (3 + 1) = 0.75. A start slightly outside counts as lying on
                // the side.
                float begin = MathF.Max(0f, Turn(a, b, start));
                float share = begin / (begin - end);
                if (share < least)
                {
                    (least, exit) = (share, side);
                }
            }

            if (exit < 0)
            {
                return new MeshPlace(at, OnGround(at, to));
            }

            int next = Pick(_neighbours[at], exit);
            if (next < 0)
            {
                (Vector3 a, Vector3 b) = SideOf(at, exit);
                // The side has its triangle on the left, so this quarter turn points inwards: a
                // side along +X gives +Z.
                normal = Maths.Normalize(new Vector3(a.Z - b.Z, 0f, b.X - a.X));
                return new MeshPlace(at, OnGround(at, start + (to - start) * least));
            }

            came = at;
            at = next;
        }

        return from;
    }

    internal void FindPath(MeshPlace from, MeshPlace to, NavigationPath path)
    {
        path.Clear();
        bool isComplete = to.IsReal && _islands[from.Triangle] == _islands[to.Triangle];
        _bends.Clear();
        _bends.Add(from.Position);
        MeshPlace end = Walk(from, to.Position, out Vector3 rim);
        // Where floors lie above each other, a walk can end at the right X and Z but on another
        // floor, so the triangle must match too.
        if (isComplete && rim == Vector3.Zero && end.Triangle == to.Triangle)
        {
            _bends.Add(to.Position);
        }
        else
        {
            int last = Search(from, to, isComplete);
            Vector3 goal = last == to.Triangle ? to.Position : NearestOn(last, to.Position, float.PositiveInfinity);
            Follow(last);
            Pull(from.Position, goal);
        }

        path.Status = isComplete ? PathStatus.Complete : PathStatus.Partial;
        path.CornerList.Add(from.Position);
        for (int i = 1; i < _bends.Count; i++)
        {
            FollowGround(_bends[i - 1], _bends[i], path.CornerList);
        }
    }

    /// <summary>Leads as near as possible to a point that lies on no island of this mesh.</summary>
    internal void FindPathTowards(MeshPlace from, Vector3 to, NavigationPath path) => FindPath(from, new MeshPlace(-1, to), path);

    private Vector3 OnGround(int triangle, Vector3 point)
    {
        (Vector3 a, Vector3 b, Vector3 c, _) = this[triangle];
        float bc = Turn(b, c, point);
        float ca = Turn(c, a, point);
        float area = Turn(a, b, c);
        // Each corner's height is weighted by the area opposite to it: bc = 1, ca = 1 and area = 4
        // give a quarter of a, a quarter of b and half of c. A triangle with hardly any area takes
        // the height of a.
        float roughly = area > 1e-9f ? (a.Y * bc + b.Y * ca + c.Y * (area - bc - ca)) / area : a.Y;
        return point with { Y = _heights.At(point.X, point.Z, roughly) };
    }

    /// <summary>Spreads from one triangle until it reaches the other, or finds which reachable one lies nearest to it.</summary>
    private int Search(MeshPlace from, MeshPlace to, bool isComplete)
    {
        _search++;
        _open.Clear();
        _nodes[from.Triangle] = new Node { Search = _search, Parent = -1, Entry = from.Position };
        _open.Enqueue(from.Triangle, 0f);
        int best = from.Triangle;
        float nearest = float.PositiveInfinity;
        int steps = 0;
        while (_open.TryDequeue(out int at, out _))
        {
            // A triangle is queued again whenever a cheaper way to it turns up. The first one
            // taken out settles it, and later ones are dropped here.
            if (_nodes[at].IsDone)
            {
                continue;
            }

            _nodes[at].IsDone = true;
            if (at == to.Triangle)
            {
                return at;
            }

            if (!isComplete)
            {
                float left = (NearestOn(at, to.Position, float.PositiveInfinity) - to.Position).Length();
                if (left < nearest)
                {
                    (nearest, best) = (left, at);
                }

                if (++steps == MostPartialSteps)
                {
                    break;
                }
            }

            Vector3 entry = _nodes[at].Entry;
            for (int side = 0; side < 3; side++)
            {
                int next = Pick(_neighbours[at], side);
                if (next < 0 || (_nodes[next].Search == _search && _nodes[next].IsDone))
                {
                    continue;
                }

                (Vector3 a, Vector3 b) = SideOf(at, side);
                Vector3 through = Crossing(a, b, entry, to.Position);
                float cost = _nodes[at].Cost + (through - entry).Length();
                if (_nodes[next].Search != _search || cost < _nodes[next].Cost)
                {
                    _nodes[next] = new Node { Search = _search, Parent = at, Cost = cost, Entry = through };
                    // Ordered by the way so far plus the straight distance left, so triangles
                    // towards the target tend to come first.
                    _open.Enqueue(next, cost + (to.Position - through).Length());
                }
            }
        }

        return best;
    }

    /// <summary>Where the straight way to the goal passes a side, or the end of the side nearest to that.</summary>
    private static Vector3 Crossing(Vector3 a, Vector3 b, Vector3 from, Vector3 to)
    {
        float begin = Turn(from, to, a);
        float end = Turn(from, to, b);
        // Opposite signs mean that the line cuts the side: 2 and -6 give 2 / 8 = 0.25 of the way
        // from a to b. Otherwise the end with the smaller value is nearer to the line.
        float share = begin * end < 0f ? begin / (begin - end) : MathF.Abs(begin) <= MathF.Abs(end) ? 0f : 1f;
        return a + (b - a) * share;
    }

    private void Follow(int last)
    {
        _corridor.Clear();
        for (int at = last; at >= 0; at = _nodes[at].Parent)
        {
            _corridor.Add(at);
        }

        _corridor.Reverse();
    }

    /// <summary>Pulls a string tight through the sides that the corridor passes.</summary>
    private void Pull(Vector3 start, Vector3 goal)
    {
        Vector3 apex = start;
        Vector3 left = start;
        Vector3 right = start;
        int leftAt = 0;
        int rightAt = 0;
        // The left and right limits form a funnel from the apex, which each gate may only narrow.
        // The goal closes it as a last gate of no width, so a corridor of one triangle works as
        // well.
        for (int i = 1; i <= _corridor.Count; i++)
        {
            (Vector3 nextRight, Vector3 nextLeft) = i < _corridor.Count ? Gate(_corridor[i - 1], _corridor[i]) : (goal, goal);
            if (Turn(apex, right, nextRight) >= 0f)
            {
                if (apex == right || Turn(apex, left, nextRight) < 0f)
                {
                    (right, rightAt) = (nextRight, i);
                }
                else
                {
                    // The right limit has crossed the left one, so the string bends at the left
                    // corner. The gates after that corner are gone through again, because they
                    // were judged from the old apex.
                    i = TurnAt(left, leftAt, ref apex, ref left, ref right, ref leftAt, ref rightAt);
                    continue;
                }
            }

            if (Turn(apex, left, nextLeft) <= 0f)
            {
                if (apex == left || Turn(apex, right, nextLeft) > 0f)
                {
                    (left, leftAt) = (nextLeft, i);
                }
                else
                {
                    i = TurnAt(right, rightAt, ref apex, ref left, ref right, ref leftAt, ref rightAt);
                }
            }
        }

        if (_bends[^1] != goal)
        {
            _bends.Add(goal);
        }
    }

    private int TurnAt(Vector3 corner, int cornerAt, ref Vector3 apex, ref Vector3 left, ref Vector3 right, ref int leftAt, ref int rightAt)
    {
        // Gates that follow each other can share a corner, which may then become the apex more
        // than once but must give only one bend.
        if (_bends[^1] != corner)
        {
            _bends.Add(corner);
        }

        apex = left = right = corner;
        leftAt = rightAt = cornerAt;
        return cornerAt;
    }

    /// <summary>
    /// The two triangles must be neighbours. Looking out through a side, its first corner is on the
    /// right and its second on the left.
    /// </summary>
    private (Vector3 Right, Vector3 Left) Gate(int from, int to)
    {
        (int a, int b, _) = _neighbours[from];
        return SideOf(from, a == to ? 0 : b == to ? 1 : 2);
    }

    /// <summary>Adds the corners of one straight stretch: its end, and the bends of the ground below it.</summary>
    private void FollowGround(Vector3 from, Vector3 to, List<Vector3> corners)
    {
        float length = Maths.Level(to - from).Length();
        int steps = (int)(length / Lattice.Spacing);
        Vector3 start = from;
        float highest = float.PositiveInfinity;
        float lowest = float.NegativeInfinity;
        Vector3 last = from;
        for (int i = 1; i <= steps; i++)
        {
            Vector3 point = i == steps ? to : Vector3.Lerp(from, to, (float)i / steps);
            point.Y = i == steps ? to.Y : _heights.At(point.X, point.Z, last.Y);
            float way = Maths.Level(point - start).Length();
            float slope = (point.Y - start.Y) / way;
            // The two limits hold the slopes from start that pass every point so far within
            // LineTolerance. A point 1 m on at the same height allows -0.1 to 0.1; one 0.3 m up at
            // 2 m has slope 0.15, so the stretch ends at the point before and a new one starts
            // there.
            if (slope > highest || slope < lowest)
            {
                corners.Add(last);
                start = last;
                way = Maths.Level(point - start).Length();
                highest = float.PositiveInfinity;
                lowest = float.NegativeInfinity;
            }

            highest = MathF.Min(highest, (point.Y - start.Y + LineTolerance) / way);
            lowest = MathF.Max(lowest, (point.Y - start.Y - LineTolerance) / way);
            last = point;
        }

        corners.Add(to);
    }
}
