using System.Numerics;
using Corvane.Engine.Physics;

namespace Corvane.Engine.Navigation;

/// <summary>Where one can stand in a place, tried out at regular distances, and who can step to whom.</summary>
internal sealed class Lattice
{
    public const float Spacing = 0.2f;

    /// <summary>East, north, west, south.</summary>
    public static readonly (int X, int Z)[] Ways = [(1, 0), (0, 1), (-1, 0), (0, -1)];

    // Authored walls like round numbers; a lattice that never meets them asks no question of taste.
    private const float Offset = 0.0371f;

    private readonly StandingRoom _footing;
    private readonly int[] _first;
    private readonly float[] _heights;
    private readonly bool[] _hasRoom;
    private readonly int[] _columns;

    public Lattice(CollisionMesh ground, Box area)
    {
        _footing = new StandingRoom(ground);
        Origin = new Vector2(
            MathF.Floor(area.Min.X / Spacing) * Spacing + Offset - Spacing,
            MathF.Floor(area.Min.Z / Spacing) * Spacing + Offset - Spacing);
        Width = (int)MathF.Ceiling(area.Size.X / Spacing) + 3;
        Depth = (int)MathF.Ceiling(area.Size.Z / Spacing) + 3;
        var rows = new Row[Depth];
        Parallel.For(0, Depth, z => rows[z] = Try(z));

        _first = new int[Width * Depth + 1];
        int count = 0;
        for (int z = 0; z < Depth; z++)
        {
            for (int x = 0; x < Width; x++)
            {
                _first[z * Width + x] = count;
                count += rows[z].Counts[x];
            }
        }

        _first[^1] = count;
        _heights = new float[count];
        _hasRoom = new bool[count];
        _columns = new int[count];
        for (int z = 0; z < Depth; z++)
        {
            rows[z].Heights.CopyTo(_heights, _first[z * Width]);
            rows[z].HasRoom.CopyTo(_hasRoom, _first[z * Width]);
        }

        for (int column = 0; column < Width * Depth; column++)
        {
            _columns.AsSpan(_first[column], _first[column + 1] - _first[column]).Fill(column);
        }
    }

    private readonly record struct Row(byte[] Counts, List<float> Heights, List<bool> HasRoom);

    public Vector2 Origin { get; }

    public int Width { get; }

    public int Depth { get; }

    /// <summary>How many floors there are in all columns together. Each is known by its number.</summary>
    public int Count => _heights.Length;

    public float HeightOf(int spot) => _heights[spot];

    public int ColumnOf(int spot) => _columns[spot];

    public Vector3 PlaceOf(int spot) => new(
        Origin.X + _columns[spot] % Width * Spacing, _heights[spot], Origin.Y + _columns[spot] / Width * Spacing);

    public bool HasRoom(int spot) => _hasRoom[spot];

    public (int First, int End) SpotsIn(int x, int z) =>
        x < 0 || z < 0 || x >= Width || z >= Depth ? (0, 0) : (_first[z * Width + x], _first[z * Width + x + 1]);

    /// <summary>The spot one step from another in one of the four ways, or -1.</summary>
    public int Step(int spot, int way)
    {
        int column = _columns[spot];
        int next = Nearest(column % Width + Ways[way].X, column / Width + Ways[way].Z, _heights[spot]);

        // Only who can step back belongs together, so that floors that meet in one column stay apart.
        return next >= 0 && Nearest(column % Width, column / Width, _heights[next]) == spot ? next : -1;
    }

    /// <summary>How far somebody can go from a spot in one of the four ways, as a share of the distance between spots, and the height there.</summary>
    public float Reach(int spot, int way, out float height)
    {
        Vector3 from = PlaceOf(spot);
        height = from.Y;
        float free = 0f;
        float held = 1f;
        for (int i = 0; i < 4; i++)
        {
            float middle = (free + held) * 0.5f;
            if (_footing.Stand(from.X + Ways[way].X * middle * Spacing, from.Z + Ways[way].Z * middle * Spacing, height, out float found))
            {
                free = middle;
                height = found;
            }
            else
            {
                held = middle;
            }
        }

        return free;
    }

    private int Nearest(int x, int z, float height)
    {
        (int first, int end) = SpotsIn(x, z);
        int best = -1;
        float least = Walker.StepHeight;
        for (int spot = first; spot < end; spot++)
        {
            float difference = MathF.Abs(_heights[spot] - height);
            if (_hasRoom[spot] && difference <= least)
            {
                (least, best) = (difference, spot);
            }
        }

        return best;
    }

    private Row Try(int z)
    {
        var row = new Row(new byte[Width], [], []);
        Span<float> floors = stackalloc float[StandingRoom.MostFloors];
        for (int x = 0; x < Width; x++)
        {
            var place = new Vector2(Origin.X + x * Spacing, Origin.Y + z * Spacing);
            int count = _footing.Floors(place.X, place.Y, floors);
            row.Counts[x] = (byte)count;
            for (int i = 0; i < count; i++)
            {
                row.Heights.Add(floors[i]);
                row.HasRoom.Add(_footing.HasRoom(new Vector3(place.X, floors[i], place.Y)));
            }
        }

        return row;
    }
}
