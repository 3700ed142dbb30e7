using System.Numerics;

namespace Corvane.Engine.Text;

/// <summary>Fills closed lines into a small picture of how much of each pixel they cover; y runs downwards.</summary>
public sealed class OutlineFill
{
    private float[] _areas = [];
    private int _width, _height;

    /// <summary>Begins an empty picture.</summary>
    public void Begin(int width, int height)
    {
        _width = width + 3;
        _height = height;
        if (_areas.Length < _width * height)
        {
            _areas = new float[_width * height];
        }

        Array.Clear(_areas, 0, _width * height);
    }

    /// <summary>Adds a closed line; all of it must lie inside the picture.</summary>
    public void Add(ReadOnlySpan<Vector2> line)
    {
        for (int i = 0; i < line.Length; i++)
        {
            AddEdge(line[i], line[i + 1 < line.Length ? i + 1 : 0]);
        }
    }

    /// <summary>Writes the cover of each pixel, 0 to 255.</summary>
    public void Write(Span<byte> to, int stride)
    {
        for (int y = 0; y < _height; y++)
        {
            float sum = 0f;
            for (int x = 0; x < _width - 3; x++)
            {
                sum += _areas[y * _width + x];
                to[y * stride + x] = (byte)(MathF.Min(1f, MathF.Abs(sum)) * 255f + 0.5f);
            }
        }
    }

    /// <summary>Notes for each row what lies right of an edge; summed up along the row it is the cover.</summary>
    private void AddEdge(Vector2 from, Vector2 to)
    {
        if (from.Y == to.Y)
        {
            return;
        }

        float direction = from.Y < to.Y ? 1f : -1f;
        (Vector2 top, Vector2 bottom) = from.Y < to.Y ? (from, to) : (to, from);
        float slope = (bottom.X - top.X) / (bottom.Y - top.Y);
        float x = top.Y < 0f ? top.X - top.Y * slope : top.X;
        int last = Math.Min(_height, (int)MathF.Ceiling(bottom.Y));
        for (int y = Math.Max(0, (int)top.Y); y < last; y++)
        {
            float height = MathF.Min(y + 1f, bottom.Y) - MathF.Max(y, top.Y);
            float next = x + slope * height;
            AddRow(y * _width, Math.Clamp(MathF.Min(x, next), 0f, _width - 2.5f), Math.Clamp(MathF.Max(x, next), 0f, _width - 2.5f), height * direction);
            x = next;
        }
    }

    private void AddRow(int row, float left, float right, float height)
    {
        int last = (int)MathF.Ceiling(right);
        float before = 0f;
        for (int x = (int)left; x <= last; x++)
        {
            float covered = Right(x + 1f, left, right) - Right(x, left, right);
            _areas[row + x] += height * (covered - before);
            before = covered;
        }
    }

    /// <summary>How much of the row lies between an edge from left to right and a place.</summary>
    private static float Right(float place, float left, float right) =>
        place <= left ? 0f
        : place >= right ? place - 0.5f * (left + right)
        : (place - left) * (place - left) / (2f * (right - left));
}
