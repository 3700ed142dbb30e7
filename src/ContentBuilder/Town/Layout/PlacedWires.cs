namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>The cables between two poles.</summary>
public sealed record PlacedWires(Pose From, Pose To, int Seed);
