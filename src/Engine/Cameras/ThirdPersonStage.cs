using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>Holds the shot on its object behind a pivot that the player turns.</summary>
public sealed class ThirdPersonStage : Component
{
    private const float BackShare = 5f, Jump = 5f, Rest = 0.01f;

    private Vector3 _followed, _lastPivot;
    private Transform? _pivot;
    private long _frame = -1;

    /// <summary>Metres between the camera and the pivot's shoulder.</summary>
    public float Distance { get; set; } = 5f;

    /// <summary>How far the camera is raised for every five metres it stands back.</summary>
    public float ArmLength { get; set; } = 1f;

    /// <summary>Turned by the pivot's yaw only.</summary>
    public Vector3 ShoulderOffset { get; set; }

    /// <summary>How much of the shoulder and of the lag there is room for, 0 to 1.</summary>
    public float SideShare { get; set; } = 1f;

    /// <summary>By how much the camera keeps away from a wall beside it.</summary>
    public Vector3 Shift { get; set; }

    /// <summary>Metres that a camera which is pushed in stands higher, to look over the shoulder instead of into the neck.</summary>
    public float Lift { get; set; }

    /// <summary>What <see cref="Distance"/> would be in the open: a camera that is pushed in goes on looking the same way. 0 takes the distance itself.</summary>
    public float OpenDistance { get; set; }

    /// <summary>Seconds in which 99 % of a lag is made up, for each axis of the camera.</summary>
    public Vector3 Damping { get; set; }

    /// <summary>Takes the camera to its place at once in the next frame.</summary>
    public void Snap() => _pivot = null;

    protected internal override void OnDisable() => Snap();

    /// <summary>From the pivot to the start of the arm in this frame, if there were room: the shoulder, and by how much the camera lags behind.</summary>
    public Vector3 Beside(Transform pivot)
    {
        Follow(pivot);
        return _followed - pivot.Position + Vector3.Transform(ShoulderOffset, Maths.Turn(Maths.Yaw(pivot.Forward)));
    }

    /// <summary>The direction from the arm's start to the camera.</summary>
    public Vector3 Away(Transform pivot) => Maths.Normalize(Vector3.UnitY * ArmLength - pivot.Forward * BackShare);

    /// <summary>Where the camera stands. One that is pushed in comes nearer to the middle too, so that who is followed stays where he is in the picture.</summary>
    public Vector3 PlaceBehind(Transform pivot)
    {
        float share = OpenDistance > 0f ? Maths.Clamp01(Distance / OpenDistance) : 1f;
        return pivot.Position + (Beside(pivot) * SideShare + Shift) * share + Vector3.UnitY * Lift + Away(pivot) * Distance;
    }

    internal void Place(VirtualCamera shot, Transform pivot) => shot.Transform.Place(PlaceBehind(pivot), pivot.Rotation);

    /// <summary>The way from the camera, if nothing pushed it in, to a point beside the pivot by as much as the camera.</summary>
    internal Vector3 WayTo(Vector3 point, Transform pivot) =>
        point - pivot.Position - Away(pivot) * (OpenDistance > 0f ? OpenDistance : Distance);

    /// <summary>Goes after the pivot once a frame, however often the place is asked for.</summary>
    private void Follow(Transform pivot)
    {
        Vector3 at = pivot.Position;
        if (_pivot != pivot || Vector3.Distance(at, _lastPivot) > Jump)
        {
            _followed = at;
        }
        else if (_frame == Time.FrameNumber)
        {
            return;
        }

        (_pivot, _lastPivot, _frame) = (pivot, at, Time.FrameNumber);
        Quaternion facing = pivot.Rotation, back = Quaternion.Conjugate(facing);
        Vector3 gap = Vector3.Transform(at - _followed, back);
        gap *= new Vector3(Share(Damping.X), Share(Damping.Y), Share(Damping.Z));
        _followed += Vector3.Transform(gap, facing);
    }

    private float Share(float seconds) => seconds <= 0f ? 1f : 1f - MathF.Pow(Rest, Time.FrameTime / seconds);
}
