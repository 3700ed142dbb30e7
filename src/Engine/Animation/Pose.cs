using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// A solved body, seen from the ground under it, at the skeleton's own height. Each bone's turn carries the axes of the
/// rest pose, which are the body's axes, to where they are now.
/// </summary>
public sealed class Pose
{
    private static readonly Vector3[] s_usual = [.. Skeleton.Joints];

    private readonly Quaternion[] _turns = new Quaternion[Skeleton.BoneCount];
    private readonly Vector3[] _joints = new Vector3[Skeleton.BoneCount];

    public Pose()
    {
        Array.Fill(_turns, Quaternion.Identity);
        Skeleton.Joints.CopyTo(_joints);
    }

    public Span<Quaternion> Turns => _turns;

    /// <summary>The joints of the body's rest pose.</summary>
    internal Vector3[] Rest { get; set; } = s_usual;

    /// <summary>Where the joints are, at the skeleton's height.</summary>
    public Span<Vector3> Joints => _joints;

    public OuterFingers RightFingers { get; internal set; }

    public OuterFingers LeftFingers { get; internal set; }

    public ref Quaternion this[Bone bone] => ref _turns[(int)bone];

    public Vector3 JointOf(Bone bone) => _joints[(int)bone];

    public void CopyFrom(Pose other)
    {
        other._turns.CopyTo(_turns, 0);
        other._joints.CopyTo(_joints, 0);
        (RightFingers, LeftFingers) = (other.RightFingers, other.LeftFingers);
    }

    /// <summary>Places the joints again after turns or the hips were changed.</summary>
    public void PlaceJoints()
    {
        ReadOnlySpan<int> parents = Skeleton.Parents;
        Vector3[] rest = Rest;
        for (int i = 1; i < _joints.Length; i++)
        {
            int parent = parents[i];
            _joints[i] = _joints[parent] + Vector3.Transform(rest[i] - rest[parent], _turns[parent]);
        }
    }

    /// <summary>Where a bone of a certain person is in the world.</summary>
    /// <param name="rest">The joints of his rest pose, as his model has them.</param>
    /// <param name="scale">His height / <see cref="Skeleton.Height"/>.</param>
    /// <param name="body">The ground under him, with the way he faces.</param>
    public Matrix4x4 MatrixOf(Bone bone, ReadOnlySpan<Vector3> rest, float scale, in Matrix4x4 body)
    {
        int at = (int)bone;
        Vector3 place = Vector3.Zero;
        for (int parent; (parent = Skeleton.Parents[at]) >= 0; at = parent)
        {
            place += Vector3.Transform(rest[at] - rest[parent], _turns[parent]);
        }

        Matrix4x4 matrix = Matrix4x4.CreateFromQuaternion(_turns[(int)bone]);
        matrix.Translation = (place + _joints[0]) * scale;
        return matrix * body;
    }

    /// <summary>The matrices that carry a person's rest pose into the world, one for each bone of the skeleton.</summary>
    public void WriteSkin(ReadOnlySpan<Vector3> rest, float scale, in Matrix4x4 body, Span<Matrix4x4> matrices)
    {
        Span<Vector3> places = stackalloc Vector3[Skeleton.BoneCount];
        ReadOnlySpan<int> parents = Skeleton.Parents;
        Matrix4x4 scaled = Matrix4x4.CreateScale(scale) * body;
        for (int i = 0; i < places.Length; i++)
        {
            int parent = parents[i];
            places[i] = parent < 0 ? _joints[0] : places[parent] + Vector3.Transform(rest[i] - rest[parent], _turns[parent]);
            Matrix4x4 turn = Matrix4x4.CreateFromQuaternion(_turns[i]);
            turn.Translation = places[i] - Vector3.TransformNormal(rest[i], turn);
            matrices[i] = turn * scaled;
        }
    }
}
