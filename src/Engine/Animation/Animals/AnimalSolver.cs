/*
 * Turns one stance into a matrix for each bone of an animal. Solve first places the hips, then
 * follows trunk, neck, head and tail from parent to child, and then sets the legs or wings of each
 * side, which hang from hips and chest. Joints and turns are gathered in two spans that the
 * helpers read and fill, so a parent must be done before its children. At the end both are joined
 * into matrices. Lengths in a stance are shares of the hips' height, which lets one clip fit
 * animals of different sizes.
 */
using System.Numerics;

namespace Corvane.Engine.Animation.Animals;

/// <summary>Places the bones of an animal: trunk, neck, head and tail by their turns, legs by two bones that reach for a sole.</summary>
internal static class AnimalSolver
{
    /// <summary>How far a wing turns while it opens: about the body's length, then from backwards to outwards.</summary>
    private const float WingFlat = 88f, WingOut = 82f;

    /// <summary>A foot higher than this share of the hips' height hangs with its toes.</summary>
    private const float InTheAir = 0.06f;

    private const float Straightest = 0.995f;

    /// <param name="rest">The joints of the animal's rest pose.</param>
    /// <param name="bones">What carries each bone from the rest pose to where it is now, in the axes of the rest pose.</param>
    public static void Solve(in AnimalStance stance, ReadOnlySpan<Vector3> rest, bool hasWings, Span<Matrix4x4> bones)
    {
        float height = rest[(int)AnimalBone.Hips].Y;
        Vector4 root = stance[AnimalPart.Root], body = stance[AnimalPart.Body];
        Span<Vector3> joints = stackalloc Vector3[AnimalSkeleton.BoneCount];
        Span<Quaternion> turns = stackalloc Quaternion[AnimalSkeleton.BoneCount];
        // The root's way moves the hips and, through SoleOf, the feet as well, while the body's
        // shift moves the hips and leaves the soles in place. A body Y of -0.1 thus lowers the
        // trunk by a tenth of its height over standing feet.
        Vector3 way = new Vector3(0f, root.Y, root.X) * height;
        joints[0] = rest[0] + way + new Vector3(body.X, body.Y, body.Z) * height;
        // These turns are measured in the axes of the model, not of the parent bone: turning the
        // hips moves the chest's joint but doesn't turn the chest. The jaw is the exception and
        // goes with the head.
        turns[(int)AnimalBone.Hips] = Turn(stance[AnimalPart.Turn]);
        turns[(int)AnimalBone.Chest] = Turn(stance[AnimalPart.Chest]);
        turns[(int)AnimalBone.Neck] = Turn(stance[AnimalPart.Neck]);
        turns[(int)AnimalBone.Head] = Turn(stance[AnimalPart.Head]);
        turns[(int)AnimalBone.Jaw] = turns[(int)AnimalBone.Head] * Turn(stance[AnimalPart.Jaw]);
        turns[(int)AnimalBone.Tail] = Turn(stance[AnimalPart.Tail]);
        turns[(int)AnimalBone.Tip] = Turn(stance[AnimalPart.Tip]);
        // Works in one pass because AnimalBone puts parents before children and the hips are
        // number 0.
        for (int i = 1; i <= (int)AnimalBone.Tip; i++)
        {
            joints[i] = JointOf(i, rest, joints, turns);
        }

        for (int side = 0; side < 2; side++)
        {
            int fore = (int)(side == 0 ? AnimalBone.RightFore1 : AnimalBone.LeftFore1), hind = (int)(side == 0 ? AnimalBone.RightHind1 : AnimalBone.LeftHind1);
            // The right side lies towards positive X; the sign lets both sides share the same
            // numbers.
            float outward = side == 0 ? 1f : -1f;
            if (hasWings)
            {
                Spread(stance[side == 0 ? AnimalPart.RightWing : AnimalPart.LeftWing], fore, outward, rest, joints, turns);
            }
            else
            {
                Reach(stance[side == 0 ? AnimalPart.RightFore : AnimalPart.LeftFore], fore, outward, way, height, rest, joints, turns);
            }

            Vector4 foot = stance[side == 0 ? AnimalPart.RightHind : AnimalPart.LeftHind];
            Reach(foot, hind, outward, way, height, rest, joints, turns);
            // Needs the joint and turn of the foot that Reach has just written.
            PlaceToe(foot, hind, outward, way, height, rest, joints, turns);
        }

        // The caller chooses how many bones it wants, up to BoneCount; a longer span would run
        // past the turns.
        for (int i = 0; i < bones.Length; i++)
        {
            Matrix4x4 bone = Matrix4x4.CreateFromQuaternion(turns[i]);
            // Chosen so that the bone's rest joint lands exactly on its present joint. In the rest
            // pose both are equal, the turn is none and the matrix is the identity.
            bone.Translation = joints[i] - Vector3.TransformNormal(rest[i], bone);
            bones[i] = bone;
        }
    }

    private static Quaternion Turn(Vector4 angles) => Maths.Turn(angles.X, angles.Y, angles.Z);

    private static Vector3 JointOf(int bone, ReadOnlySpan<Vector3> rest, Span<Vector3> joints, Span<Quaternion> turns)
    {
        int parent = AnimalSkeleton.Parents[bone];
        return joints[parent] + Vector3.Transform(rest[bone] - rest[parent], turns[parent]);
    }

    private static void Spread(Vector4 wing, int first, float outward, ReadOnlySpan<Vector3> rest, Span<Vector3> joints, Span<Quaternion> turns)
    {
        Quaternion flat = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, WingFlat * wing.X * outward * Maths.DegreesToRadians);
        Quaternion turned = Quaternion.CreateFromAxisAngle(Vector3.UnitY, -WingOut * wing.X * outward * Maths.DegreesToRadians);
        Quaternion lifted = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, wing.Y * outward * Maths.DegreesToRadians);
        // The rightmost turn acts first: flat against the body, then outward, then the lift in
        // degrees, then the chest's own turn. With wing.X at 0 the first two vanish and the wing
        // stays folded; at 1 they reach their full angles.
        Quaternion turn = turns[(int)AnimalBone.Chest] * lifted * turned * flat;
        for (int i = first; i < first + 3; i++)
        {
            joints[i] = JointOf(i, rest, joints, turns);
            // All three bones get the same turn, so the wing moves as one stiff piece.
            turns[i] = turn;
        }
    }

    /// <summary>
    /// The point on the ground below the foot's rest joint, moved by the root and the foot's own
    /// shift. With hips at 0.5, a foot.X of 0.1 puts either foot 0.05 further out.
    /// </summary>
    private static Vector3 SoleOf(Vector4 foot, int first, float outward, Vector3 way, float height, ReadOnlySpan<Vector3> rest) =>
        rest[first + 2] with { Y = 0f } + way + new Vector3(foot.X * outward, foot.Y, foot.Z) * height;

    private static void Reach(Vector4 foot, int first, float outward, Vector3 way, float height, ReadOnlySpan<Vector3> rest, Span<Vector3> joints, Span<Quaternion> turns)
    {
        Quaternion last = Maths.Turn(0f, foot.W);
        Vector3 start = joints[first] = JointOf(first, rest, joints, turns);
        // The leg reaches for the joint above the sole. That height is tilted with the foot, so
        // the foot rolls about its sole instead of lifting off it.
        Vector3 end = SoleOf(foot, first, outward, way, height, rest) + Vector3.Transform(new Vector3(0f, rest[first + 2].Y, 0f), last);
        Vector3 upper = rest[first + 1] - rest[first], lower = rest[first + 2] - rest[first + 1], whole = Maths.Normalize(rest[first + 2] - rest[first]);
        // The part of the upper bone that stands square to the line through the whole leg; it
        // shows which way the knee or elbow points in the rest pose.
        Vector3 pole = upper - whole * Vector3.Dot(upper, whole);
        // The end is passed by reference, so the joint and the turn of the lower bone below use
        // the value that comes back, not the one asked for.
        Vector3 middle = TwoBones.Bend(start, ref end, upper.Length(), lower.Length(), Straightest, ref pole);
        joints[first + 1] = middle;
        joints[first + 2] = end;
        turns[first] = Maths.FromTo(upper, middle - start);
        turns[first + 1] = Maths.FromTo(lower, end - middle);
        turns[first + 2] = last;
    }

    /// <summary>Toes lie flat as long as the foot stands.</summary>
    private static void PlaceToe(Vector4 foot, int first, float outward, Vector3 way, float height, ReadOnlySpan<Vector3> rest, Span<Vector3> joints, Span<Quaternion> turns)
    {
        int toe = first + 3;
        // A foot.Y of 0 gives 0, 0.03 gives a half, and from 0.06 on the toes hang fully.
        float hanging = Maths.Clamp01(foot.Y / InTheAir);
        // The Y of 0 belongs to the foot's joint alone, so the toe keeps its own rest height and
        // its level distance from the foot.
        Vector3 standing = SoleOf(foot, first, outward, way, height, rest) + rest[toe] - rest[first + 2] with { Y = 0f };
        joints[toe] = Vector3.Lerp(standing, JointOf(toe, rest, joints, turns), hanging);
        turns[toe] = Quaternion.Slerp(Quaternion.Identity, turns[first + 2], hanging);
    }
}
