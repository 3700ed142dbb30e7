/*
 * Covers a square with triangles, adds points one by one and turns lines into sides, so that areas
 * within the lines can be told from the rest. Callers Insert points, Connect their numbers and
 * call FindInside last, since the other two rearrange triangles. Insert locates and splits a
 * triangle, then Settle swaps diagonals; Connect moves along the line with Advance, which needs
 * Clear where sides are in the way. Two neighbours each hold a link to the other, and both must
 * change together. Points and triangles are added but not removed, so numbers stay valid, though a
 * triangle's corners may change.
 */
namespace Corvane.Engine.Navigation;

/// <summary>
/// Fills a plane with well-shaped triangles between given points and lines. Places are whole numbers, so that the question
/// on which side of a line a point lies is always answered exactly.
/// </summary>
internal sealed class Triangulation
{
    /// <summary>
    /// Stands for a missing triangle or side. It can't be 0, which is a real number for both.
    /// </summary>
    public const int None = -1;

    private readonly List<(int X, int Z)> _points = [];
    /// <summary>
    /// Keeps one place from getting two numbers, which would lead to triangles without area.
    /// </summary>
    private readonly Dictionary<(int X, int Z), int> _known = [];
    /// <summary>
    /// Sides still to be tested for a swap. The splits fill it and Settle empties it before Insert
    /// returns.
    /// </summary>
    private readonly Stack<(int Triangle, int Side)> _doubtful = [];
    /// <summary>
    /// Working list of Clear, shared with the calls of Clear that are nested in it through Meet.
    /// </summary>
    private readonly List<(int From, int To)> _crossing = [];
    private Triangle[] _triangles = new Triangle[1024];
    /// <summary>
    /// Where the last search ended and the next begins, so places close to each other are found in
    /// few steps.
    /// </summary>
    private int _last;

    /// <param name="size">All points lie farther in than this distance from the origin along each axis.</param>
    public Triangulation(int size)
    {
        // The outermost points must come first: Find knows them by their numbers 0 to 3.
        AddPoint(-size, -size);
        AddPoint(size, -size);
        AddPoint(size, size);
        AddPoint(-size, size);
        int first = Take(0, 1, 2);
        int second = Take(0, 2, 3);
        // The common diagonal runs between points 0 and 2. It lies opposite point 1, corner 1 of
        // the first triangle, and opposite point 3, corner 2 of the second.
        Join(first, 1, second, 2);
    }

    /// <summary>
    /// What a side is to one of its two triangles: where one has Inside, the other has Outside. The
    /// flags add up, so a side drawn in both directions has all three on both triangles.
    /// </summary>
    [Flags]
    public enum Border : byte
    {
        None = 0,
        Fixed = 1,
        Inside = 2,
        Outside = 4,
    }

    /// <summary>Corners run counter-clockwise; side 0 lies opposite corner 0.</summary>
    private struct Triangle
    {
        public int A, B, C;
        public int OverA, OverB, OverC;
        public Border BorderA, BorderB, BorderC;

        public readonly int Corner(int side) => side == 0 ? A : side == 1 ? B : C;

        public readonly int Neighbour(int side) => side == 0 ? OverA : side == 1 ? OverB : OverC;

        public readonly Border BorderOf(int side) => side == 0 ? BorderA : side == 1 ? BorderB : BorderC;

        public void SetNeighbour(int side, int to)
        {
            switch (side)
            {
                case 0: OverA = to; break;
                case 1: OverB = to; break;
                default: OverC = to; break;
            }
        }

        public void SetBorder(int side, Border to)
        {
            switch (side)
            {
                case 0: BorderA = to; break;
                case 1: BorderB = to; break;
                default: BorderC = to; break;
            }
        }
    }

    public int Count { get; private set; }

    public IReadOnlyList<(int X, int Z)> Points => _points;

    public int Corner(int triangle, int side) => _triangles[triangle].Corner(side);

    public int Neighbour(int triangle, int side) => _triangles[triangle].Neighbour(side);

    public Border BorderOf(int triangle, int side) => _triangles[triangle].BorderOf(side);

    /// <summary>The number of the point at a place, which becomes a corner if it was none yet.</summary>
    public int Insert(int x, int z)
    {
        if (_known.TryGetValue((x, z), out int known))
        {
            return known;
        }

        int at = Locate(x, z);
        int point = AddPoint(x, z);
        for (int side = 0; side < 3; side++)
        {
            // Zero means that the point lies on this side. Splitting in three would then leave a
            // triangle without area, so the side itself is split.
            if (Turn(_triangles[at].Corner(Next(side)), _triangles[at].Corner(Before(side)), point) == 0)
            {
                SplitSide(at, side, point);
                Settle();
                return point;
            }
        }

        SplitInThree(at, point);
        Settle();
        return point;
    }

    /// <summary>Makes the line between two points a side of triangles. The inside lies to its left.</summary>
    public void Connect(int from, int to)
    {
        // Each round fixes one stretch, up to the next corner on the line. With a point at (4, 0),
        // the line from (0, 0) to (10, 0) becomes two sides.
        for (int guard = 0; from != to && guard < 10_000; guard++)
        {
            from = Advance(from, to);
        }
    }

    /// <summary>
    /// Walks from triangle to triangle, over a side that has the place on its right, until there is
    /// none. A place on a side or corner counts as within, so any triangle touching it may be the
    /// answer.
    /// </summary>
    public int Locate(int x, int z)
    {
        int at = _last;
        for (int guard = 0; guard < Count * 3 + 10; guard++)
        {
            int left = None;
            // Trying another side first in each round helps the walk out of a circle; the guard
            // ends it if that fails.
            int start = guard % 3;
            for (int i = 0; i < 3; i++)
            {
                int side = (start + i) % 3;
                if (Turn(_triangles[at].Corner(Next(side)), _triangles[at].Corner(Before(side)), x, z) < 0)
                {
                    left = side;
                    break;
                }
            }

            if (left == None)
            {
                _last = at;
                return at;
            }

            at = _triangles[at].Neighbour(left);
            if (at == None)
            {
                throw new ArgumentOutOfRangeException(nameof(x), $"{x}, {z} lies outside the plane.");
            }
        }

        throw new InvalidOperationException("The triangles are tangled.");
    }

    /// <summary>Which triangles lie inside the lines.</summary>
    public bool[] FindInside()
    {
        bool[] isInside = new bool[Count];
        bool[] isKnown = new bool[Count];
        var waiting = new Queue<int>();
        // Outside goes first and wins: a triangle with an Outside side and an Inside side is
        // already known when Inside has its turn.
        foreach (Border wanted in (ReadOnlySpan<Border>)[Border.Outside, Border.Inside])
        {
            for (int i = 0; i < Count; i++)
            {
                Triangle triangle = _triangles[i];
                Border borders = triangle.BorderA | triangle.BorderB | triangle.BorderC;
                if (!isKnown[i] && (borders & wanted) != 0)
                {
                    isKnown[i] = true;
                    isInside[i] = wanted == Border.Inside;
                    waiting.Enqueue(i);
                }
            }
        }

        while (waiting.TryDequeue(out int at))
        {
            for (int side = 0; side < 3; side++)
            {
                int next = _triangles[at].Neighbour(side);
                // The answer spreads only over sides without a border and so stops at the lines.
                // Without any line nothing is queued, and all triangles count as outside.
                if (next != None && !isKnown[next] && _triangles[at].BorderOf(side) == Border.None)
                {
                    isKnown[next] = true;
                    isInside[next] = isInside[at];
                    waiting.Enqueue(next);
                }
            }
        }

        return isInside;
    }

    private static int Next(int side) => side == 2 ? 0 : side + 1;

    private static int Before(int side) => side == 0 ? 2 : side - 1;

    private int AddPoint(int x, int z)
    {
        _points.Add((x, z));
        _known[(x, z)] = _points.Count - 1;
        return _points.Count - 1;
    }

    private int Take(int a, int b, int c)
    {
        if (Count == _triangles.Length)
        {
            // This replaces the array, so callers keep numbers and copies of triangles across a
            // call, not references.
            Array.Resize(ref _triangles, Count * 2);
        }

        _triangles[Count] = new Triangle { A = a, B = b, C = c, OverA = None, OverB = None, OverC = None };
        return Count++;
    }

    /// <summary>Positive when the third point lies to the left of the line from the first to the second.</summary>
    private int Turn(int a, int b, int c) => Turn(a, b, _points[c].X, _points[c].Z);

    private int Turn(int a, int b, int x, int z)
    {
        (int ax, int az) = _points[a];
        (int bx, int bz) = _points[b];
        // Widened to long first, because the products soon outgrow an int: 100,000 times 100,000
        // is 10 billion. For the line from (0, 0) to (10, 0) and the place (3, 2) it is 10 * 2 - 0
        // * 3 = 20, so the result is 1.
        return Math.Sign(((long)bx - ax) * ((long)z - az) - ((long)bz - az) * ((long)x - ax));
    }

    private void Join(int first, int firstSide, int second, int secondSide, Border border = Border.None, Border back = Border.None)
    {
        _triangles[first].SetNeighbour(firstSide, second);
        _triangles[first].SetBorder(firstSide, border);
        if (second != None)
        {
            _triangles[second].SetNeighbour(secondSide, first);
            _triangles[second].SetBorder(secondSide, back);
        }
    }

    /// <summary>Gives a side with its neighbour and border to another triangle.</summary>
    private void Hand(int from, int fromSide, int to, int toSide, in Triangle old)
    {
        int neighbour = old.Neighbour(fromSide);
        _triangles[to].SetNeighbour(toSide, neighbour);
        _triangles[to].SetBorder(toSide, old.BorderOf(fromSide));
        if (neighbour != None)
        {
            for (int side = 0; side < 3; side++)
            {
                // Neighbours run along their common side in opposite directions, so it begins in
                // the neighbour where it ends in the old triangle. Checking that besides the
                // number makes sure that just this side is linked anew.
                if (_triangles[neighbour].Neighbour(side) == from && _triangles[neighbour].Corner(Next(side)) == old.Corner(Before(fromSide)))
                {
                    _triangles[neighbour].SetNeighbour(side, to);
                }
            }
        }
    }

    private void SplitInThree(int at, int point)
    {
        // A copy, since Hand reads the old corners, links and borders after the entry has been
        // overwritten.
        Triangle old = _triangles[at];
        int second = Take(old.B, old.C, point);
        int third = Take(old.C, old.A, point);
        _triangles[at] = new Triangle { A = old.A, B = old.B, C = point };
        Hand(at, 2, at, 2, old);
        Hand(at, 0, second, 2, old);
        Hand(at, 1, third, 2, old);
        Join(at, 0, second, 1);
        Join(second, 0, third, 1);
        Join(third, 0, at, 1);
        _doubtful.Push((at, 2));
        _doubtful.Push((second, 2));
        _doubtful.Push((third, 2));
    }

    private void SplitSide(int at, int side, int point)
    {
        int over = _triangles[at].Neighbour(side);
        int overSide = over == None ? None : SideTo(over, _triangles[at].Corner(Next(side)), _triangles[at].Corner(Before(side)));
        Border border = _triangles[at].BorderOf(side);
        Border back = over == None ? Border.None : _triangles[over].BorderOf(overSide);
        (int near, int far) = Halve(at, side, point);
        if (over == None)
        {
            Join(near, 2, None, 0, border);
            Join(far, 2, None, 0, border);
            return;
        }

        (int overNear, int overFar) = Halve(over, overSide, point);
        // Seen from over, the side runs the other way, so its near half touches the far half of
        // this triangle. The borders go to both halves, which keeps a line whole when a point
        // lands on it.
        Join(near, 2, overFar, 2, border, back);
        Join(far, 2, overNear, 2, border, back);
    }

    /// <summary>Cuts a triangle from a point on one of its sides to the opposite corner; the cut side is number 2 of both halves.</summary>
    private (int Near, int Far) Halve(int at, int side, int point)
    {
        Triangle old = _triangles[at];
        int top = old.Corner(side);
        int from = old.Corner(Next(side));
        int to = old.Corner(Before(side));
        int far = Take(point, to, top);
        _triangles[at] = new Triangle { A = from, B = point, C = top, OverA = None, OverB = None, OverC = None };
        Hand(at, Before(side), at, 1, old);
        Hand(at, Next(side), far, 0, old);
        Join(at, 0, far, 1);
        _doubtful.Push((at, 1));
        _doubtful.Push((far, 0));
        return (at, far);
    }

    /// <summary>The side of a triangle between two of its corners.</summary>
    private int SideTo(int triangle, int a, int b)
    {
        for (int side = 0; side < 3; side++)
        {
            int first = _triangles[triangle].Corner(Next(side));
            int second = _triangles[triangle].Corner(Before(side));
            if ((first == a && second == b) || (first == b && second == a))
            {
                return side;
            }
        }

        return None;
    }

    /// <summary>Swaps diagonals until no triangle is needlessly thin.</summary>
    private void Settle()
    {
        while (_doubtful.TryPop(out (int Triangle, int Side) doubt))
        {
            int at = doubt.Triangle;
            int over = _triangles[at].Neighbour(doubt.Side);
            // A drawn line must stay a side, and beyond the rim there is no triangle to swap with.
            if (over == None || _triangles[at].BorderOf(doubt.Side) != Border.None)
            {
                continue;
            }

            int overSide = SideTo(over, _triangles[at].Corner(Next(doubt.Side)), _triangles[at].Corner(Before(doubt.Side)));
            if (IsBetterSwapped(at, doubt.Side, over, overSide))
            {
                Swap(at, doubt.Side, over, overSide);
                // The swap put a different triangle on one side of the four outer sides, so each
                // is in doubt again. Side 1 is the new diagonal.
                _doubtful.Push((at, 0));
                _doubtful.Push((at, 2));
                _doubtful.Push((over, 0));
                _doubtful.Push((over, 2));
            }
        }
    }

    private bool IsBetterSwapped(int at, int side, int over, int overSide)
    {
        if (!IsConvex(at, side, over, overSide))
        {
            return false;
        }

        (int dx, int dz) = _points[_triangles[over].Corner(overSide)];
        (double ax, double az, double a) = Seen(_triangles[at].A, dx, dz);
        (double bx, double bz, double b) = Seen(_triangles[at].B, dx, dz);
        (double cx, double cz, double c) = Seen(_triangles[at].C, dx, dz);
        // Positive when the far corner lies within the circle through the three corners of the
        // first, counter-clockwise triangle. For (0, 0), (10, 0), (0, 10) and the far corner (8,
        // 8) it is 3200; for (10, 10), on the circle, 0.
        double inside = a * (bx * cz - cx * bz) - b * (ax * cz - cx * az) + c * (ax * bz - bx * az);
        // The margin grows with the size of the triangles. It keeps rounding from swapping four
        // points on one circle to and fro, which would never let Settle finish.
        return inside > 1e-9 * (a + b + c) * (a + b + c);
    }

    private (double X, double Z, double Squared) Seen(int point, int fromX, int fromZ)
    {
        double x = _points[point].X - fromX;
        double z = _points[point].Z - fromZ;
        return (x, z, x * x + z * z);
    }

    /// <summary>Whether the other diagonal of two triangles lies within them.</summary>
    private bool IsConvex(int at, int side, int over, int overSide)
    {
        int top = _triangles[at].Corner(side);
        int bottom = _triangles[over].Corner(overSide);
        // These are the turns of the two triangles that Swap would make. Zero is refused too,
        // because one of them would have no area.
        return Turn(top, _triangles[at].Corner(Next(side)), bottom) > 0 && Turn(bottom, _triangles[at].Corner(Before(side)), top) > 0;
    }

    /// <summary>Replaces the side between two triangles by the other diagonal, which is side 1 of both then.</summary>
    private void Swap(int at, int side, int over, int overSide)
    {
        Triangle first = _triangles[at];
        Triangle second = _triangles[over];
        int top = first.Corner(side);
        int left = first.Corner(Next(side));
        int right = first.Corner(Before(side));
        int bottom = second.Corner(overSide);
        _triangles[at] = new Triangle { A = top, B = left, C = bottom, OverA = None, OverB = None, OverC = None };
        _triangles[over] = new Triangle { A = bottom, B = right, C = top, OverA = None, OverB = None, OverC = None };
        // The four outer sides move with their links and borders; only then is the new diagonal
        // joined, without a border.
        Hand(at, Before(side), at, 2, first);
        Hand(over, Next(overSide), at, 0, second);
        Hand(over, Before(overSide), over, 2, second);
        Hand(at, Next(side), over, 0, first);
        Join(at, 1, over, 1);
    }

    /// <summary>Fixes the line towards a point as far as the next point on it, and returns that.</summary>
    private int Advance(int from, int to)
    {
        int first = AnyAt(from);
        int at = first;
        // Turns counter-clockwise round the starting point until the line runs along a side or
        // passes between right and left.
        do
        {
            int corner = CornerOf(at, from);
            int right = _triangles[at].Corner(Next(corner));
            int left = _triangles[at].Corner(Before(corner));
            if (right == to || (Turn(from, to, right) == 0 && IsAhead(from, to, right)))
            {
                Fix(at, Before(corner), from);
                return right;
            }

            if (left == to || (Turn(from, to, left) == 0 && IsAhead(from, to, left)))
            {
                Fix(at, Next(corner), from);
                return left;
            }

            // The line leaves through the side opposite the starting point, so at least that one
            // is in the way.
            if (Turn(from, to, right) < 0 && Turn(from, to, left) > 0)
            {
                return Clear(from, to, at, corner);
            }

            at = _triangles[at].Neighbour(Next(corner));
        }
        while (at != first && at != None);

        throw new InvalidOperationException("The triangles are tangled.");
    }

    private bool IsAhead(int from, int to, int point)
    {
        (int fx, int fz) = _points[from];
        // Points behind the start have a turn of zero as well. Towards (10, 0) from (0, 0), a
        // point at (-4, 0) gives -40 and is passed over.
        return ((long)_points[to].X - fx) * ((long)_points[point].X - fx) + ((long)_points[to].Z - fz) * ((long)_points[point].Z - fz) > 0;
    }

    /// <summary>Swaps away every side that crosses a line. Where that is another fixed line, both get a corner there.</summary>
    private int Clear(int from, int to, int at, int corner)
    {
        _crossing.Clear();
        int end;
        int side = corner;
        while (true)
        {
            int a = _triangles[at].Corner(Next(side));
            int b = _triangles[at].Corner(Before(side));
            if (_triangles[at].BorderOf(side) != Border.None)
            {
                // Nothing has been swapped yet, so leaving here does no harm, and the nested calls
                // may overwrite the list.
                return Meet(from, to, at, side);
            }

            _crossing.Add((a, b));
            int over = _triangles[at].Neighbour(side);
            int overSide = SideTo(over, a, b);
            int tip = _triangles[over].Corner(overSide);
            int turn = Turn(from, to, tip);
            // A corner exactly on the line ends this stretch early; Connect goes on from there.
            if (tip == to || turn == 0)
            {
                end = tip;
                break;
            }

            at = over;
            // The line leaves between the tip and the end of the crossed side on the other hand.
            // So a always lies to the right of the line and b to the left.
            side = turn > 0 ? Next(overSide) : Before(overSide);
        }

        for (int next = 0, guard = 0; next < _crossing.Count && guard < 100_000; next++, guard++)
        {
            (int a, int b) = _crossing[next];
            (int triangle, int ownSide) = Find(a, b);
            int over = _triangles[triangle].Neighbour(ownSide);
            int overSide = SideTo(over, a, b);
            if (!IsConvex(triangle, ownSide, over, overSide))
            {
                // It can't be swapped yet. It waits at the end of the list until swaps around it
                // have changed its two triangles.
                _crossing.Add((a, b));
                continue;
            }

            int top = _triangles[triangle].Corner(ownSide);
            int bottom = _triangles[over].Corner(overSide);
            Swap(triangle, ownSide, over, overSide);
            // The new diagonal still crosses if its ends lie on different hands of the line. One
            // that touches either end of the stretch doesn't.
            if (top != from && top != end && bottom != from && bottom != end && Turn(from, end, top) != Turn(from, end, bottom))
            {
                _crossing.Add((top, bottom));
            }
        }

        (int owner, int line) = Find(from, end);
        if (owner != None)
        {
            Fix(owner, line, from);
        }

        return end;
    }

    /// <summary>Leads two fixed lines that cross through a common corner.</summary>
    private int Meet(int from, int to, int at, int side)
    {
        int a = _triangles[at].Corner(Next(side));
        int b = _triangles[at].Corner(Before(side));
        Border border = _triangles[at].BorderOf(side);
        int over = _triangles[at].Neighbour(side);
        // The old line has to give way first. Otherwise Insert would keep its halves fixed, or it
        // would stay where it was when the rounded corner lies beside it.
        _triangles[at].SetBorder(side, Border.None);
        _triangles[over].SetBorder(SideTo(over, a, b), Border.None);

        (double fx, double fz) = _points[from];
        (double tx, double tz) = _points[to];
        (double ax, double az) = _points[a];
        (double bx, double bz) = _points[b];
        // Not zero, because a and b lie strictly on different sides of the line, which therefore
        // isn't parallel to theirs.
        double across = (tx - fx) * (bz - az) - (tz - fz) * (bx - ax);
        double share = ((ax - fx) * (bz - az) - (az - fz) * (bx - ax)) / across;
        // Rounding may bend both lines slightly. From (0, 0) to (10, 5) across the side from (5,
        // 0) to (5, 10), the share is 0.5 and (5, 2.5) becomes (5, 2).
        int middle = Insert((int)Math.Round(fx + (tx - fx) * share), (int)Math.Round(fz + (tz - fz) * share));
        // Inside means that the old line ran from a to b with this triangle on its left, Outside
        // that it ran back. Drawing it again in the same direction keeps its inside; with both
        // flags it is drawn both ways.
        if ((border & Border.Inside) != 0)
        {
            Connect(a, middle);
            Connect(middle, b);
        }

        if ((border & Border.Outside) != 0)
        {
            Connect(b, middle);
            Connect(middle, a);
        }

        Connect(from, middle);
        return middle;
    }

    private void Fix(int triangle, int side, int from)
    {
        // Corners run counter-clockwise, so a triangle whose side begins at the start of the line
        // lies to its left.
        bool isLeft = _triangles[triangle].Corner(Next(side)) == from;
        int over = _triangles[triangle].Neighbour(side);
        // Added to what is there, so that a line drawn back along the same side doesn't erase the
        // first.
        _triangles[triangle].SetBorder(side, _triangles[triangle].BorderOf(side) | Border.Fixed | (isLeft ? Border.Inside : Border.Outside));
        if (over != None)
        {
            int overSide = SideTo(over, _triangles[triangle].Corner(Next(side)), _triangles[triangle].Corner(Before(side)));
            _triangles[over].SetBorder(overSide, _triangles[over].BorderOf(overSide) | Border.Fixed | (isLeft ? Border.Outside : Border.Inside));
        }
    }

    /// <summary>
    /// Gives 2 even for a point that is no corner, so the triangle must be known to have it.
    /// </summary>
    private int CornerOf(int triangle, int point) => _triangles[triangle].A == point ? 0 : _triangles[triangle].B == point ? 1 : 2;

    /// <summary>
    /// Locate returns a triangle that touches the place, and one that touches a corner has it as
    /// its own.
    /// </summary>
    private int AnyAt(int point) => Locate(_points[point].X, _points[point].Z);

    /// <summary>A triangle with a side between two points.</summary>
    private (int Triangle, int Side) Find(int a, int b)
    {
        // Round the four outermost corners the triangles form no full circle.
        (a, b) = a < 4 ? (b, a) : (a, b);
        int first = AnyAt(a);
        int at = first;
        do
        {
            int side = SideTo(at, a, b);
            if (side != None)
            {
                return (at, side);
            }

            // Goes on counter-clockwise round a, over the side that both triangles have at it.
            at = _triangles[at].Neighbour(Next(CornerOf(at, a)));
        }
        while (at != first && at != None);

        return (None, None);
    }
}
