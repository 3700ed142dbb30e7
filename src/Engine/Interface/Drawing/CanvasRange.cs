using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>The shapes of one canvas in the draw list; those in the world also say where they stand.</summary>
public readonly record struct CanvasRange(int Canvas, int FirstShape, int ShapeCount, bool IsInWorld, Matrix4x4 ToWorld);
