using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <summary>The people of one frame with their bones, ready to be drawn several times.</summary>
public sealed class Crowd
{
    /// <summary>Up to here people are drawn as in a portrait, from there on as usual, and then roughly.</summary>
    private const float PortraitEnd = 2.6f, RoughFrom = 7f;

    /// <summary>The shade below a grown person.</summary>
    public const float PersonShade = 0.48f;

    private Matrix4x4[] _bones = new Matrix4x4[32 * PersonRenderer.MostBones];
    private int _used;

    public List<Member> Members { get; } = [];

    /// <summary>How finely somebody is drawn at a distance.</summary>
    /// <param name="coarseness">Makes everybody count as farther away.</param>
    public static int LevelAt(float distance, float coarseness) =>
        distance < PortraitEnd ? PersonModel.Portrait : distance * coarseness < RoughFrom ? PersonModel.Near : PersonModel.Far;

    public void Clear()
    {
        Members.Clear();
        _used = 0;
    }

    /// <summary>Adds somebody; his bones go into the given space.</summary>
    /// <param name="fill">Room for all bones a person may have.</param>
    /// <param name="shade">How far around him the ground darkens, in metres; of several parts of one body only one does that.</param>
    public void Add(PersonShape shape, int level, Vector3 place, in PersonLook look, out Span<Matrix4x4> fill, float shade = PersonShade)
    {
        int bones = shape.Model.BoneCount;
        if (_used + bones > _bones.Length)
        {
            Array.Resize(ref _bones, _bones.Length * 2);
        }

        fill = _bones.AsSpan(_used, bones);
        Members.Add(new Member(shape, level, place, look, _used, bones, shade));
        _used += bones;
    }

    public ReadOnlySpan<Matrix4x4> BonesOf(in Member member) => _bones.AsSpan(member.FirstBone, member.BoneCount);

    /// <param name="Place">On the ground, below him.</param>
    public readonly record struct Member(PersonShape Shape, int Level, Vector3 Place, PersonLook Look, int FirstBone, int BoneCount, float Shade);
}
