/*
 * Keeps one turn per bone, relative to its parent, and works out the matrices of the whole
 * skeleton from them. Turn sets single bones in any order, and Fill then combines them with the
 * joints, the scale and the yaw of a model without changing the pose.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>A pose given by the turns of single bones, for sheets.</summary>
public sealed class SheetPose
{
    private readonly Quaternion[] _turns = new Quaternion[Skeleton.BoneCount];

    public SheetPose()
    {
        // A default quaternion is all zeros and no rotation, so bones that are never turned need
        // the identity.
        Array.Fill(_turns, Quaternion.Identity);
    }

    /// <summary>
    /// Makes a new pose at each call, so a caller may turn its bones further without changing
    /// anyone else's.
    /// </summary>
    public static SheetPose Standing
    {
        get
        {
            var pose = new SheetPose();
            pose.Turn(Bone.RightUpperArm, new Vector3(0f, 0f, -31f));
            pose.Turn(Bone.LeftUpperArm, new Vector3(0f, 0f, 31f));
            pose.Turn(Bone.RightLowerArm, new Vector3(-8f, 0f, -5f));
            pose.Turn(Bone.LeftLowerArm, new Vector3(-8f, 0f, 5f));
            return pose;
        }
    }

    /// <summary>Turns a bone against its parent, in degrees about the axes.</summary>
    public void Turn(Bone bone, Vector3 angles) =>
        _turns[(int)bone] = Quaternion.CreateFromYawPitchRoll(angles.Y * Maths.DegreesToRadians, angles.X * Maths.DegreesToRadians, angles.Z * Maths.DegreesToRadians);

    /// <summary>
    /// Needs room for Skeleton.BoneCount matrices and returns that count.
    /// </summary>
    public int Fill(PersonModel model, float yaw, Span<Matrix4x4> bones)
    {
        Span<Quaternion> turns = stackalloc Quaternion[Skeleton.BoneCount];
        Span<Vector3> places = stackalloc Vector3[Skeleton.BoneCount];
        Matrix4x4 world = Matrix4x4.CreateScale(model.Scale) * Matrix4x4.CreateRotationY(yaw * Maths.DegreesToRadians);
        for (int i = 0; i < Skeleton.BoneCount; i++)
        {
            // The parent's turn and place are read in the same pass, so a parent must come before
            // its children in Skeleton.Parents; a negative entry marks a root.
            int parent = Skeleton.Parents[i];
            turns[i] = parent < 0 ? _turns[i] : Quaternion.Normalize(turns[parent] * _turns[i]);
            places[i] = parent < 0 ? model.Joints[i] : places[parent] + Vector3.Transform(model.Joints[i] - model.Joints[parent], turns[parent]);
            // Read from left to right: the joint moves to the origin, the bone turns about it and
            // goes to its new place, and scale and yaw come last.
            bones[i] = Matrix4x4.CreateTranslation(-model.Joints[i]) * Matrix4x4.CreateFromQuaternion(turns[i]) * Matrix4x4.CreateTranslation(places[i]) * world;
        }

        return Skeleton.BoneCount;
    }
}
