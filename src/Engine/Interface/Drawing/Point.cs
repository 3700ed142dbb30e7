using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>A corner of a free triangle.</summary>
public readonly record struct Point(Vector2 Place, uint Color);
