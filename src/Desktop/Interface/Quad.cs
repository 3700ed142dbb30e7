using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Interface;

/// <summary>A shape as the graphics card gets it. What the vectors mean depends on its shader.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct Quad
{
    /// <summary>Where its upper left corner stands, and what a step to the right is there.</summary>
    public Vector2 Origin, Across;

    /// <summary>What a step down is, and how large the shape is in steps.</summary>
    public Vector2 Down, Size;

    /// <summary>The part of it that is painted, in steps: left, top, right, bottom.</summary>
    public Vector4 Range;
    public Vector4 First, Second, Third;
    public uint Top, Bottom, Line, Behind;
}
