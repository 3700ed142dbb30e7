using System.Numerics;

namespace Corvane.ContentBuilder.Town.Layout;

/// <summary>The cable from a pole to a house.</summary>
public sealed record PlacedDrop(Vector3 Pole, Vector3 House);
