using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>The body of the other one in a hold or a throw, in the axes of whoever holds on to it.</summary>
public readonly struct PartnerBody
{
    /// <summary>The middle of the head above its joint.</summary>
    private static readonly Vector3 s_headMiddle = new(0f, 0.11f, 0.01f);

    public readonly bool IsThere;

    public readonly Vector3 Head, Chest, Hips, RightHand, LeftHand;

    public readonly Quaternion HeadTurn, ChestTurn, HipsTurn;

    /// <param name="stance">What the other one does.</param>
    /// <param name="toOwn">From his axes into those of the one who holds him.</param>
    public PartnerBody(in Stance stance, in Matrix4x4 toOwn, Quaternion turn)
    {
        IsThere = true;
        var trunk = new Trunk(stance);
        Quaternion head = Trunk.Tumbled(stance.Head, stance.Tumble);
        ReadOnlySpan<Vector3> joints = Skeleton.Joints;
        Vector3 neck = trunk.ChestJoint + Vector3.Transform(joints[(int)Bone.Neck] - joints[(int)Bone.Chest], trunk.ChestTurn);
        Vector3 top = neck + Vector3.Transform(joints[(int)Bone.Head] - joints[(int)Bone.Neck], Trunk.Halfway(trunk.ChestTurn, head));
        Head = Vector3.Transform(top + Vector3.Transform(s_headMiddle, head), toOwn);
        Chest = Vector3.Transform(trunk.Shoulders, toOwn);
        Hips = Vector3.Transform(trunk.Hips, toOwn);
        RightHand = Vector3.Transform(trunk.FromChest(stance.RightHand.Place), toOwn);
        LeftHand = Vector3.Transform(trunk.FromChest(stance.LeftHand.Place), toOwn);
        HeadTurn = turn * head;
        ChestTurn = turn * trunk.ChestTurn;
        HipsTurn = turn * trunk.HipsTurn;
    }
}
