namespace Corvane.Game.Combat;

/// <summary>How long and how far a limb stays on its target.</summary>
public sealed class PerPowerConfig
{
    public float BlendInDuration = 0.05f;
    public float ContactHoldDuration = 0.08f;
    public float BlendOutDuration = 0.08f;
    public float RotationWeight = 0.4f;

    /// <summary>The farthest it is pulled from where it struck, in metres.</summary>
    public float MaxReachDistance = 0.2f;

    public float TotalDuration => BlendInDuration + ContactHoldDuration + BlendOutDuration;
}
