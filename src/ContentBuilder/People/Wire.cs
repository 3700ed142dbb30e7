using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.ContentBuilder.People;

/// <summary>A thin round bar along a path, in the body's millimetres: what is too fine to be a solid.</summary>
internal sealed record Wire(Vector3[] Path, float Radius, Color Color, Bone Bone = Bone.Head)
{
    /// <summary>Where it is a flat sheet: half its width at each point of the path.</summary>
    public Vector3[]? Across { get; init; }

    /// <summary>The part of a costume that it comes and goes with, if it is only one.</summary>
    public Part? Part { get; init; }
}
