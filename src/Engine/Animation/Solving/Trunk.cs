using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>Hips, spine and chest of one moment, seen from the ground under the body. Hands and feet are measured from them.</summary>
internal struct Trunk
{
    /// <summary>The middle of the shoulders above the chest's joint.</summary>
    public static readonly Vector3 ShoulderMiddle = new(0f, 0.165f, -0.012f);

    public static readonly Vector3 RightShoulder = new(0.165f, 0f, 0f);

    public static readonly Vector3 LeftShoulder = new(-0.165f, 0f, 0f);

    public Quaternion HipsTurn, SpineTurn, ChestTurn;

    public Vector3 Hips, SpineJoint, ChestJoint, Shoulders;

    public Trunk(in Stance stance)
    {
        HipsTurn = Tumbled(stance.Turn, stance.Tumble);
        ChestTurn = Tumbled(stance.Chest, stance.Tumble);
        SpineTurn = Halfway(HipsTurn, ChestTurn);
        Hips = stance.Hips;
        ReadOnlySpan<Vector3> joints = Skeleton.Joints;
        SpineJoint = Hips + Vector3.Transform(joints[(int)Bone.Spine] - joints[(int)Bone.Hips], HipsTurn);
        ChestJoint = SpineJoint + Vector3.Transform(joints[(int)Bone.Chest] - joints[(int)Bone.Spine], SpineTurn);
        Shoulders = ChestJoint + Vector3.Transform(ShoulderMiddle, ChestTurn);
    }

    public static Quaternion Tumbled(Vector3 turn, Vector2 tumble)
    {
        Quaternion turned = Maths.Turn(turn.X, turn.Y, turn.Z);
        return tumble == Vector2.Zero ? turned : Maths.Turn(0f, tumble.X, tumble.Y) * turned;
    }

    public static Quaternion Halfway(Quaternion a, Quaternion b) =>
        Quaternion.Normalize(Quaternion.Dot(a, b) < 0f ? a - b : a + b);

    public readonly Vector3 FromChest(Vector3 place) => Shoulders + Vector3.Transform(place, ChestTurn);

    public readonly Vector3 ToChest(Vector3 place) => Vector3.Transform(place - Shoulders, Quaternion.Conjugate(ChestTurn));

    /// <summary>Between two places of a hand on an arc about its shoulder, not on the line that would bend the arm.</summary>
    public static Vector3 Swing(Vector3 from, Vector3 to, Vector3 shoulder, float share)
    {
        float reach = Vector3.Distance(from, shoulder);
        reach += (Vector3.Distance(to, shoulder) - reach) * share;
        return AtReach(from + (to - from) * share, shoulder, reach);
    }

    public static Vector3 AtReach(Vector3 place, Vector3 shoulder, float reach)
    {
        Vector3 arm = place - shoulder;
        float length = arm.Length();
        return length > 0.02f ? shoulder + arm * (reach / length) : place;
    }
}
