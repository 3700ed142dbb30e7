namespace Corvane.Desktop.Interface;

/// <summary>The ways to paint a quad, the cheapest first.</summary>
internal enum QuadShaderKind
{
    Flat,

    /// <summary>A picture just as it is.</summary>
    Copy,
    Picture,
    Edge,
    Paint,
}
