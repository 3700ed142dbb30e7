using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.Engine.Graphics;

/// <summary>
/// A chain of stiff pieces that hangs from a bone: a strand of hair, a stretch of a skirt.
/// Its bones follow those of the skeleton in the mesh, one for each piece.
/// </summary>
public readonly record struct HangingColumn(HangingKind Kind, Bone Anchor, int FirstBone, Vector3[] Points)
{
    /// <summary>One fewer than its points: the first is held, the others swing.</summary>
    public int BoneCount => Points.Length - 1;
}
