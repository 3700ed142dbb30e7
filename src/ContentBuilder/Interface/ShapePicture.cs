namespace Corvane.ContentBuilder.Interface;

/// <summary>A picture drawn in a box of 100 by 100.</summary>
internal sealed record ShapePicture(string Name, IReadOnlyList<ShapeLayer> Layers);
