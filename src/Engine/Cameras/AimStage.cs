using System.Numerics;

namespace Corvane.Engine.Cameras;

/// <summary>Turns the shot on its object towards what it looks at.</summary>
public sealed class AimStage : Component
{
    /// <summary>Where to look, in the target's own axes.</summary>
    public Vector3 Offset { get; set; }

    /// <summary>Looks beside the target by as much as the third-person stage stands beside its pivot: shoulder, lag and walls never turn the picture.</summary>
    public bool KeepsParallel { get; set; }

    /// <summary>So many degrees to the right of that the picture is turned.</summary>
    public float Turn { get; set; }
}
