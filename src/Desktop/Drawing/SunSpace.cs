using System.Numerics;

namespace Corvane.Desktop.Drawing;

/// <summary>The world as the sun sees it: metres to the right and up, and the depth from 0 to 1.</summary>
public readonly struct SunSpace
{
    public SunSpace(Vector3 middle, Vector3 toSun)
    {
        Middle = middle;
        ToSun = toSun;
        Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, -toSun)), up = Vector3.Cross(-toSun, right), away = -toSun / StillShadows.Range;
        FromWorld = new Matrix4x4(
            right.X, up.X, away.X, 0f,
            right.Y, up.Y, away.Y, 0f,
            right.Z, up.Z, away.Z, 0f,
            0f, 0f, 0.5f - Vector3.Dot(middle, away), 1f);
        Vector3 at = Vector3.Transform(middle, FromWorld);
        MiddleInSun = new Vector2(at.X, at.Y);
    }

    public Vector3 Middle { get; }

    public Vector3 ToSun { get; }

    public Vector2 MiddleInSun { get; }

    public Matrix4x4 FromWorld { get; }

    /// <summary>From the world to the cube of a map that shows a square.</summary>
    public Matrix4x4 ToCube(Vector2 middle, float half) => FromWorld * new Matrix4x4(
        1f / half, 0f, 0f, 0f,
        0f, 1f / half, 0f, 0f,
        0f, 0f, 2f, 0f,
        -middle.X / half, -middle.Y / half, -1f, 1f);

    /// <summary>From metres in this space to the texels of a square of a map: two scales and two offsets.</summary>
    public static Vector4 ToTexels(Vector2 middle, float half, int size, int left, int bottom)
    {
        float scale = size / (2f * half);
        return new Vector4(scale, scale, left + size / 2f - middle.X * scale, bottom + size / 2f - middle.Y * scale);
    }
}
