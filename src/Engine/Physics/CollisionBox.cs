using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>A solid box that is turned about the vertical axis only.</summary>
/// <param name="Yaw">Degrees, clockwise seen from above.</param>
public readonly record struct CollisionBox(Vector3 Center, Vector3 HalfSize, float Yaw, GroundKind Ground);
