using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>A canal, which has a line and a width, or a pond or sea, which has an outline.</summary>
public sealed record Water(string Name, string Title, Route? Line, float Width, Vector2[] Outline)
{
    public float Distance(Vector2 p) => Line != null ? Line.Nearest(p).Distance - Width / 2f : Shape.Distance(Outline, p);
}
