using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>Holds the shot on its object behind a pivot that the player turns.</summary>
public sealed class ThirdPersonStage : Component
{
    private const float BackShare = 5f, Jump = 5f, Rest = 0.01f;

    private Vector3 _followed, _lastPivot;
    private Transform? _pivot;

    /// <summary>Metres between the camera and the pivot's shoulder.</summary>
    public float Distance { get; set; } = 5f;

    /// <summary>How far the camera is raised for every five metres it stands back.</summary>
    public float ArmLength { get; set; } = 1f;

    /// <summary>Turned by the pivot's yaw only.</summary>
    public Vector3 ShoulderOffset { get; set; }

    /// <summary>Seconds in which 99 % of a lag is made up, for each axis of the camera.</summary>
    public Vector3 Damping { get; set; }

    /// <summary>Takes the camera to its place at once in the next frame.</summary>
    public void Snap() => _pivot = null;

    protected internal override void OnDisable() => Snap();

    internal void Place(VirtualCamera shot, Transform pivot)
    {
        Vector3 at = pivot.Position;
        if (_pivot != pivot || Vector3.Distance(at, _lastPivot) > Jump)
        {
            _followed = at;
        }

        (_pivot, _lastPivot) = (pivot, at);
        Quaternion facing = pivot.Rotation, back = Quaternion.Conjugate(facing);
        Vector3 gap = Vector3.Transform(at - _followed, back);
        gap *= new Vector3(Share(Damping.X), Share(Damping.Y), Share(Damping.Z));
        _followed += Vector3.Transform(gap, facing);

        Vector3 forward = pivot.Forward;
        Vector3 shoulder = Vector3.Transform(ShoulderOffset, Maths.Turn(Maths.Yaw(forward)));
        Vector3 away = Maths.Normalize(Vector3.UnitY * ArmLength - forward * BackShare);
        shot.Transform.Place(_followed + shoulder + away * Distance, facing);
    }

    private float Share(float seconds) => seconds <= 0f ? 1f : 1f - MathF.Pow(Rest, Time.FrameTime / seconds);
}
