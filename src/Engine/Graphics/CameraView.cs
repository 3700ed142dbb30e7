using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>From where and how the world is seen: a pose and a lens. The vertical field of view is in degrees.</summary>
public readonly record struct CameraView(Vector3 Position, Quaternion Rotation, float FieldOfView = 52f, float Near = 0.15f, float Far = 700f)
{
    public static CameraView Looking(Vector3 from, Vector3 at, float fieldOfView = 52f) => new(from, Maths.Look(at - from), fieldOfView);

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    /// <summary>From the left-handed world to the left-handed space of the camera.</summary>
    public Matrix4x4 ToCamera => Matrix4x4.CreateTranslation(-Position) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(Rotation));

    /// <summary>From the space of the camera to the cube that the graphics card draws, −1 to 1 in depth; nothing needs mirroring.</summary>
    public Matrix4x4 ToCube(float aspect)
    {
        float high = 1f / MathF.Tan(FieldOfView * Maths.DegreesToRadians * 0.5f);
        return new Matrix4x4(
            high / aspect, 0f, 0f, 0f,
            0f, high, 0f, 0f,
            0f, 0f, (Far + Near) / (Far - Near), 1f,
            0f, 0f, -2f * Far * Near / (Far - Near), 0f);
    }

    /// <summary>Where a place is in the picture, from 0 to 1 from the lower left, and its metres before the lens, negative behind it.</summary>
    public Vector3 ToShare(Vector3 place, float aspect)
    {
        Vector3 at = Vector3.Transform(place, ToCamera);
        float high = MathF.Tan(FieldOfView * Maths.DegreesToRadians * 0.5f);
        float depth = MathF.Abs(at.Z) < 1e-5f ? MathF.CopySign(1e-5f, at.Z) : at.Z;
        return new Vector3(0.5f + 0.5f * at.X / (depth * high * aspect), 0.5f + 0.5f * at.Y / (depth * high), at.Z);
    }

    /// <summary>The place at a point of the picture, so many metres before the lens.</summary>
    public Vector3 FromShare(Vector2 share, float depth, float aspect)
    {
        float high = MathF.Tan(FieldOfView * Maths.DegreesToRadians * 0.5f) * depth;
        return Position + Vector3.Transform(new Vector3((share.X * 2f - 1f) * high * aspect, (share.Y * 2f - 1f) * high, depth), Rotation);
    }

    /// <summary>The picture's six sides, each facing inward: left, right, lower, upper, near, far.</summary>
    public void Planes(float aspect, Span<Plane> sides)
    {
        float high = MathF.Tan(FieldOfView * Maths.DegreesToRadians * 0.5f), wide = high * aspect;
        sides[0] = Side(new Vector3(1f, 0f, wide), Position);
        sides[1] = Side(new Vector3(-1f, 0f, wide), Position);
        sides[2] = Side(new Vector3(0f, 1f, high), Position);
        sides[3] = Side(new Vector3(0f, -1f, high), Position);
        sides[4] = Side(Vector3.UnitZ, Position + Forward * Near);
        sides[5] = Side(-Vector3.UnitZ, Position + Forward * Far);
    }

    private Plane Side(Vector3 inward, Vector3 through)
    {
        Vector3 normal = Vector3.Normalize(Vector3.Transform(inward, Rotation));
        return new Plane(normal, -Vector3.Dot(normal, through));
    }
}
