using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Rooms;

/// <summary>What the parts of a thing have in common.</summary>
/// <param name="Color">The thing's own, for parts that name none.</param>
public sealed record PartStyle(IPictures Pictures, Color Color)
{
    /// <summary>For what is seen from across a street only: sharp edges, fewer sides, no backs.</summary>
    public bool IsSimple { get; init; }

    /// <summary>Moves every corner, so that things follow a slope.</summary>
    public Func<Vector3, Vector3>? Bend { get; init; }
}
