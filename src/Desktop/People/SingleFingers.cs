using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.People;

/// <summary>From near by the forefinger and the little finger of each hand bend by themselves. The skeleton has one bone for all four: theirs follow those of the model.</summary>
internal static class SingleFingers
{
    /// <summary>Two pieces of two fingers of two hands.</summary>
    public const int BoneCount = 8;

    private const int OfHand = 4, LittleFinger = 2;

    /// <summary>From the middle of the hand to the gap beside the outer finger, as a share of the way to that one's far side.</summary>
    private const float Gap = 0.51f;

    /// <summary>Gives the skin of these fingers to their own bones.</summary>
    public static void Part(PersonModel model, MeshData mesh, PersonVertex[] vertices)
    {
        if (model.Joints.Length < Skeleton.BoneCount || model.BoneCount + BoneCount > byte.MaxValue)
        {
            return;
        }

        for (int side = 0; side < 2; side++)
        {
            Bone hand = side == 0 ? Bone.RightHand : Bone.LeftHand;
            (Vector3 wrist, Vector3 thumb) = (model.Joints[(int)hand], ThumbSide(model, hand));
            float most = 0f, least = 0f;
            for (int i = 0; i < vertices.Length; i++)
            {
                // Thumbs belong to another bone.
                if (mesh.BoneIndices[i * 4] == (byte)(hand + 2))
                {
                    float aside = Vector3.Dot(mesh.Positions[i] - wrist, thumb);
                    (most, least) = (MathF.Max(most, aside), MathF.Min(least, aside));
                }
            }

            for (int i = 0; i < vertices.Length; i++)
            {
                float aside = Vector3.Dot(mesh.Positions[i] - wrist, thumb);
                int finger = aside > most * Gap ? 0 : aside < least * Gap ? LittleFinger : -1;
                if (finger < 0)
                {
                    continue;
                }

                Span<byte> bones = MemoryMarshal.AsBytes(new Span<uint>(ref vertices[i].Bones));
                for (int k = 0; k < bones.Length; k++)
                {
                    int piece = bones[k] - (int)hand - 1;
                    bones[k] = piece is 0 or 1 ? (byte)(model.BoneCount + side * OfHand + finger + piece) : bones[k];
                }
            }
        }
    }

    /// <summary>Writes the matrices of these bones behind those of the model.</summary>
    /// <param name="bones">Has room for all of them.</param>
    public static void Write(PersonModel model, in PersonLook look, Span<Matrix4x4> bones)
    {
        if (model.Joints.Length < Skeleton.BoneCount)
        {
            return;
        }

        Write(model, Bone.RightHand, -1f, look.RightFingers, bones, bones[model.BoneCount..]);
        Write(model, Bone.LeftHand, 1f, look.LeftFingers, bones, bones[(model.BoneCount + OfHand)..]);
    }

    private static void Write(PersonModel model, Bone hand, float side, in OuterFingers fingers, ReadOnlySpan<Matrix4x4> bones, Span<Matrix4x4> own)
    {
        int knuckles = (int)hand + 1, tips = knuckles + 1;
        if (fingers == default)
        {
            (own[0], own[1], own[2], own[3]) = (bones[knuckles], bones[tips], bones[knuckles], bones[tips]);
            return;
        }

        Vector3 hinge = Maths.Normalize(Vector3.TransformNormal(ThumbSide(model, hand), bones[(int)hand])) * side;
        Vector3 knuckle = Vector3.Transform(model.Joints[knuckles], bones[knuckles]), tip = Vector3.Transform(model.Joints[tips], bones[tips]);
        Bend(fingers.Forefinger, fingers.ForefingerTip, bones, own);
        Bend(fingers.LittleFinger, fingers.LittleFingerTip, bones, own[LittleFinger..]);

        void Bend(float atKnuckle, float atTip, ReadOnlySpan<Matrix4x4> bones, Span<Matrix4x4> finger)
        {
            Matrix4x4 whole = About(knuckle, atKnuckle);
            finger[0] = bones[knuckles] * whole;
            finger[1] = bones[tips] * About(tip, atTip) * whole;
        }

        Matrix4x4 About(Vector3 joint, float degrees)
        {
            Matrix4x4 turn = Matrix4x4.CreateFromAxisAngle(hinge, degrees * Maths.DegreesToRadians);
            turn.Translation = joint - Vector3.TransformNormal(joint, turn);
            return turn;
        }
    }

    /// <summary>From the middle of a resting hand past its forefinger.</summary>
    private static Vector3 ThumbSide(PersonModel model, Bone hand)
    {
        Vector3 along = Maths.Normalize(model.Joints[(int)hand + 1] - model.Joints[(int)hand]);
        return Maths.Normalize(Vector3.UnitZ - along * along.Z);
    }
}
