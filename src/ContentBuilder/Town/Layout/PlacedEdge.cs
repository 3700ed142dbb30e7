using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A short piece of what closes the open ground: wall, hedge, wire, rail or chain. The open side lies on its left.</summary>
/// <param name="IsFirst">Nothing of its kind stands before it, so that its first end needs a post, too.</param>
public sealed record PlacedEdge(string Kind, Vector2 From, Vector2 To, bool Gate = false, bool IsFirst = false)
{
    /// <summary>A house stands here. Nothing is built, but nobody slips past its corner into the back gardens.</summary>
    public const string House = "house";
}
