using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>Triangles without pictures or bones: what the mesher makes and the simplifier reduces.</summary>
internal sealed record Surface(Vector3[] Points, int[] Triangles);
