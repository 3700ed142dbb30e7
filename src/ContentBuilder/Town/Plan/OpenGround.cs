using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>A square, yard, green or beach.</summary>
public sealed record OpenGround(string Name, string Title, string Kind, Vector2[] Outline, float? Height, string? Edge, string? Marks)
{
    public float Distance(Vector2 p) => Shape.Distance(Outline, p);
}
