using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// The numbers from which a pose is solved. Clips are blended here and not in the bones: a foot between two places
/// stands on the ground, a knee between two knees bends the right way.
/// </summary>
public struct Stance
{
    /// <summary>The place of the body on its clip's path.</summary>
    public Vector3 Root;

    /// <summary>How far the clip has turned the whole body, in degrees.</summary>
    public float RootYaw;

    /// <summary>The middle between the hip joints, above the ground under the body.</summary>
    public Vector3 Hips;

    /// <summary>Yaw, pitch and roll of the hips against the body; so with chest and head, which don't follow the hips.</summary>
    public Vector3 Turn;

    public Vector3 Chest;

    public Vector3 Head;

    /// <summary>Pitch and roll by which everything above the ground is turned about the hips.</summary>
    public Vector2 Tumble;

    public HandStance RightHand, LeftHand;

    public FootStance RightFoot, LeftFoot;

    /// <summary>Upright and at ease, for a body that nothing moves.</summary>
    public static readonly Stance Standing = new()
    {
        Hips = new Vector3(0.02f, 0.922f, 0.02f), Turn = new Vector3(-4f, -1f, 2f), Chest = new Vector3(3f, 2f, -2f), Head = new Vector3(0f, 3f, 0f),
        RightHand = new HandStance { Place = new Vector3(0.226f, -0.531f, 0.02f), Elbow = 8f, Grip = 0.35f },
        LeftHand = new HandStance { Place = new Vector3(-0.231f, -0.531f, 0.03f), Elbow = 8f, Grip = 0.35f },
        RightFoot = new FootStance { Place = new Vector3(0.098f, 0f, 0.108f), Yaw = 16f },
        LeftFoot = new FootStance { Place = new Vector3(-0.128f, 0f, 0.187f), Yaw = -22f, Knee = 6f },
    };

    /// <summary>Goes a share of the way to another stance.</summary>
    public void MoveTo(in Stance other, float share)
    {
        if (share >= 1f)
        {
            this = other;
            return;
        }

        if (share <= 0f)
        {
            return;
        }

        Root += (other.Root - Root) * share;
        RootYaw = Angle(RootYaw, other.RootYaw, share);
        Hips += (other.Hips - Hips) * share;
        Turn = Angles(Turn, other.Turn, share);
        Chest = Angles(Chest, other.Chest, share);
        Head = Angles(Head, other.Head, share);
        Tumble = new Vector2(Angle(Tumble.X, other.Tumble.X, share), Angle(Tumble.Y, other.Tumble.Y, share));
        MoveHand(ref RightHand, other.RightHand, Trunk.RightShoulder, share);
        MoveHand(ref LeftHand, other.LeftHand, Trunk.LeftShoulder, share);
        MoveFoot(ref RightFoot, other.RightFoot, share);
        MoveFoot(ref LeftFoot, other.LeftFoot, share);
    }

    /// <summary>Takes over some parts of the body from another stance, as far as <paramref name="share"/> says.</summary>
    public void MoveTo(in Stance other, float share, BodyParts parts)
    {
        if (parts == BodyParts.All)
        {
            MoveTo(other, share);
            return;
        }

        share = Maths.Clamp01(share);
        if ((parts & BodyParts.Hips) != 0)
        {
            Hips += (other.Hips - Hips) * share;
            Turn = Angles(Turn, other.Turn, share);
            Tumble = new Vector2(Angle(Tumble.X, other.Tumble.X, share), Angle(Tumble.Y, other.Tumble.Y, share));
        }

        if ((parts & BodyParts.Chest) != 0)
        {
            Chest = Angles(Chest, other.Chest, share);
        }

        if ((parts & BodyParts.Head) != 0)
        {
            Head = Angles(Head, other.Head, share);
        }

        if ((parts & BodyParts.RightArm) != 0)
        {
            MoveHand(ref RightHand, other.RightHand, Trunk.RightShoulder, share);
        }

        if ((parts & BodyParts.LeftArm) != 0)
        {
            MoveHand(ref LeftHand, other.LeftHand, Trunk.LeftShoulder, share);
        }

        if ((parts & BodyParts.RightLeg) != 0)
        {
            MoveFoot(ref RightFoot, other.RightFoot, share);
        }

        if ((parts & BodyParts.LeftLeg) != 0)
        {
            MoveFoot(ref LeftFoot, other.LeftFoot, share);
        }
    }

    private static float Angle(float from, float to, float share) => from + Maths.DeltaAngle(from, to) * share;

    private static Vector3 Angles(Vector3 from, Vector3 to, float share) =>
        new(Angle(from.X, to.X, share), Angle(from.Y, to.Y, share), Angle(from.Z, to.Z, share));

    private static void MoveHand(ref HandStance hand, in HandStance to, Vector3 shoulder, float share)
    {
        hand.Place = Trunk.Swing(hand.Place, to.Place, shoulder, share);
        hand.Elbow = Angle(hand.Elbow, to.Elbow, share);
        hand.Palm = Angle(hand.Palm, to.Palm, share);
        hand.Wrist += (to.Wrist - hand.Wrist) * share;
        hand.Grip += (to.Grip - hand.Grip) * share;
    }

    private static void MoveFoot(ref FootStance foot, in FootStance to, float share)
    {
        foot.Place += (to.Place - foot.Place) * share;
        foot.Aloft += (to.Aloft - foot.Aloft) * share;
        foot.Yaw = Angle(foot.Yaw, to.Yaw, share);
        foot.Pitch += (to.Pitch - foot.Pitch) * share;
        foot.Knee += (to.Knee - foot.Knee) * share;
    }
}
