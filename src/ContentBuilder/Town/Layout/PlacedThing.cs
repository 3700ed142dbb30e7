namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>Anything smaller than a building: a bench, a tree, a cart.</summary>
public sealed record PlacedThing(string Kind, Pose Pose, int Seed, float Size = 1f);
