using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Which half metres of the ground something stands on.</summary>
public sealed class Occupied
{
    private const int PerMetre = 2, Row = Land.Size * PerMetre;

    private readonly byte[] _cells = new byte[Row * Row];

    public const byte Building = 1, Thing = 2;

    public byte this[Vector2 p]
    {
        get
        {
            int x = (int)((p.X - Land.Left) * PerMetre), z = (int)((p.Y - Land.Bottom) * PerMetre);
            return x >= 0 && z >= 0 && x < Row && z < Row ? _cells[z * Row + x] : (byte)0;
        }
    }

    /// <summary>Marks a turned rectangle.</summary>
    public void Mark(Vector2 middle, Vector2 size, float yaw, byte what) => Visit(middle, size, yaw, at =>
    {
        _cells[at] = what;
        return true;
    });

    public bool IsFree(Vector2 middle, Vector2 size, float yaw) => Visit(middle, size, yaw, at => _cells[at] == 0);

    private static bool Visit(Vector2 middle, Vector2 size, float yaw, Func<int, bool> visit)
    {
        Vector2 up = Compass.Direction(yaw), right = Compass.Direction(yaw + 90f);
        const float Step = 0.4f;
        int columns = Math.Max(1, (int)MathF.Ceiling(size.X / Step)), rows = Math.Max(1, (int)MathF.Ceiling(size.Y / Step));
        for (int row = 0; row <= rows; row++)
        {
            for (int column = 0; column <= columns; column++)
            {
                Vector2 p = middle + right * (size.X * (column / (float)columns - 0.5f)) + up * (size.Y * (row / (float)rows - 0.5f));
                int x = (int)((p.X - Land.Left) * PerMetre), z = (int)((p.Y - Land.Bottom) * PerMetre);
                if (x >= 0 && z >= 0 && x < Row && z < Row && !visit(z * Row + x))
                {
                    return false;
                }
            }
        }

        return true;
    }
}
