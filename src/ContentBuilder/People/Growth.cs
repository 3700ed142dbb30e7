/*
 * Reshapes a finished PersonModel in place for children and bent people. PiecesOf makes one Piece
 * for each bone of the skeleton, holding its stretch, its turn and its moved joint; Apply then
 * sends vertices, eye height, hanging columns and joints through these same pieces, so that they
 * still fit each other. The order in Apply counts: the head's top is read from bounds that Stretch
 * has renewed, and the joints are gathered from columns that have already been moved.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Makes children and bent old people. Everybody is sculpted and dressed as a grown person; then the finished meshes and
/// joints are stretched bone by bone, so that every garment, face and clip fits. The joints of the legs stay where they
/// are: clips are measured by them.
/// </summary>
internal static class Growth
{
    public const int FirstYear = 4, LastYear = 12;

    private const float GrownUp = 18f;

    /// <summary>Heights in metres on the grown body: chin, brow and crown.</summary>
    private const float Chin = 1.493f, Brow = 1.641f, Crown = 1.772f;

    /// <summary>At 5, 8 and 11 years.</summary>
    private static readonly float[] s_years = [5f, 8f, 11f];
    /// <summary>
    /// Factors on the grown body's measures, one for each of the years above. They are relative to
    /// legs that keep their length, which is why a small child's trunk and head have factors above
    /// 1.
    /// </summary>
    private static readonly float[] s_trunkLong = [1.14f, 1.05f, 1f], s_trunkWide = [1.02f, 0.93f, 0.88f], s_collarLong = [0.94f, 0.90f, 0.89f];
    private static readonly float[] s_armLong = [0.98f, 0.97f, 0.97f], s_armThick = [0.98f, 0.86f, 0.80f], s_hand = [1f, 0.94f, 0.90f];
    private static readonly float[] s_neckLong = [0.80f, 0.92f, 0.98f], s_neckThick = [0.92f, 0.84f, 0.82f];
    private static readonly float[] s_headHigh = [1.58f, 1.37f, 1.21f], s_headWide = [1.05f, 1.04f, 1.02f], s_face = [0.84f, 0.88f, 0.93f];
    private static readonly float[] s_legThick = [1.08f, 0.96f, 0.90f], s_foot = [1.06f, 1.02f, 1.02f];

    public static void Apply(PersonModel model, Person person)
    {
        if (!person.IsChild && person.Bent <= 0f)
        {
            return;
        }

        Piece[] pieces = PiecesOf(model.Joints, person);
        // Bones past the skeleton belong to hanging columns. They have no piece of their own and
        // take that of the bone their column hangs from, so the cloth stretches with the body
        // beneath it.
        int Anchor(int bone) => bone < Skeleton.BoneCount ? bone : (int)Array.Find(model.Columns, column => bone >= column.FirstBone && bone < column.FirstBone + column.BoneCount).Anchor;
        int[] anchors = [.. Enumerable.Range(0, model.BoneCount).Select(Anchor)];
        foreach (MeshData mesh in model.Levels)
        {
            Stretch(mesh, pieces, anchors);
        }

        ref readonly Piece head = ref pieces[(int)Bone.Head];
        if (person.IsChild)
        {
            // Stretching moves the crown while the legs stay, and this scales Height to make up
            // for it: a crown that lands at 1.9 gives a factor of 0.93. Bent grown people skip
            // this step.
            model.Height *= Crown / head.Place(new Vector3(0f, Crown, 0f)).Y;
        }

        model.EyeHeight = head.Place(new Vector3(0f, model.EyeHeight, 0.08f)).Y;
        model.HeadTop = model.Levels[0].Bounds.Max.Y;
        model.Columns = [.. model.Columns.Select(column => new HangingColumn(column.Kind, column.Anchor, column.FirstBone, [.. column.Points.Select(point => pieces[(int)column.Anchor].Place(point))]))];
        // The skeleton's joints come first and the columns' after them, in the order of the
        // columns. Each column gives as many points as it has bones; further points are left out.
        model.Joints = [.. pieces.Select(piece => piece.NewJoint), .. model.Columns.SelectMany(column => column.Points.Take(column.BoneCount))];
    }

    private static void Stretch(MeshData mesh, Piece[] pieces, int[] anchors)
    {
        for (int i = 0; i < mesh.Positions.Length; i++)
        {
            Vector3 place = Vector3.Zero, normal = Vector3.Zero;
            for (int k = i * 4; k < i * 4 + 4; k++)
            {
                // Up to four bones share a vertex. The weights are bytes that must add up to 255,
                // as 153 and 102 give 0.6 and 0.4; a smaller sum would pull the place towards the
                // origin.
                if (mesh.BoneWeights[k] > 0)
                {
                    ref readonly Piece piece = ref pieces[anchors[mesh.BoneIndices[k]]];
                    place += piece.Place(mesh.Positions[i]) * (mesh.BoneWeights[k] / 255f);
                    normal += piece.Normal(mesh.Normals[i]) * (mesh.BoneWeights[k] / 255f);
                }
            }

            mesh.Positions[i] = place;
            mesh.Normals[i] = Maths.Normalize(normal);
        }

        mesh.RecalculateBounds();
    }

    private static Piece[] PiecesOf(ReadOnlySpan<Vector3> joints, Person person)
    {
        float bent = person.Bent;
        float At(float[] values)
        {
            if (!person.IsChild)
            {
                return 1f;
            }

            // At 6 years the share between 5 and 8 is a third, so the trunk's 1.14 and 1.05 give
            // 1.11. Below 5 the first value holds. Past 11 the last one nears 1, which it would
            // reach at 18.
            int from = person.Age < s_years[1] ? 0 : 1;
            float share = (person.Age - s_years[from]) / (s_years[from + 1] - s_years[from]);
            return person.Age > s_years[2]
                ? Maths.Lerp(values[2], 1f, (person.Age - s_years[2]) / (GrownUp - s_years[2]))
                : Maths.Lerp(values[from], values[from + 1], MathF.Max(0f, share));
        }

        float trunkLong = At(s_trunkLong) * (1f - 0.05f * bent), trunkWide = At(s_trunkWide) * (1f - 0.03f * bent), high = At(s_headHigh) * (1f + 0.02f * bent);
        var pieces = new Piece[Skeleton.BoneCount];
        for (int i = 0; i < pieces.Length; i++)
        {
            var bone = (Bone)i;
            // The first bone that has this one as its parent, or -1 at the end of a chain. Limbs
            // take their long axis from it.
            int next = Array.IndexOf(Skeleton.Parents.ToArray(), i);
            (float along, float across, float lean) = bone switch
            {
                Bone.Hips => (trunkLong, trunkWide, 0f),
                Bone.Spine => (trunkLong, trunkWide, 9f),
                Bone.Chest => (trunkLong, trunkWide, 27f),
                Bone.Neck => (At(s_neckLong), At(s_neckThick) * (1f - 0.20f * bent), 48f),
                Bone.Head => (high, high * At(s_headWide), 7f),
                Bone.LeftShoulder or Bone.RightShoulder => (At(s_collarLong) * (1f - 0.06f * bent), trunkWide, 27f),
                Bone.LeftUpperArm or Bone.LeftLowerArm or Bone.RightUpperArm or Bone.RightLowerArm => (At(s_armLong), At(s_armThick) * (1f - 0.14f * bent), 0f),
                < Bone.LeftUpperLeg => (At(s_hand), At(s_hand), 0f),
                Bone.LeftUpperLeg or Bone.LeftLowerLeg or Bone.RightUpperLeg or Bone.RightLowerLeg => (1f, At(s_legThick) * (1f - 0.10f * bent), 0f),
                _ => (At(s_foot), At(s_foot), 0f),
            };
            bool isTrunk = bone <= Bone.Head, isLeg = bone >= Bone.LeftUpperLeg;
            Vector3 joint = joints[i];
            // A parent's piece must be filled before its child's, since the new joint is placed by
            // the parent. The lean is counted from upright and not added to the parent's: the neck
            // leans 48 degrees at Bent 1, yet the head 7, so he still looks ahead.
            pieces[i] = new Piece
            {
                Joint = joint,
                NewJoint = i == 0 || isLeg ? joint : pieces[Skeleton.Parents[i]].Place(joint),
                Axis = isTrunk || next < 0 ? Vector3.UnitY : Vector3.Normalize(joints[next] - joint),
                Along = along,
                Across = across,
                Turn = Quaternion.CreateFromAxisAngle(Vector3.UnitX, lean * bent * Maths.DegreesToRadians),
                IsHips = bone == Bone.Hips,
                IsFoot = bone is Bone.LeftFoot or Bone.LeftToes or Bone.RightFoot or Bone.RightToes,
                Face = bone == Bone.Head ? At(s_face) : 1f,
            };
        }

        return pieces;
    }

    /// <summary>How one bone and what belongs to it is stretched and turned.</summary>
    private readonly struct Piece
    {
        public Vector3 Joint { get; init; }

        public Vector3 NewJoint { get; init; }

        public Vector3 Axis { get; init; }

        public float Along { get; init; }

        public float Across { get; init; }

        public Quaternion Turn { get; init; }

        /// <summary>Below its joint hang skirts, which end where the legs say.</summary>
        public bool IsHips { get; init; }

        /// <summary>Soles stay on the ground.</summary>
        public bool IsFoot { get; init; }

        /// <summary>How much lower the face sits; the crown stays.</summary>
        public float Face { get; init; }

        public Vector3 Place(Vector3 p)
        {
            if (IsFoot)
            {
                // Scaling around the point on the ground below the joint keeps height 0 at 0.
                Vector3 ground = Joint with { Y = 0f };
                return ground + (p - ground) * Across;
            }

            if (Face != 1f && p.Y is > Chin and < Crown)
            {
                // Chin and crown stay fixed and the brow moves between them. With Face 0.84 it
                // sinks from 1.641 to 1.617, so the face shrinks and the forehead above grows by
                // 1.18.
                float brow = Chin + (Brow - Chin) * Face;
                p.Y = p.Y < Brow ? Chin + (p.Y - Chin) * Face : brow + (p.Y - Brow) * (Crown - brow) / (Crown - Brow);
            }

            Vector3 q = p - Joint;
            float along = IsHips && q.Y < 0f ? 1f : Along;
            // Splits the offset from the joint: the part along the axis is scaled by along, the
            // rest by Across. With 1.1 and 0.9, an offset of 0.1 each way becomes 0.11 along and
            // 0.09 across. The turn follows, around the joint.
            return NewJoint + Vector3.Transform(q * Across + Axis * ((along - Across) * Vector3.Dot(q, Axis)), Turn);
        }

        /// <summary>
        /// Normals take the inverse factors, then the same turn. Scaled like places, they would no
        /// longer stand square on a surface stretched unevenly.
        /// </summary>
        public Vector3 Normal(Vector3 n) =>
            Maths.Normalize(Vector3.Transform(n / Across + Axis * ((1f / Along - 1f / Across) * Vector3.Dot(n, Axis)), Turn));
    }
}
