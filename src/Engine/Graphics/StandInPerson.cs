/*
 * Builds a person's model from the skeleton alone, one block for each bone. Make finds where a
 * bone ends, AddBlock appends the block's 24 corners and 36 indices to four shared lists, and Make
 * turns these into one mesh. A corner hangs on a single bone with full weight, so the blocks stay
 * stiff while the skeleton moves. The lists must keep in step: one position, one normal and four
 * bone bytes for each corner.
 */
using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>A loud dummy of blocks that moves like anybody, for makers who named a person that isn't there.</summary>
public static class StandInPerson
{
    /// <summary>
    /// Half the width of a block: limbs are 0.11 wide, head and trunk 0.198.
    /// </summary>
    private const float Thickness = 0.055f;

    private static readonly Color s_color = new(1f, 0.1f, 0.8f);

    public static PersonModel Make(string id)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var bones = new List<byte>();
        var indices = new List<ushort>();
        ReadOnlySpan<Vector3> joints = Skeleton.Joints;
        for (int bone = 0; bone < Skeleton.BoneCount; bone++)
        {
            // Holds for bones without a child, whose block would otherwise have no length or
            // direction.
            Vector3 end = joints[bone] + new Vector3(0f, bone == (int)Bone.Head ? 0.24f : 0.05f, 0.02f);
            // Looks only at later bones, so it relies on parents standing before their children;
            // the first child found sets the end.
            for (int child = bone + 1; child < Skeleton.BoneCount; child++)
            {
                if (Skeleton.Parents[child] == bone)
                {
                    end = joints[child];
                    break;
                }
            }

            AddBlock(bone, joints[bone], end, bone is (int)Bone.Head or (int)Bone.Hips or (int)Bone.Spine or (int)Bone.Chest ? Thickness * 1.8f : Thickness, positions, normals, bones, indices);
        }

        var mesh = new MeshData
        {
            Positions = [.. positions], Normals = [.. normals], TexCoords = new Vector2[positions.Count], Indices = [.. indices],
            Colors = [.. positions.Select(_ => Color.White.Packed)], BoneIndices = [.. bones], BoneWeights = [.. positions.SelectMany(_ => (byte[])[255, 0, 0, 0])],
            Parts = [new MeshPart("person", 0, indices.Count)],
        };
        mesh.RecalculateBounds();
        uint pixel = s_color.WithAlpha(0f).Packed;
        // The three levels are one and the same mesh object, so a change to one shows in all.
        return new PersonModel
        {
            Id = id, Name = id, Joints = joints.ToArray(), HeadTop = 1.75f, EyeHeight = 1.62f, Levels = [mesh, mesh, mesh],
            PictureSize = 1, Picture = [(byte)pixel, (byte)(pixel >> 8), (byte)(pixel >> 16), (byte)(pixel >> 24)],
        };
    }

    private static void AddBlock(int bone, Vector3 from, Vector3 to, float half, List<Vector3> positions, List<Vector3> normals, List<byte> bones, List<ushort> indices)
    {
        Quaternion turn = Maths.FromTo(Vector3.UnitY, to - from);
        float length = Vector3.Distance(from, to);
        for (int side = 0; side < 6; side++)
        {
            Vector3 normal = side switch { 0 => Vector3.UnitX, 1 => -Vector3.UnitX, 2 => Vector3.UnitY, 3 => -Vector3.UnitY, 4 => Vector3.UnitZ, _ => -Vector3.UnitZ };
            Vector3 across = side is 2 or 3 ? Vector3.UnitX : Vector3.UnitY;
            Vector3 third = Vector3.Cross(normal, across);
            // Faces share no corners, because each needs its own normal.
            int first = positions.Count;
            for (int corner = 0; corner < 4; corner++)
            {
                Vector3 p = normal + across * ((corner & 1) == 0 ? -1f : 1f) + third * ((corner & 2) == 0 ? -1f : 1f);
                // Brings y from −1…1 to 0…length, so that the block reaches from joint to joint:
                // (1, −1, −1) becomes (half, 0, −half) before the turn.
                positions.Add(from + Vector3.Transform(new Vector3(p.X * half, (p.Y + 1f) * 0.5f * length, p.Z * half), turn));
                normals.Add(Vector3.Transform(normal, turn));
                bones.AddRange([(byte)bone, 0, 0, 0]);
            }

            // Seen from outside they run counter-clockwise in the left-handed world.
            indices.AddRange([(ushort)first, (ushort)(first + 2), (ushort)(first + 1), (ushort)(first + 1), (ushort)(first + 2), (ushort)(first + 3)]);
        }
    }
}
