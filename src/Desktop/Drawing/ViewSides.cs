using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>The four sides of what a lens shows, with room for a lens that turns a little: what is found stays right for some frames.</summary>
internal readonly struct ViewSides
{
    /// <summary>How far the lens may turn, in radians.</summary>
    public const float Room = 0.1f;

    private readonly CameraView _camera;
    private readonly float _aspect;
    private readonly Vector4 _x, _y, _z;

    public ViewSides(in CameraView camera, float aspect)
    {
        (_camera, _aspect) = (camera, aspect);
        Span<Plane> sides = stackalloc Plane[6];
        camera.Planes(aspect, sides);
        _x = new Vector4(sides[0].Normal.X, sides[1].Normal.X, sides[2].Normal.X, sides[3].Normal.X);
        _y = new Vector4(sides[0].Normal.Y, sides[1].Normal.Y, sides[2].Normal.Y, sides[3].Normal.Y);
        _z = new Vector4(sides[0].Normal.Z, sides[1].Normal.Z, sides[2].Normal.Z, sides[3].Normal.Z);
    }

    public Vector3 Eye => _camera.Position;

    /// <summary>Whether what was found with this still holds for another view, apart from the way that the eye has gone.</summary>
    public bool Covers(in ViewSides other)
    {
        float turned = 2f * MathF.Acos(MathF.Min(1f, MathF.Abs(Quaternion.Dot(_camera.Rotation, other._camera.Rotation))));
        return _aspect == other._aspect && turned + MathF.Max(1f, _aspect) * 0.5f * Maths.DegreesToRadians * MathF.Abs(_camera.FieldOfView - other._camera.FieldOfView) < Room;
    }

    /// <summary>Whether a ball may be seen.</summary>
    /// <param name="way">To its middle from the eye, and how long that is.</param>
    public bool MaySee(Vector3 way, float length, float radius) =>
        Vector4.GreaterThanAll(_x * way.X + _y * way.Y + _z * way.Z, new Vector4(-radius - Room * length));
}
