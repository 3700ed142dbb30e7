using System.Numerics;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    /// <summary>From the world to the view of the main camera, as it was placed last; the drawing library's own depth doesn't matter.</summary>
    public Matrix4x4 WorldToView { get; set; } = Matrix4x4.Identity;

    /// <summary>A point of the world on the screen; z is its depth in metres, below 0 behind the camera.</summary>
    public Vector3 ToScreen(Vector3 world) => ToScreen(world, WorldToView);

    /// <summary>The same through another camera, also one that is off.</summary>
    public Vector3 ToScreen(Vector3 world, in Matrix4x4 worldToView)
    {
        Vector4 seen = Vector4.Transform(new Vector4(world, 1f), worldToView);
        float depth = MathF.Abs(seen.W) < 1e-5f ? 1e-5f : seen.W;

        // Behind the camera the projection turns around; markers need the side on which the point really lies.
        Vector2 share = new Vector2(seen.X, seen.Y) / MathF.Abs(depth);
        return new Vector3((share + Vector2.One) * 0.5f * ScreenSize, depth);
    }

    /// <summary>The point of the world that lies at a depth in metres behind a point of the screen.</summary>
    public Vector3 ToWorld(Vector2 point, float depth) => ToWorld(point, depth, WorldToView);

    public Vector3 ToWorld(Vector2 point, float depth, in Matrix4x4 worldToView)
    {
        if (!Matrix4x4.Invert(worldToView, out Matrix4x4 viewToWorld))
        {
            return Vector3.Zero;
        }

        // Two points on the line of sight give the line; the depth says how far along it.
        Vector2 share = point / ScreenSize * 2f - Vector2.One;
        Vector3 near = Through(0.1f);
        Vector3 far = Through(0.9f);
        float nearDepth = ToScreen(near, worldToView).Z;
        float farDepth = ToScreen(far, worldToView).Z;
        return near + (far - near) * ((depth - nearDepth) / (farDepth - nearDepth));

        Vector3 Through(float z)
        {
            Vector4 at = Vector4.Transform(new Vector4(share, z, 1f), viewToWorld);
            return new Vector3(at.X, at.Y, at.Z) / at.W;
        }
    }
}
