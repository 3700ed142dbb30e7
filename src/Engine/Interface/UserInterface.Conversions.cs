using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Interface;

public sealed partial class UserInterface
{
    /// <summary>A point of the world on the screen; z is its depth in metres, below 0 behind the camera, where the point lies mirrored.</summary>
    public Vector3 ToScreen(Vector3 world) => _host.Cameras.Main is { } camera ? ToScreen(world, camera.View) : new Vector3(ScreenSize * 0.5f, -1f);

    /// <summary>The same through another camera, also one that is off.</summary>
    public Vector3 ToScreen(Vector3 world, in CameraView view)
    {
        Vector3 share = view.ToShare(world, ScreenSize.X / ScreenSize.Y);
        return new Vector3(share.X * ScreenSize.X, share.Y * ScreenSize.Y, share.Z);
    }

    /// <summary>The point of the world that lies so many metres behind a point of the screen.</summary>
    public Vector3 ToWorld(Vector2 point, float depth) => _host.Cameras.Main is { } camera ? ToWorld(point, depth, camera.View) : Vector3.Zero;

    public Vector3 ToWorld(Vector2 point, float depth, in CameraView view) => view.FromShare(point / ScreenSize, depth, ScreenSize.X / ScreenSize.Y);
}
