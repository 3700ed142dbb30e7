namespace Corvane.Engine.Animation;

/// <summary>What a line of a clip can set.</summary>
public enum Channel
{
    Root,
    Hips,
    Turn,
    Chest,
    Head,
    Tumble,
    Grip,
    RightHand,
    LeftHand,
    RightFoot,
    LeftFoot,
}
