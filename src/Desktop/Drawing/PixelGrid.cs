using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>
/// The pixels of a picture. A pixel is painted by whatever covers its middle, so that a small triangle often paints none:
/// leaving it out early changes nothing, and saves a driver without a graphics card much work.
/// </summary>
internal readonly struct PixelGrid(in Matrix4x4 toCube, int width, int height)
{
    /// <summary>Corners are never placed more exactly than this, in pixels.</summary>
    private const float Blur = 0.04f;

    /// <summary>Larger triangles nearly always paint something.</summary>
    private const int MostMiddles = 6;

    /// <summary>Nearer than any lens shows.</summary>
    private const float Nearest = 0.05f;

    private readonly Matrix4x4 _toCube = toCube;
    private readonly Vector2 _size = new(width, height);

    /// <summary>Where a place appears, in pixels; nowhere, which no triangle with this corner misses, if it isn't before the lens.</summary>
    public Vector2 Find(Vector3 place)
    {
        Vector4 p = Vector4.Transform(place, _toCube);
        return p.W > Nearest ? ToPixels(p) : new Vector2(float.NaN);
    }

    /// <summary>Whether a triangle covers the middle of no pixel.</summary>
    public bool Misses(Vector2 a, Vector2 b, Vector2 c)
    {
        Vector2 from = Vector2.Min(a, Vector2.Min(b, c)) - new Vector2(0.5f + Blur), to = Vector2.Max(a, Vector2.Max(b, c)) - new Vector2(0.5f - Blur);
        float left = MathF.Max(0f, MathF.Ceiling(from.X)), right = MathF.Min(_size.X - 1f, MathF.Floor(to.X));
        float low = MathF.Max(0f, MathF.Ceiling(from.Y)), high = MathF.Min(_size.Y - 1f, MathF.Floor(to.Y));
        if (left > right || low > high)
        {
            return true;
        }

        if (!((right - left + 1f) * (high - low + 1f) <= MostMiddles))
        {
            return false;
        }

        float turn = MathF.Sign(Cross(b - a, c - a));
        for (float y = low; y <= high; y++)
        {
            for (float x = left; x <= right; x++)
            {
                var middle = new Vector2(x + 0.5f, y + 0.5f);
                if (!(IsOutside(a, b, middle, turn) || IsOutside(b, c, middle, turn) || IsOutside(c, a, middle, turn)))
                {
                    return false;
                }
            }
        }

        return true;
    }

    /// <summary>Copies the indices of all triangles that may paint a pixel.</summary>
    /// <param name="houses">What may hide them.</param>
    /// <param name="seen">Room for all indices.</param>
    /// <returns>How many there are.</returns>
    public int FindSeen(Vector3 eye, ReadOnlySpan<Vector3> corners, ReadOnlySpan<ushort> indices, TriangleKind kind, Cover? houses, Span<ushort> seen)
    {
        int count = 0;
        for (int i = 0; i + 2 < indices.Length; i += 3)
        {
            ushort first = indices[i], second = indices[i + 1], third = indices[i + 2];
            Vector3 a = corners[first], b = corners[second], c = corners[third];
            if ((kind != TriangleKind.OneSided || Vector3.Dot(Vector3.Cross(c - a, b - a), eye - a) > 0f)
                && MaySee(Vector4.Transform(a, _toCube), Vector4.Transform(b, _toCube), Vector4.Transform(c, _toCube), kind != TriangleKind.Wire, houses))
            {
                (seen[count], seen[count + 1], seen[count + 2]) = (first, second, third);
                count += 3;
            }
        }

        return count;
    }

    private bool MaySee(Vector4 a, Vector4 b, Vector4 c, bool isSolid, Cover? houses)
    {
        float nearest = MathF.Min(a.W, MathF.Min(b.W, c.W));
        if (nearest <= Nearest)
        {
            // It reaches behind the lens, so that it has no place in the picture; only its sides can be told.
            return MathF.Max(a.W, MathF.Max(b.W, c.W)) > Nearest
                && !(a.X > a.W && b.X > b.W && c.X > c.W) && !(a.X < -a.W && b.X < -b.W && c.X < -c.W)
                && !(a.Y > a.W && b.Y > b.W && c.Y > c.W) && !(a.Y < -a.W && b.Y < -b.W && c.Y < -c.W);
        }

        Vector2 p = ToPixels(a), q = ToPixels(b), r = ToPixels(c);
        return !(isSolid && Misses(p, q, r))
            && houses?.Hides(Vector2.Min(p, Vector2.Min(q, r)) / _size, Vector2.Max(p, Vector2.Max(q, r)) / _size, nearest, Cover.DeepestNiche) != true;
    }

    private Vector2 ToPixels(Vector4 p) => (new Vector2(p.X, p.Y) / p.W + Vector2.One) * 0.5f * _size;

    private static bool IsOutside(Vector2 from, Vector2 to, Vector2 place, float turn)
    {
        Vector2 side = to - from;
        return Cross(side, place - from) * turn < -Blur * (MathF.Abs(side.X) + MathF.Abs(side.Y));
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
