using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>How much of a triangle the sun reaches past all that never moves.</summary>
internal enum Sunlight : byte
{
    /// <summary>Nobody has looked yet.</summary>
    Unknown,

    /// <summary>Only the map of shadows can tell, for every pixel.</summary>
    Some,
    All,
    None,
}

/// <summary>
/// A copy of the still shadows around the player in the game's own memory. Most triangles of a street lie wholly in the sun or
/// wholly in the shade: where no graphics card does the painting, nothing is quicker than not to ask the map for their pixels.
/// </summary>
internal sealed unsafe class SunnyPlaces
{
    private const int DepthPart = 0x1902, UnsignedShort = 0x1403, Strips = 8;

    /// <summary>The steps of a depth, and how much nearer to the sun a surface counts than it is; the shaders say the same.</summary>
    private const float Steps = ushort.MaxValue, Bias = 0.00008f * Steps;

    /// <summary>So many points around a triangle count too, because its edges mix with them. Where depth grows by more steps from point to point, the sun only grazes it.</summary>
    private const float Around = 0.7f, Steepest = 30f;

    private static readonly delegate* unmanaged<int, int, int, int, int, int, void*, void> s_read =
        (delegate* unmanaged<int, int, int, int, int, int, void*, void>)SystemLibrary.Find(SystemLibrary.Graphics, "glReadPixels");

    private static int s_lastVersion;

    private ushort[] _depths = [];
    private Matrix4x4 _toTexels;
    private int _size, _copied;

    /// <summary>Which shadows these are; 0 while they aren't known.</summary>
    public int Version { get; private set; }

    /// <summary>Another map is shown now.</summary>
    public void Forget() => (Version, _copied) = (0, 0);

    /// <summary>Copies the next strip of the fine square.</summary>
    public void Copy(Target map, int size, in SunSpace space)
    {
        if (Version != 0 || s_read == null)
        {
            return;
        }

        if (_depths.Length != size * size)
        {
            _depths = new ushort[size * size];
        }

        int rows = Math.Min(size / Strips, size - _copied);
        map.Use();
        fixed (ushort* to = &_depths[_copied * size])
        {
            s_read(0, _copied, size, rows, DepthPart, UnsignedShort, to);
        }

        _copied += rows;
        if (_copied >= size)
        {
            Vector4 texels = SunSpace.ToTexels(space.MiddleInSun, StillShadows.FineHalf, size, 0, 0);
            Show(_depths, size, space.FromWorld * Matrix4x4.CreateScale(texels.X, texels.Y, Steps) * Matrix4x4.CreateTranslation(texels.Z, texels.W, 0f));
        }
    }

    /// <param name="depths">Of a square with so many points along a side.</param>
    /// <param name="toTexels">From the world to its points, and to the steps of its depths.</param>
    internal void Show(ushort[] depths, int size, in Matrix4x4 toTexels) => (_depths, _size, _toTexels, Version) = (depths, size, toTexels, ++s_lastVersion);

    /// <summary>Looks at all points of a triangle. On any thread.</summary>
    /// <param name="left">How many points may still be looked at in this picture.</param>
    public Sunlight Find(Vector3 a, Vector3 b, Vector3 c, ref int left)
    {
        if (left <= 0)
        {
            return Sunlight.Unknown;
        }

        (a, b, c) = (Vector3.Transform(a, _toTexels), Vector3.Transform(b, _toTexels), Vector3.Transform(c, _toTexels));
        Vector3 least = Vector3.Min(a, Vector3.Min(b, c)), most = Vector3.Max(a, Vector3.Max(b, c)), ab = b - a, ac = c - a;
        float area = ab.X * ac.Y - ab.Y * ac.X;
        if (least.X < 3f || least.Y < 3f || most.X > _size - 3f || most.Y > _size - 3f || MathF.Abs(area) < 0.01f)
        {
            return Sunlight.Some;
        }

        float growX = (ab.Z * ac.Y - ac.Z * ab.Y) / area, growY = (ac.Z * ab.X - ab.Z * ac.X) / area, steep = MathF.Abs(growX) + MathF.Abs(growY);
        if (steep > Steepest)
        {
            return Sunlight.Some;
        }

        bool isSunny = true, isShady = true;
        int points = 0;
        for (int y = (int)(least.Y - Around), last = (int)(most.Y + Around); y <= last && (isSunny || isShady); y++)
        {
            float from = least.X - Around, to = most.X + Around, middle = y + 0.5f;
            Cut(a, b, area, middle, ref from, ref to);
            Cut(b, c, area, middle, ref from, ref to);
            Cut(c, a, area, middle, ref from, ref to);
            int first = (int)MathF.Ceiling(from - 0.5f), count = (int)MathF.Floor(to - 0.5f) - first + 1;
            if (count <= 0)
            {
                continue;
            }

            float depth = a.Z + (first + 0.5f - a.X) * growX + (middle - a.Y) * growY - Bias;
            points += count;
            foreach (ushort nearest in _depths.AsSpan(y * _size + first, count))
            {
                isSunny &= nearest >= depth;
                isShady &= nearest < depth - steep;
                depth += growX;
            }
        }

        left -= points;
        return points == 0 || isSunny == isShady ? Sunlight.Some : isSunny ? Sunlight.All : Sunlight.None;
    }

    /// <summary>Leaves of a row what lies on the triangle's side of an edge, or close to it.</summary>
    private static void Cut(Vector3 a, Vector3 b, float area, float y, ref float from, ref float to)
    {
        float x = area > 0f ? a.Y - b.Y : b.Y - a.Y, up = area > 0f ? b.X - a.X : a.X - b.X;
        float rest = (y - a.Y) * up + Around * MathF.Sqrt(x * x + up * up);
        if (MathF.Abs(x) < 1e-4f)
        {
            to = rest < 0f ? from - 1f : to;
        }
        else if (x > 0f)
        {
            from = MathF.Max(from, a.X - rest / x);
        }
        else
        {
            to = MathF.Min(to, a.X - rest / x);
        }
    }
}
