using Corvane.Game.Core;

namespace Corvane.Game.Vehicles;

/// <summary>How a ridden vehicle leans, bobs, raises dust and leaves marks. Speeds are shares of its full speed.</summary>
public record struct VehicleVisualTuning()
{
    public float maximumLeanDegrees = 8f;
    public float maximumPitchDegrees = 3f;
    public float bobAmplitude = 0.025f;
    public float bobFrequency = 8f;
    public float responseSpeed = 12f;
    public float dustSpeedThreshold = 0.2f;
    public float skidSpeedThreshold = 0.35f;
    public float steeringSkidThreshold = 0.7f;
    public float skidTime = 0.45f;
    public float skidWidth = 0.08f;
    public float impactThreshold = 0.35f;
    public float impactPulseDuration = 0.18f;
    public int groundMask = Layers.Ground;
    public float groundRayDistance = 0.3f;
    public bool lightsEnabled = true;
}
