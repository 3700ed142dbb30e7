using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Game.Town;

/// <summary>The finished picture of a place, and which ground it covers.</summary>
public sealed record BakedMap(Picture Picture, Vector2 Center, float HalfX, float HalfZ)
{
    /// <summary>The same picture with letters for the large map; nothing where it has none.</summary>
    public Picture? Large { get; init; }

    public bool Covers(Vector2 place) => MathF.Abs(place.X - Center.X) <= HalfX && MathF.Abs(place.Y - Center.Y) <= HalfZ;
}
