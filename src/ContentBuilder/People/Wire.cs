using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;

namespace Corvane.ContentBuilder.People;

/// <summary>A thin round bar along a path, in the body's millimetres: what is too fine to be a solid.</summary>
internal sealed record Wire(Vector3[] Path, float Radius, Color Color, Bone Bone = Bone.Head);
