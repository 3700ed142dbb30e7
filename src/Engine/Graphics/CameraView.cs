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
}
