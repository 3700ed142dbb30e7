using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Vehicles;

/// <summary>Marks on a vehicle where its rider sits and holds on, and what steers and rolls.</summary>
public sealed class MotorcycleRig : Component
{
    /// <summary>The middle between the rider's hip joints.</summary>
    [MustBeSet] public Transform? playerSittingPosition;

    /// <summary>The wrists, facing along the hands with their thumbs up.</summary>
    [MustBeSet] public Transform? leftHandGrip, rightHandGrip;

    /// <summary>The ankles, facing along the feet.</summary>
    [MustBeSet] public Transform? leftFootrest, rightFootrest;

    public float handIkWeight = 1f;
    public float footIkWeight = 0.5f;

    /// <summary>How far he bends towards the grips.</summary>
    public float maximumTorsoLeanAngle = 40f;

    /// <summary>How far elbows and knees point outward.</summary>
    public float elbowAngle = 25f, kneeAngle = 10f;

    [MustBeSet] public Transform? handlePivot;
    [MustBeSet] public Transform? frontSteeringPivot;

    /// <summary>Their x points to the vehicle's left, so that less means forward.</summary>
    [MustBeSet] public Transform? frontWheelPivot, rearWheelPivot;

    private MeshRenderer? _body;

    /// <summary>What the rest of it hangs on.</summary>
    public MeshRenderer? Body => _body ??= Object.GetBelow<MeshRenderer>(true);

    public bool HasRequiredReferences => playerSittingPosition != null && leftHandGrip != null && rightHandGrip != null && leftFootrest != null && rightFootrest != null
        && handlePivot != null && frontSteeringPivot != null && frontWheelPivot != null && rearWheelPivot != null;

    public float GetFrontWheelRadius() => GetWheelRadius(frontWheelPivot);

    public float GetRearWheelRadius() => GetWheelRadius(rearWheelPivot);

    private static float GetWheelRadius(Transform? pivot) => pivot?.Object.GetBelow<Renderer>(true)?.LocalBounds.Size.Y * 0.5f ?? 0f;
}
