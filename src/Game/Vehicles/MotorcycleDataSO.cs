using Corvane.Engine.Content;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Economy;

namespace Corvane.Game.Vehicles;

/// <summary>A vehicle to ride: what it costs, how it goes, sounds and looks. Metres, seconds and degrees; shares are of its full speed.</summary>
public sealed class MotorcycleDataSO : Asset
{
    public string displayName = "";
    public int price;
    public CurrencyType currency = CurrencyType.Gold;

    /// <summary>What stands in the street and is ridden; it carries a <see cref="MotorcycleRig"/>.</summary>
    public Template? vehicleTemplate;
    public VehicleKind vehicleKind = VehicleKind.Motorcycle;

    /// <summary>The mesh that its rider wears on his head.</summary>
    public string helmet = "";

    /// <summary>Sold for real money only, under this name.</summary>
    public string iapProductId = "";

    public SoundClip? startEngineClip;
    public SoundClip? idleEngineClip;
    public SoundClip? drivingEngineClip;
    public SoundClip? highEngineClip;
    public SoundClip? collisionCrashClip;
    public float idleToMediumStartSpeed = 2f;
    public float idleToMediumEndSpeed = 4f;
    public float mediumToHighStartSpeed = 9f;
    public float mediumToHighEndSpeed = 11f;
    public float idleEngineGain = 1f;
    public float mediumEngineGain = 0.43f;
    public float highEngineGain = 0.95f;
    public float minimumEnginePitch = 0.95f;
    public float maximumEnginePitch = 1.1f;

    public float forwardSpeed = 12f;
    public float reverseSpeed = 4f;
    public float acceleration = 8f;
    public float deceleration = 10f;
    public float turnSpeed = 100f;
    public float maximumHandleAngle = 25f;
    public float handleTurnSpeed = 120f;
    public float reverseEngageSpeed = 0.1f;
    public float gravity = 20f;
    public float groundedDownwardVelocity = 2f;

    /// <summary>The rider's hands: how hard he leans into a corner, in m/s².</summary>
    public float grip = 22f;
    public float smallestRadius = 1.8f;

    /// <summary>Seconds from straight on to full steering.</summary>
    public float ease = 0.07f;

    /// <summary>What it loses each second while it rolls.</summary>
    public float coast = 2.2f;

    /// <summary>How far a wall throws it back; 0 lets it stick there.</summary>
    public float bounce;

    public System.Numerics.Vector3 mountedControllerCenter = new(0f, 0.9f, 0f);
    public float mountedControllerRadius = 0.45f;
    public float mountedControllerHeight = 1.8f;
    public float mountedControllerSlopeLimit = 45f;
    public float mountedControllerStepOffset = 0.3f;

    public float manualDismountMaxSpeed = 0.2f;
    public float dismountSideOffset = 1.2f;
    [LayerMask] public int dismountObstructionMask = Layers.Closed | (1 << Layers.Prop);

    public float cameraDistanceOverride;
    public float cameraHeightOverride;
    public float cameraFieldOfViewOverride = 60f;
    public float cameraSpeedFieldOfViewBonus;
    public float cameraSpeedLookAhead;
    public bool reverseCameraEnabled = true;
    public float reverseCameraYawOffset = 180f;

    public float visualLeanAngle = 20f;
    public float visualPitchAngle = 4f;
    public float visualSuspensionAmount = 0.08f;
    public float visualSuspensionFrequency = 8f;
    public float visualResponseSpeed = 12f;
    public bool visualDustEnabled = true;
    public bool visualSkidEnabled = true;
    public bool visualLightsEnabled = true;
    public float visualDustSpeedThreshold = 0.2f;
    public float visualSkidSpeedThreshold = 0.35f;
    public float visualSkidBrakeThreshold = 0.7f;
    public float visualSteeringSkidThreshold = 0.7f;
    public float visualSkidTime = 0.45f;
    public float visualSkidWidth = 0.08f;
    public float visualImpactThreshold = 0.35f;
    public float visualImpactPulseDuration = 0.18f;
    [LayerMask] public int visualGroundMask = Layers.Ground;
    public float visualGroundRayDistance = 0.3f;

    public bool IsIapOnly => iapProductId.Length > 0;

    /// <summary>Whether it can be ridden and shown.</summary>
    public bool IsValid => vehicleTemplate != null;

    public VehicleVisualTuning CreateVisualTuning() => new()
    {
        maximumLeanDegrees = visualLeanAngle, maximumPitchDegrees = visualPitchAngle, bobAmplitude = visualSuspensionAmount, bobFrequency = visualSuspensionFrequency, responseSpeed = visualResponseSpeed,
        dustSpeedThreshold = visualDustEnabled ? visualDustSpeedThreshold : 1f, skidSpeedThreshold = visualSkidEnabled ? visualSkidSpeedThreshold : 1f, steeringSkidThreshold = visualSteeringSkidThreshold,
        skidTime = visualSkidTime, skidWidth = visualSkidWidth, impactThreshold = visualImpactThreshold, impactPulseDuration = visualImpactPulseDuration,
        groundMask = visualGroundMask, groundRayDistance = visualGroundRayDistance, lightsEnabled = visualLightsEnabled,
    };
}
