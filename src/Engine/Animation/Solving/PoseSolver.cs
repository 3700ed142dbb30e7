using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.Engine.Animation;

/// <summary>Turns the numbers of a stance into bones: feet that hold the ground, elbows and knees that bend as they should.</summary>
public static class PoseSolver
{
    /// <summary>The legs' full length; a planted foot farther away lowers the hips.</summary>
    internal const float LegReach = 0.997f;

    internal const float ArmReach = 0.965f;

    private const float HeelBehind = 0.06f;
    private const float HandLength = 0.17f;

    /// <summary>To which side a hand turns when both are equally far, in radians.</summary>
    private const float EasyTwist = 0.3f;
    private const float DeepestSink = 0.10f;
    private const float KneeFollowsFoot = 0.55f;

    private static readonly float s_thigh = LengthOf(Bone.RightUpperLeg), s_shin = LengthOf(Bone.RightLowerLeg);

    /// <summary>From hip to ankle, stretched.</summary>
    internal static float LegLength => s_thigh + s_shin;

    private static readonly float s_upperArm = LengthOf(Bone.RightUpperArm), s_forearm = LengthOf(Bone.RightLowerArm);
    private static readonly Side s_right = new(true), s_left = new(false);

    /// <summary>What never changes about one side of the body.</summary>
    private sealed class Side
    {
        public readonly float Sign;
        public readonly Bone Shoulder, Thigh;
        public readonly float ToesHeight;
        public readonly Vector3 HipJoint, Foot, Collarbone, UpperArm, Forearm, Thumb, Palm;
        public readonly Quaternion FromThigh, FromShin, FromForearm, FromForearmByThumb, ThumbOverFist;

        public Side(bool isRight)
        {
            Sign = isRight ? 1f : -1f;
            Shoulder = isRight ? Bone.RightShoulder : Bone.LeftShoulder;
            Thigh = isRight ? Bone.RightUpperLeg : Bone.LeftUpperLeg;
            ReadOnlySpan<Vector3> joints = Skeleton.Joints;
            HipJoint = joints[(int)Thigh] - joints[(int)Bone.Hips];
            Collarbone = joints[(int)Shoulder + 1] - joints[(int)Shoulder];
            UpperArm = Vector3.Normalize(joints[(int)Shoulder + 2] - joints[(int)Shoulder + 1]);
            Forearm = Vector3.Normalize(joints[(int)Shoulder + 3] - joints[(int)Shoulder + 2]);
            Thumb = Vector3.Normalize(Vector3.UnitZ - Forearm * Forearm.Z);
            Foot = joints[(int)Thigh + 3] - joints[(int)Thigh + 2];
            ToesHeight = joints[(int)Thigh + 3].Y;
            Vector3 thigh = joints[(int)Thigh + 1] - joints[(int)Thigh];
            Vector3 shin = joints[(int)Thigh + 2] - joints[(int)Thigh + 1];
            FromThigh = Quaternion.Conjugate(Maths.Look(thigh, Vector3.UnitZ));
            FromShin = Quaternion.Conjugate(Maths.Look(shin, Vector3.UnitZ));
            FromForearm = Quaternion.Conjugate(Maths.Look(Forearm, -Vector3.UnitZ));
            FromForearmByThumb = Quaternion.Conjugate(Maths.Look(Forearm, Thumb));
            Palm = Vector3.Cross(Forearm, Thumb) * Sign;
            ThumbOverFist = ThumbTo(new Vector3(0.57f, -0.43f, 0.70f));
        }

        /// <summary>The turn that lets the thumb of an open hand point along, past its own side, and out of the palm.</summary>
        public Quaternion ThumbTo(Vector3 way) => Maths.FromTo(InHand(Grasp.OpenThumb), InHand(way));

        private Vector3 InHand(Vector3 way) => Maths.Normalize(Forearm * way.X + Thumb * way.Y + Palm * way.Z);
    }

    public static void Solve(in Stance stance, Pose pose)
    {
        var trunk = new Trunk(stance);
        Span<Quaternion> turns = pose.Turns;
        Quaternion head = Trunk.Tumbled(stance.Head, stance.Tumble);
        turns[(int)Bone.Hips] = trunk.HipsTurn;
        turns[(int)Bone.Spine] = trunk.SpineTurn;
        turns[(int)Bone.Chest] = trunk.ChestTurn;
        turns[(int)Bone.Neck] = Trunk.Halfway(trunk.ChestTurn, head);
        turns[(int)Bone.Head] = head;

        Vector3 rightAnkle = AnkleOf(stance.RightFoot, s_right, out Quaternion rightSole);
        Vector3 leftAnkle = AnkleOf(stance.LeftFoot, s_left, out Quaternion leftSole);
        float sink = MathF.Max(SinkFor(stance.RightFoot, rightAnkle, trunk, s_right), SinkFor(stance.LeftFoot, leftAnkle, trunk, s_left));
        Vector3 lower = new(0f, -sink, 0f);
        trunk.Hips += lower;
        trunk.Shoulders += lower;
        trunk.ChestJoint += lower;
        pose.Joints[0] = trunk.Hips;

        SolveLeg(stance, stance.RightFoot, rightAnkle, rightSole, trunk, s_right, turns);
        SolveLeg(stance, stance.LeftFoot, leftAnkle, leftSole, trunk, s_left, turns);
        pose.RightFingers = SolveArm(stance.RightHand, trunk, s_right, turns);
        pose.LeftFingers = SolveArm(stance.LeftHand, trunk, s_left, turns);
        pose.PlaceJoints();
    }

    private static float LengthOf(Bone bone) => Vector3.Distance(Skeleton.Joints[(int)bone], Skeleton.Joints[(int)bone + 1]);

    private static Vector3 AnkleOf(in FootStance foot, Side side, out Quaternion sole)
    {
        sole = Maths.Turn(foot.Yaw, foot.Pitch);
        Vector3 ankle;
        if (foot.Pitch >= 0f)
        {
            // Turns about the joint of the toes, which lie flat on the ground meanwhile.
            ankle = foot.Place + new Vector3(0f, side.ToesHeight, 0f) - Vector3.Transform(side.Foot, sole);
        }
        else
        {
            Vector3 heel = foot.Place + Vector3.Transform(new Vector3(-side.Foot.X, 0f, -side.Foot.Z - HeelBehind), Maths.Turn(foot.Yaw));
            ankle = heel + Vector3.Transform(new Vector3(0f, Skeleton.AnkleHeight, HeelBehind), sole);
        }

        return ankle + (foot.Place - ankle) * foot.Aloft;
    }

    /// <summary>How far the hips must come down for a planted foot to stay where it stands.</summary>
    private static float SinkFor(in FootStance foot, Vector3 ankle, in Trunk trunk, Side side)
    {
        float planted = 1f - Maths.SmoothStep(0f, 0.05f, foot.Place.Y);
        if (planted <= 0f || foot.Aloft > 0f)
        {
            return 0f;
        }

        Vector3 leg = trunk.Hips + Vector3.Transform(side.HipJoint, trunk.HipsTurn) - ankle;
        float reach = (s_thigh + s_shin) * LegReach;
        float level = leg.X * leg.X + leg.Z * leg.Z;
        float highest = level < reach * reach ? MathF.Sqrt(reach * reach - level) : 0f;
        return Math.Clamp(leg.Y - highest, 0f, DeepestSink) * planted;
    }

    private static void SolveLeg(in Stance stance, in FootStance foot, Vector3 ankle, Quaternion sole, in Trunk trunk, Side side, Span<Quaternion> turns)
    {
        Vector3 hip = trunk.Hips + Vector3.Transform(side.HipJoint, trunk.HipsTurn);
        Vector3 way = Maths.Normalize(Vector3.Transform(ankle - hip, Quaternion.Conjugate(trunk.HipsTurn)));
        float follow = KneeFollowsFoot * Math.Clamp(Maths.DeltaAngle(stance.Turn.X, foot.Yaw), -70f, 70f);
        Vector3 pole = Vector3.Transform(Vector3.UnitZ, Maths.FromTo(-Vector3.UnitY, way) * Maths.Turn(follow + side.Sign * foot.Knee));
        pole = Vector3.Transform(pole, trunk.HipsTurn);

        // The sole of a foot in the air doesn't go through the ground.
        ankle.Y = MathF.Max(ankle.Y, foot.Aloft * 0.05f);
        Vector3 end = ankle;
        Vector3 knee = TwoBones.Bend(hip, ref end, s_thigh, s_shin, LegReach, ref pole);
        TwoBones.KeepAbove(0.065f, hip, end, ref knee, ref pole, Vector3.Transform(new Vector3(side.Sign, 0f, 0f), trunk.HipsTurn));

        int thigh = (int)side.Thigh;
        turns[thigh] = Maths.Look(knee - hip, pole) * side.FromThigh;
        turns[thigh + 1] = Maths.Look(end - knee, pole) * side.FromShin;
        if (foot.Aloft > 0f)
        {
            sole = Quaternion.Slerp(sole, turns[thigh + 1] * Maths.Turn(0f, foot.Pitch), foot.Aloft);
        }

        // Toes stay flat while the heel lifts.
        turns[thigh + 2] = sole;
        turns[thigh + 3] = sole * Maths.Turn(0f, -MathF.Max(0f, foot.Pitch) * (1f - foot.Aloft));
    }

    private static OuterFingers SolveArm(in HandStance hand, in Trunk trunk, Side side, Span<Quaternion> turns)
    {
        // The shoulder goes with the arm: it is a bone that turns, so it never comes off the body.
        Vector3 rest = new(0.165f * side.Sign, 0f, 0f);
        Vector3 reach = hand.Place - rest;
        float length = reach.Length();
        Vector3 shift = Maths.Normalize(reach) * (0.055f * Maths.SmoothStep(0.80f, 1.12f, length / (s_upperArm + s_forearm)));
        shift.Y += 0.05f * Maths.SmoothStep(-0.1f, 0.5f, hand.Place.Y);
        Quaternion collarbone = trunk.ChestTurn * Maths.FromTo(side.Collarbone, side.Collarbone + shift);
        int bone = (int)side.Shoulder;
        ReadOnlySpan<Vector3> joints = Skeleton.Joints;
        Vector3 shoulder = trunk.ChestJoint + Vector3.Transform(joints[bone] - joints[(int)Bone.Chest], trunk.ChestTurn) + Vector3.Transform(side.Collarbone, collarbone);

        Vector3 wrist = trunk.FromChest(hand.Place);
        wrist.Y = MathF.Max(wrist.Y, 0.05f);
        Vector3 way = Maths.Normalize(Vector3.Transform(wrist - shoulder, Quaternion.Conjugate(trunk.ChestTurn)));
        Vector3 pole = Vector3.Transform(-Vector3.UnitY, Maths.FromTo(Vector3.UnitZ, way) * Maths.Turn(0f, 0f, side.Sign * hand.Elbow));
        pole = Vector3.Transform(pole, trunk.ChestTurn);
        Vector3 elbow = TwoBones.Bend(shoulder, ref wrist, s_upperArm, s_forearm, ArmReach, ref pole);
        TwoBones.KeepAbove(0.05f, shoulder, wrist, ref elbow, ref pole, Vector3.Transform(new Vector3(side.Sign, 0f, 0f), trunk.ChestTurn));

        Vector3 along = Maths.Normalize(wrist - elbow);
        Vector3 alongInChest = Vector3.Transform(along, Quaternion.Conjugate(trunk.ChestTurn));
        Vector3 thumb = Vector3.Transform(Vector3.UnitY, Maths.FromTo(Vector3.UnitZ, alongInChest) * Maths.Turn(0f, 0f, side.Sign * hand.Palm));
        thumb = Vector3.Transform(thumb, trunk.ChestTurn);
        Vector3 palm = Vector3.Cross(along, thumb) * side.Sign;
        LayOnGround(wrist.Y, along, ref thumb, ref palm);

        turns[bone] = collarbone;
        turns[bone + 1] = UpperArm(Maths.Normalize(elbow - shoulder), pole, collarbone, side);

        // The elbow end of the forearm goes with the elbow, the wrist end with the hand; in between half of each.
        float twist = Wrap(MathF.Atan2(Vector3.Dot(Vector3.Cross(-pole, thumb), along), Vector3.Dot(-pole, thumb)), side.Sign * EasyTwist);
        turns[bone + 2] = Quaternion.CreateFromAxisAngle(along, twist / 2f) * Maths.Look(along, pole) * side.FromForearm;

        float bend = hand.Wrist * Maths.DegreesToRadians;
        Vector3 knuckles = along * MathF.Cos(bend) + palm * MathF.Sin(bend);
        Quaternion flat = KeepFingersUp(wrist.Y, knuckles, palm) * Maths.Look(knuckles, thumb) * side.FromForearmByThumb;
        turns[bone + 3] = flat;
        return Close(turns, bone + 3, side, hand.Grip);
    }

    /// <summary>Closes the fingers of a hand that lies as it shall: 0 open, 1 a fist.</summary>
    internal static void Close(Span<Quaternion> turns, Bone hand, float grip) => Close(turns, (int)hand, hand == Bone.RightHand ? s_right : s_left, grip);

    /// <summary>Lays the fingers of a hand round what it holds.</summary>
    internal static void Close(Span<Quaternion> turns, Bone hand, in Grasp grasp)
    {
        Side side = hand == Bone.RightHand ? s_right : s_left;
        Quaternion flat = turns[(int)hand], fingers = flat * Curl(side, grasp.Bend);
        turns[(int)hand + 1] = fingers;
        turns[(int)hand + 2] = fingers * Curl(side, grasp.Tips);
        turns[(int)hand + 3] = flat * side.ThumbTo(grasp.Thumb);
    }

    private static OuterFingers Close(Span<Quaternion> turns, int hand, Side side, float grip)
    {
        float closed = MathF.Min(grip, 1f), bend = 8f + 78f * closed, tips = 10f + 92f * closed;
        Quaternion flat = turns[hand], fingers = flat * Curl(side, bend);
        turns[hand + 1] = fingers;
        turns[hand + 2] = fingers * Curl(side, tips);

        // Round a thing the thumb meets the fingers; of an empty fist it lies across them.
        Quaternion beside = Quaternion.CreateFromAxisAngle(side.Forearm, side.Sign * 45f * closed * Maths.DegreesToRadians);
        turns[hand + 3] = flat * Quaternion.Slerp(beside, side.ThumbOverFist, Maths.SmoothStep(0.82f, 0.96f, grip));
        return OuterFingers.Of(grip, bend, tips);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Quaternion Curl(Side side, float degrees) => Quaternion.CreateFromAxisAngle(side.Thumb, -side.Sign * degrees * Maths.DegreesToRadians);

    /// <summary>The shoulder end of the upper arm doesn't turn about itself, the elbow end wholly; a sleeve in between takes half, or it is wrung.</summary>
    private static Quaternion UpperArm(Vector3 along, Vector3 pole, Quaternion collarbone, Side side)
    {
        Quaternion unwrung = collarbone * Maths.FromTo(side.UpperArm, Vector3.Transform(along, Quaternion.Conjugate(collarbone)));
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, unwrung);
        float twist = MathF.Atan2(Vector3.Dot(Vector3.Cross(back, pole), along), Vector3.Dot(back, pole));
        return Quaternion.CreateFromAxisAngle(along, twist / 2f) * unwrung;
    }

    /// <summary>The angle as the turn that lies nearest to another one, so that a twist never flips over.</summary>
    private static float Wrap(float angle, float near) => near + MathF.IEEERemainder(angle - near, MathF.Tau);

    /// <summary>A hand near the ground turns about its forearm until it lies flat, on its back if that is much nearer.</summary>
    private static void LayOnGround(float height, Vector3 along, ref Vector3 thumb, ref Vector3 palm)
    {
        float share = 1f - Maths.SmoothStep(0.08f, 0.21f, height);
        Vector3 down = -Vector3.UnitY + along * along.Y;
        if (share <= 0f || down.LengthSquared() < 0.01f)
        {
            return;
        }

        // Between both it rolls over its edge, so that no hand ever flips.
        const float ToPalm = 75f * Maths.DegreesToRadians, ToBack = 125f * Maths.DegreesToRadians;
        float angle = MathF.Atan2(Vector3.Dot(Vector3.Cross(palm, down), along), Vector3.Dot(down, palm));
        float far = MathF.Abs(angle);
        float turn = far < ToPalm ? far : far > ToBack ? far - MathF.PI : ToPalm + (far - ToPalm) / (ToBack - ToPalm) * (ToBack - MathF.PI - ToPalm);
        Quaternion roll = Quaternion.CreateFromAxisAngle(along, turn * MathF.Sign(angle) * share);
        thumb = Vector3.Transform(thumb, roll);
        palm = Vector3.Transform(palm, roll);
    }

    /// <summary>Lifts the fingers of a hand near the ground until they lie on it instead of in it; straight down they bend backwards.</summary>
    private static Quaternion KeepFingersUp(float height, Vector3 knuckles, Vector3 palm)
    {
        float deepest = Math.Clamp((height - 0.025f) / HandLength, 0f, 1f);
        if (-knuckles.Y <= deepest)
        {
            return Quaternion.Identity;
        }

        Vector3 level = Maths.Normalize(Maths.Level(knuckles - palm * 0.35f));
        return Maths.FromTo(knuckles, level * MathF.Sqrt(1f - deepest * deepest) - new Vector3(0f, deepest, 0f));
    }
}
