using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>Turns the shot on its object towards what it looks at.</summary>
public sealed class AimStage : Component
{
    /// <summary>Where to look, in the target's own axes.</summary>
    public Vector3 Offset { get; set; }
}
