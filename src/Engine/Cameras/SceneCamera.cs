using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Cameras;

/// <summary>A lens at its object's place. It can tell where things are in the picture also while it is switched off.</summary>
public sealed class SceneCamera : Component
{
    /// <summary>However near a wall is asked to be drawn: closer than this the depth of everything else would suffer.</summary>
    public const float LeastNear = 0.1f;

    /// <summary>Vertical, in degrees.</summary>
    public float FieldOfView { get; set; } = 60f;

    public float Near { get; set; } = LeastNear;

    public float Far { get; set; } = 700f;

    /// <summary>The layers it draws, one bit each.</summary>
    public int Layers { get; set; } = -1;

    /// <summary>Layers that the shots now shown leave out.</summary>
    [NotAuthored]
    public int HiddenLayers { get; internal set; }

    /// <summary>Moves the picture, never the camera: shakes come in here.</summary>
    [NotAuthored]
    public Vector3 Push { get; set; }

    /// <summary>Degrees the picture is tilted beside the camera's own pose.</summary>
    [NotAuthored]
    public float Roll { get; set; }

    public CameraView View => new(
        Transform.Position + Transform.DirectionToWorld(Push),
        Roll == 0f ? Transform.Rotation : Transform.Rotation * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, Roll * Maths.DegreesToRadians),
        Math.Clamp(FieldOfView, 1f, 170f), MathF.Max(LeastNear, Near), MathF.Max(MathF.Max(LeastNear, Near) + 1f, Far));

    /// <summary>Where a place is in the window: pixels from its lower left corner, and metres before the lens, negative behind it.</summary>
    public Vector3 WorldToWindow(Vector3 place)
    {
        Vector2 size = Host.Cameras.WindowSize;
        Vector3 share = WorldToShare(place);
        return new Vector3(share.X * size.X, share.Y * size.Y, share.Z);
    }

    /// <summary>As above, from 0 to 1 across the picture.</summary>
    public Vector3 WorldToShare(Vector3 place) => View.ToShare(place, Aspect);

    /// <summary>The place behind a pixel, so many metres before the lens.</summary>
    public Vector3 WindowToWorld(Vector2 pixel, float depth)
    {
        Vector2 size = Vector2.Max(Vector2.One, Host.Cameras.WindowSize);
        return View.FromShare(pixel / size, depth, Aspect);
    }

    /// <summary>The picture's six sides, each facing inward: left, right, lower, upper, near, far.</summary>
    public void Planes(Span<Plane> sides) => View.Planes(Aspect, sides);

    private float Aspect => Host.Cameras.WindowSize is { X: > 0f, Y: > 0f } size ? size.X / size.Y : 16f / 9f;
}
