using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// The one skeleton: where each joint stands in the rest pose of a person 1.75 m tall, arms 45° out, thumbs forward.
/// In the rest pose every bone's axes are the body's axes, so a foot's +Z is its toe direction.
/// People differ only by the lengths between the joints.
/// </summary>
public static class Skeleton
{
    public const int BoneCount = (int)Bone.RightToes + 1;

    /// <summary>The height that all lengths here belong to.</summary>
    public const float Height = 1.75f;

    /// <summary>How far the ankle stands above the sole.</summary>
    public const float AnkleHeight = 0.079f;

    private static readonly int[] s_parents =
    [
        -1, (int)Bone.Hips, (int)Bone.Spine, (int)Bone.Chest, (int)Bone.Neck,
        (int)Bone.Chest, (int)Bone.LeftShoulder, (int)Bone.LeftUpperArm, (int)Bone.LeftLowerArm, (int)Bone.LeftHand, (int)Bone.LeftFingers, (int)Bone.LeftHand,
        (int)Bone.Chest, (int)Bone.RightShoulder, (int)Bone.RightUpperArm, (int)Bone.RightLowerArm, (int)Bone.RightHand, (int)Bone.RightFingers, (int)Bone.RightHand,
        (int)Bone.Hips, (int)Bone.LeftUpperLeg, (int)Bone.LeftLowerLeg, (int)Bone.LeftFoot,
        (int)Bone.Hips, (int)Bone.RightUpperLeg, (int)Bone.RightLowerLeg, (int)Bone.RightFoot,
    ];

    private static readonly Vector3[] s_joints = BuildJoints();

    /// <summary>The number of each bone's parent; -1 for the hips.</summary>
    public static ReadOnlySpan<int> Parents => s_parents;

    /// <summary>The joints in the rest pose, in metres above the ground between the feet.</summary>
    public static ReadOnlySpan<Vector3> Joints => s_joints;

    private static Vector3[] BuildJoints()
    {
        var joints = new Vector3[BoneCount];
        joints[(int)Bone.Hips] = new(0f, 0.924f, 0f);
        joints[(int)Bone.Spine] = new(0f, 1.052f, 0f);
        joints[(int)Bone.Chest] = new(0f, 1.209f, 0f);
        joints[(int)Bone.Neck] = new(0f, 1.440f, -0.016f);
        joints[(int)Bone.Head] = new(0f, 1.508f, -0.004f);

        Vector3 along = Vector3.Normalize(new(0.66f, -0.74f, 0.13f));
        Vector3 thumb = Vector3.Normalize(Vector3.UnitZ - along * along.Z);
        Vector3 upperArm = new(0.165f, 1.374f, -0.012f);
        Vector3 lowerArm = upperArm + 0.280f * Vector3.Normalize(new(0.70f, -0.714f, 0f));
        Vector3 hand = lowerArm + 0.251f * along;
        Place(joints, Bone.RightShoulder, Bone.LeftShoulder,
            [new(0.030f, 1.392f, -0.010f), upperArm, lowerArm, hand, hand + 0.087f * along, hand + 0.128f * along, hand + 0.034f * along + 0.038f * thumb]);
        Place(joints, Bone.RightUpperLeg, Bone.LeftUpperLeg,
            [new(0.086f, 0.924f, 0f), new(0.088f, 0.492f, 0.008f), new(0.090f, 0.079f, -0.018f), new(0.102f, 0.022f, 0.100f)]);
        return joints;
    }

    private static void Place(Vector3[] joints, Bone right, Bone left, ReadOnlySpan<Vector3> places)
    {
        for (int i = 0; i < places.Length; i++)
        {
            joints[(int)right + i] = places[i];
            joints[(int)left + i] = places[i] with { X = -places[i].X };
        }
    }
}
