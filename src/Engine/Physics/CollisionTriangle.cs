using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>A solid triangle, counter-clockwise seen from its outer side.</summary>
public readonly record struct CollisionTriangle(Vector3 A, Vector3 B, Vector3 C, GroundKind Ground);
