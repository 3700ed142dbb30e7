using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>One thing somebody wears or is: a solid and how it is painted.</summary>
internal sealed class Piece
{
    public required string Name { get; init; }

    public required Part Part { get; init; }

    public Stuff Stuff { get; init; }

    /// <summary>Nothing of it lies outside.</summary>
    public required Box Bounds { get; init; }

    public required Func<Vector3, float> Distance { get; init; }

    /// <summary>Colours one spot of the surface.</summary>
    public required Painter Paint { get; init; }

    /// <summary>How many other things it lies on; where two meet, the upper one decides the colour of the edge.</summary>
    public int Rank { get; init; }

    /// <summary>No dark line where it ends on what lies below: skin that goes on, hair that fades out.</summary>
    public bool Soft { get; init; }
}
