using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>A short piece of what closes the open ground: wall, hedge, wire, rail or chain. The open side lies on its left.</summary>
public sealed record PlacedEdge(string Kind, Vector2 From, Vector2 To, bool Gate = false);
