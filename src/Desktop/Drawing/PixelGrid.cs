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

    private readonly Matrix4x4 _toCube = toCube;
    private readonly Vector2 _half = new(width * 0.5f, height * 0.5f);

    /// <summary>Where a place appears, in pixels; nowhere, which no triangle with this corner misses, if it isn't before the lens.</summary>
    public Vector2 Find(Vector3 place)
    {
        const float Nearest = 0.05f;
        Vector4 p = Vector4.Transform(place, _toCube);
        return p.W > Nearest ? new Vector2(p.X, p.Y) / p.W * _half + _half : new Vector2(float.NaN);
    }

    /// <summary>Whether a triangle covers the middle of no pixel.</summary>
    public static bool Misses(Vector2 a, Vector2 b, Vector2 c)
    {
        Vector2 from = Vector2.Min(a, Vector2.Min(b, c)) - new Vector2(0.5f + Blur), to = Vector2.Max(a, Vector2.Max(b, c)) - new Vector2(0.5f - Blur);
        float left = MathF.Ceiling(from.X), right = MathF.Floor(to.X), low = MathF.Ceiling(from.Y), high = MathF.Floor(to.Y);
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

    private static bool IsOutside(Vector2 from, Vector2 to, Vector2 place, float turn)
    {
        Vector2 side = to - from;
        return Cross(side, place - from) * turn < -Blur * (MathF.Abs(side.X) + MathF.Abs(side.Y));
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}
