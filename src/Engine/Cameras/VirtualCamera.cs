using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Cameras;

/// <summary>
/// A shot. Of all shots that are switched on, the one with the highest priority is seen. It stands where its object is,
/// unless a <see cref="ThirdPersonStage"/> or an <see cref="AimStage"/> on the same object moves it.
/// </summary>
public sealed class VirtualCamera : Component
{
    public float FieldOfView { get; set; } = 60f;

    public float Near { get; set; } = SceneCamera.LeastNear;

    public float Far { get; set; } = 700f;

    public int Priority { get; set; }

    /// <summary>Seconds in which the picture goes over to this shot; 0 cuts.</summary>
    public float BlendTime { get; set; } = 0.5f;

    /// <summary>From so many metres on everything is soft; 0 where all is sharp.</summary>
    public float SoftBeyond { get; set; }

    /// <summary>Whether the picture cuts to whatever comes after it, however long that would take to fly to.</summary>
    public bool CutsAway { get; set; }

    /// <summary>Layers that aren't drawn while this shot is seen, one bit each.</summary>
    public int ExcludedLayers { get; set; }

    public Transform? Follow { get; set; }

    public Transform? LookAt { get; set; }

    /// <summary>Whether any part of the picture now comes from this shot.</summary>
    [NotAuthored]
    public bool IsLive { get; internal set; }

    protected internal override void OnEnable() => Host.Cameras.Add(this);

    protected internal override void OnDisable()
    {
        Host.Cameras.Remove(this);
        IsLive = false;
    }

    internal void Place()
    {
        ThirdPersonStage? follow = Get<ThirdPersonStage>() is { Enabled: true } stage ? stage : null;
        Transform? pivot = Follow is { Object.IsDestroyed: false } ? Follow : null;
        if (follow != null && pivot != null)
        {
            follow.Place(this, pivot);
        }

        if (Get<AimStage>() is { Enabled: true } aim && LookAt is { Object.IsDestroyed: false } target)
        {
            Vector3 point = target.PointToWorld(aim.Offset);
            Vector3 way = aim.KeepsParallel && follow != null && pivot != null ? Vector3.Transform(follow.WayTo(point, pivot), Maths.Turn(aim.Turn)) : point - Transform.Position;
            if (way.LengthSquared() > 1e-6f)
            {
                Transform.Rotation = Maths.Look(way);
            }
        }
    }
}
