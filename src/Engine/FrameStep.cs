namespace Corvane.Engine;

/// <summary>The order of one frame, for the engine rooms that take part in it.</summary>
public enum FrameStep
{
    Input,
    /// <summary>Once for each fixed step, after the components' own; physics moves, then tells who touched whom.</summary>
    Fixed,
    Navigation,
    Animation,
    Tweens,
    Solvers,
    /// <summary>After all late steps: the camera is placed last.</summary>
    Cameras,
    EndOfFrame,
}
