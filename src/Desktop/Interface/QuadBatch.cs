namespace Corvane.Desktop.Interface;

/// <summary>Quads that are drawn in one call.</summary>
internal readonly record struct QuadBatch(QuadShaderKind Shader, uint Texture, int Clip, int First);
