using System.Numerics;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>A part of the town that is loaded as one piece.</summary>
/// <param name="Edge">What closes the ground beside its streets: wall, hedge or wire.</param>
/// <param name="Lamps">Colours and dims its street lamps, so that each part of the town has a night of its own.</param>
public sealed record ChunkArea(string Name, float Left, float Right, float Bottom, float Top, string Area, string Gang, string Edge, string Title, bool Apart, Vector3 Lamps, string Corner = "")
{
    public bool Contains(Vector2 p) => p.X >= Left && p.X < Right && p.Y >= Bottom && p.Y < Top;
}
