using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Physics;

/// <summary>Of which parts a falling body consists, and how far its joints give way.</summary>
internal static class RagdollBuild
{
    public const int Pelvis = 0, Belly = 1, Chest = 2, Head = 3, LeftUpperArm = 4, LeftForearm = 5, RightUpperArm = 6, RightForearm = 7,
        LeftThigh = 8, LeftShin = 9, LeftFoot = 10, RightThigh = 11, RightShin = 12, RightFoot = 13, Count = 14;

    /// <summary>A part of the body: a line with a thickness. Limbs lie along +Z of their own axes, with the way their joint points as +Y; all others have the axes of their bone.</summary>
    /// <param name="From">One end of the line from its joint, at the skeleton's height; for limbs only Z.</param>
    public readonly record struct Part(Bone Bone, int Parent, float Mass, float Radius, Vector3 From, Vector3 To);

    /// <summary>How a part may stand against the one it hangs on: turned from the middle of its range by so many degrees about each of its own axes.</summary>
    /// <param name="Strength">Newton metres for each radian that its muscles are away from where they want it.</param>
    public readonly record struct Joint(Quaternion Middle, Vector3 Reach, float Strength);

    /// <summary>Parts of one body that would show if they went through each other.</summary>
    private static readonly (int First, int Second)[] s_pairs =
    [
        (LeftThigh, RightThigh), (LeftShin, RightShin), (LeftShin, RightThigh), (RightShin, LeftThigh), (LeftFoot, RightShin), (RightFoot, LeftShin),
        (LeftForearm, Chest), (RightForearm, Chest), (LeftForearm, Belly), (RightForearm, Belly), (LeftForearm, Head), (RightForearm, Head),
        (LeftThigh, Chest), (RightThigh, Chest), (LeftForearm, RightForearm),
    ];

    private static readonly Part[] s_parts =
    [
        new(Bone.Hips, -1, 12f, 0.112f, new(-0.07f, 0.01f, 0f), new(0.07f, 0.01f, 0f)),
        new(Bone.Spine, Pelvis, 9f, 0.105f, new(-0.045f, 0.075f, 0f), new(0.045f, 0.075f, 0f)),
        new(Bone.Chest, Belly, 18f, 0.112f, new(-0.085f, 0.115f, -0.005f), new(0.085f, 0.115f, -0.005f)),
        new(Bone.Head, Chest, 5f, 0.095f, new(0f, 0.135f, 0.014f), new(0f, 0.185f, 0.014f)),
        new(Bone.LeftUpperArm, Chest, 2.4f, 0.048f, new(0f, 0f, 0.02f), new(0f, 0f, 0.27f)),
        new(Bone.LeftLowerArm, LeftUpperArm, 2.2f, 0.036f, new(0f, 0f, 0.01f), new(0f, 0f, 0.34f)),
        new(Bone.RightUpperArm, Chest, 2.4f, 0.048f, new(0f, 0f, 0.02f), new(0f, 0f, 0.27f)),
        new(Bone.RightLowerArm, RightUpperArm, 2.2f, 0.036f, new(0f, 0f, 0.01f), new(0f, 0f, 0.34f)),
        new(Bone.LeftUpperLeg, Pelvis, 8f, 0.075f, new(0f, 0f, 0.05f), new(0f, 0f, 0.41f)),
        new(Bone.LeftLowerLeg, LeftThigh, 4f, 0.055f, new(0f, 0f, 0.01f), new(0f, 0f, 0.39f)),
        new(Bone.LeftFoot, LeftShin, 1.6f, 0.036f, new(0f, -0.043f, -0.03f), new(-0.012f, -0.043f, 0.17f)),
        new(Bone.RightUpperLeg, Pelvis, 8f, 0.075f, new(0f, 0f, 0.05f), new(0f, 0f, 0.41f)),
        new(Bone.RightLowerLeg, RightThigh, 4f, 0.055f, new(0f, 0f, 0.01f), new(0f, 0f, 0.39f)),
        new(Bone.RightFoot, RightShin, 1.6f, 0.036f, new(0f, -0.043f, -0.03f), new(0.012f, -0.043f, 0.17f)),
    ];

    private static readonly Joint[] s_joints =
    [
        default,
        new(Quaternion.Identity, new(34f, 26f, 22f), 800f),
        new(Quaternion.Identity, new(34f, 26f, 22f), 800f),
        new(Maths.Turn(0f, 2f), new(55f, 72f, 42f), 50f),
        ArmJoint(-1f), Elbow, ArmJoint(1f), Elbow,
        LegJoint(-1f), Knee, Ankle, LegJoint(1f), Knee, Ankle,
    ];

    public static ReadOnlySpan<Part> Parts => s_parts;

    public static ReadOnlySpan<Joint> Joints => s_joints;

    public static ReadOnlySpan<(int First, int Second)> Pairs => s_pairs;

    private static Joint Elbow => new(Maths.Turn(0f, 80f), new(80f, 8f, 12f), 18f);

    private static Joint Knee => new(Maths.Turn(0f, 74f), new(73f, 6f, 8f), 130f);

    private static Joint Ankle => new(Quaternion.Conjugate(Maths.Look(-Vector3.UnitY, Vector3.UnitZ)) * Maths.Turn(0f, 18f), new(48f, 24f, 24f), 30f);

    /// <summary>Hanging down and outward, half lifted to the front.</summary>
    private static Joint ArmJoint(float side) =>
        new(Maths.Look(new Vector3(0.75f * side, -0.5f, 0.45f), new Vector3(0f, -0.55f, -0.8f)), new(112f, 85f, 88f), 34f);

    /// <summary>Half lifted to the front and a little outward.</summary>
    private static Joint LegJoint(float side) =>
        new(Maths.Look(new Vector3(0.2f * side, -0.68f, 0.7f), new Vector3(0.1f * side, 0.7f, 0.7f)), new(90f, 50f, 50f), 320f);

    public static bool IsArm(int part) => part is >= LeftUpperArm and <= RightForearm;

    /// <summary>Whether it lies along its own +Z.</summary>
    public static bool IsLimb(int part) => part >= LeftUpperArm && part is not (LeftFoot or RightFoot);
}
