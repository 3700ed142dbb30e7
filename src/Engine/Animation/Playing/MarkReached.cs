namespace Corvane.Engine.Animation;

/// <summary>A mark of a clip that was just passed.</summary>
/// <param name="Weight">How much of the pose this clip makes; of two clips that blend only the heavier one's steps should sound.</param>
public readonly record struct MarkReached(ClipState State, MotionClip Clip, string Name, float Weight);
