namespace Corvane.Desktop.Interface;

/// <summary>The four ways to paint a quad, the cheapest first.</summary>
internal enum QuadShaderKind
{
    Flat,
    Picture,
    Edge,
    Paint,
}
