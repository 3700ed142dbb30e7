using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>A place on the map and the direction in which a thing there looks (degrees, clockwise from north).</summary>
public readonly record struct Spot(Vector2 Place, float Yaw);
