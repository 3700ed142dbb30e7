using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Navigation;

/// <summary>
/// Makes a navigation mesh: tries out where one can stand, keeps the islands that somebody can be on,
/// draws their outlines and fills them with triangles.
/// </summary>
internal sealed partial class NavigationBake
{
    /// <summary>Units of the triangulation in a metre.</summary>
    private const int Fineness = 512;

    /// <summary>How far a simplified outline may leave the true one.</summary>
    private const float OutlineTolerance = 0.04f;

    /// <summary>Triangles follow the ground this closely; exact heights are kept beside them.</summary>
    private const float GroundTolerance = 0.3f;

    /// <summary>A marked place belongs to the floor this near to it.</summary>
    private const float MarkReach = 1.5f;

    private readonly Lattice _lattice;
    private readonly int[] _sheets;
    private readonly List<Vector3> _corners = [];
    private readonly List<(int A, int B, int C)> _triangles = [];
    private readonly Dictionary<(int, int), (int Triangle, int Side)> _seams = [];
    private readonly List<(int, int, int)> _neighbours = [];
    private int _sheetCount;

    private NavigationBake(CollisionMesh ground, Box area)
    {
        _lattice = new Lattice(ground, area);
        _sheets = new int[_lattice.Count];
    }

    /// <param name="marks">Places that somebody comes to. Islands without one are dropped; without any mark all are kept.</param>
    public static NavigationMesh Bake(CollisionMesh ground, Box area, IReadOnlyList<Vector3> marks, ulong groundHash)
    {
        if (ground.Count == 0)
        {
            return new NavigationMesh(groundHash, [], [], [], new GroundHeights());
        }

        var bake = new NavigationBake(ground, area);
        bake.KeepMarked(marks);
        bake.CutSheets();
        for (int sheet = 1; sheet <= bake._sheetCount; sheet++)
        {
            bake.Fill(sheet);
        }

        bake.BridgeSheets();
        return new NavigationMesh(groundHash, [.. bake._corners], [.. bake._triangles], [.. bake._neighbours], new GroundHeights(bake._lattice, bake._sheets));
    }

    /// <summary>Leaves a 1 at every spot that can be reached from a marked place, and 0 elsewhere.</summary>
    private void KeepMarked(IReadOnlyList<Vector3> marks)
    {
        var waiting = new Stack<int>();
        if (marks.Count == 0)
        {
            for (int spot = 0; spot < _sheets.Length; spot++)
            {
                _sheets[spot] = _lattice.HasRoom(spot) ? 1 : 0;
            }

            return;
        }

        foreach (Vector3 mark in marks)
        {
            int nearest = NearestSpot(mark);
            if (nearest >= 0 && _sheets[nearest] == 0)
            {
                _sheets[nearest] = 1;
                waiting.Push(nearest);
            }
        }

        while (waiting.TryPop(out int spot))
        {
            for (int way = 0; way < 4; way++)
            {
                int next = _lattice.Step(spot, way);
                if (next >= 0 && _sheets[next] == 0)
                {
                    _sheets[next] = 1;
                    waiting.Push(next);
                }
            }
        }
    }

    private int NearestSpot(Vector3 mark)
    {
        int reach = (int)(MarkReach / Lattice.Spacing);
        int x = (int)MathF.Round((mark.X - _lattice.Origin.X) / Lattice.Spacing);
        int z = (int)MathF.Round((mark.Z - _lattice.Origin.Y) / Lattice.Spacing);
        int best = -1;
        float least = MarkReach;
        for (int dz = -reach; dz <= reach; dz++)
        {
            for (int dx = -reach; dx <= reach; dx++)
            {
                (int first, int end) = _lattice.SpotsIn(x + dx, z + dz);
                for (int spot = first; spot < end; spot++)
                {
                    float distance = (_lattice.PlaceOf(spot) - mark).Length();
                    if (_lattice.HasRoom(spot) && distance < least)
                    {
                        (least, best) = (distance, spot);
                    }
                }
            }
        }

        return best;
    }

    /// <summary>
    /// Divides the kept spots into sheets in which no column has two floors and all who stand side by side can step to each other.
    /// A place without floors above each other is one sheet for each island.
    /// </summary>
    private void CutSheets()
    {
        int[] spotOf = new int[_lattice.Width * _lattice.Depth];
        Array.Fill(spotOf, -1);
        int[] sheetOf = new int[spotOf.Length];
        var waiting = new Queue<int>();
        for (int seed = 0; seed < _sheets.Length; seed++)
        {
            if (_sheets[seed] != 1)
            {
                continue;
            }

            // Sheet numbers start at 2 while 1 means "kept, but on no sheet yet".
            int sheet = ++_sheetCount + 1;
            waiting.Enqueue(seed);
            while (waiting.TryDequeue(out int spot))
            {
                int column = _lattice.ColumnOf(spot);
                if (_sheets[spot] != 1 || sheetOf[column] == sheet || !FitsBeside(spot, column, sheet, spotOf, sheetOf))
                {
                    continue;
                }

                _sheets[spot] = sheet;
                spotOf[column] = spot;
                sheetOf[column] = sheet;
                for (int way = 0; way < 4; way++)
                {
                    int next = _lattice.Step(spot, way);
                    if (next >= 0 && _sheets[next] == 1)
                    {
                        waiting.Enqueue(next);
                    }
                }
            }
        }

        for (int spot = 0; spot < _sheets.Length; spot++)
        {
            _sheets[spot] = Math.Max(0, _sheets[spot] - 1);
        }
    }

    private bool FitsBeside(int spot, int column, int sheet, int[] spotOf, int[] sheetOf)
    {
        for (int way = 0; way < 4; way++)
        {
            int beside = column + Lattice.Ways[way].X + Lattice.Ways[way].Z * _lattice.Width;
            if (beside >= 0 && beside < sheetOf.Length && sheetOf[beside] == sheet && _lattice.Step(spot, way) != spotOf[beside])
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>Joins the sheets of one island by the squares between them.</summary>
    private void BridgeSheets()
    {
        if (_sheetCount < 2)
        {
            return;
        }

        var numbers = new Dictionary<int, int>();
        for (int spot = 0; spot < _sheets.Length; spot++)
        {
            if (_sheets[spot] == 0)
            {
                continue;
            }

            int east = _lattice.Step(spot, 0);
            int north = _lattice.Step(spot, 1);
            int far = east < 0 ? -1 : _lattice.Step(east, 1);
            if (north < 0 || far < 0 || _lattice.Step(north, 0) != far)
            {
                continue;
            }

            ReadOnlySpan<int> square = [spot, east, far, north];
            if (_sheets[east] == _sheets[spot] && _sheets[far] == _sheets[spot] && _sheets[north] == _sheets[spot])
            {
                continue;
            }

            // A sheet that owns three corners has filled the half between them already.
            for (int corner = 0; corner < 4; corner++)
            {
                int before = square[(corner + 3) & 3];
                int after = square[(corner + 1) & 3];
                int opposite = square[(corner + 2) & 3];
                if (_sheets[before] == _sheets[after] && _sheets[after] == _sheets[opposite])
                {
                    Bridge(numbers, before, square[corner], after);
                    square = [];
                    break;
                }
            }

            if (!square.IsEmpty)
            {
                Bridge(numbers, square[0], square[1], square[2]);
                Bridge(numbers, square[0], square[2], square[3]);
            }
        }
    }

    private void Bridge(Dictionary<int, int> numbers, int a, int b, int c)
    {
        ReadOnlySpan<int> spots = [a, b, c];
        Span<int> corners = stackalloc int[3];
        for (int i = 0; i < 3; i++)
        {
            if (!numbers.TryGetValue(spots[i], out corners[i]))
            {
                corners[i] = _corners.Count;
                numbers.Add(spots[i], corners[i]);
                _corners.Add(_lattice.PlaceOf(spots[i]));
            }
        }

        int triangle = _triangles.Count;
        _triangles.Add((corners[0], corners[1], corners[2]));
        _neighbours.Add((-1, -1, -1));
        for (int side = 0; side < 3; side++)
        {
            JoinSeam(spots[(side + 1) % 3], spots[(side + 2) % 3], triangle, side);
        }
    }

    /// <summary>Two triangles that have a side between the same two spots are neighbours.</summary>
    private void JoinSeam(int a, int b, int triangle, int side)
    {
        (int, int) key = (Math.Min(a, b), Math.Max(a, b));
        if (!_seams.Remove(key, out (int Triangle, int Side) other))
        {
            _seams.Add(key, (triangle, side));
            return;
        }

        SetNeighbour(triangle, side, other.Triangle);
        SetNeighbour(other.Triangle, other.Side, triangle);
    }

    private void SetNeighbour(int triangle, int side, int to)
    {
        (int a, int b, int c) = _neighbours[triangle];
        _neighbours[triangle] = side == 0 ? (to, b, c) : side == 1 ? (a, to, c) : (a, b, to);
    }
}
