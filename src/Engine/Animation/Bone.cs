namespace Corvane.Engine.Animation;

/// <summary>
/// The bones of everybody, in the order of every pose and every mesh; parents come before their children.
/// A model may hang further bones (hair, skirts, straps) behind the last one.
/// </summary>
public enum Bone
{
    Hips, Spine, Chest, Neck, Head,
    LeftShoulder, LeftUpperArm, LeftLowerArm, LeftHand, LeftFingers, LeftFingerTips, LeftThumb,
    RightShoulder, RightUpperArm, RightLowerArm, RightHand, RightFingers, RightFingerTips, RightThumb,
    LeftUpperLeg, LeftLowerLeg, LeftFoot, LeftToes,
    RightUpperLeg, RightLowerLeg, RightFoot, RightToes,
}
