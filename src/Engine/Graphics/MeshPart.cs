namespace Corvane.Engine.Graphics;

/// <summary>A stretch of a mesh's triangles that is drawn with one material.</summary>
public readonly record struct MeshPart(string Material, int FirstIndex, int IndexCount);
