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

    /// <summary>How much of the shoulder and of the lag is left, 0 to 1: on its way in the camera comes straight to the pivot.</summary>
    public float Looseness { get; set; } = 1f;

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

    internal Vector3 Place(VirtualCamera shot, Transform pivot)
    {
        Vector3 beside = Beside(pivot) * Looseness;
        shot.Transform.Place(pivot.Position + beside + Away(pivot) * Distance, pivot.Rotation);
        return beside;
    }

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
