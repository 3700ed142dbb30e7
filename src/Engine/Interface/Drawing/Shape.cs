using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>One shape of the draw list: where it stands, its colours, and numbers that its kind explains.</summary>
public struct Shape
{
    public ShapeKind Kind;

    /// <summary>From the shape's own space to the canvas.</summary>
    public Matrix3x2 Place;
    public Area Area;

    /// <summary>Colours from top to bottom, or from left to right when <see cref="IsAcross"/>; packed, not multiplied by alpha.</summary>
    public uint Top, Bottom, Line;

    /// <summary>The colour of what lies behind: the depth of lettering.</summary>
    public uint Behind;
    public bool IsAcross;
    public float LineWidth;

    /// <summary>Radii: upper left, upper right, lower right, lower left.</summary>
    public Vector4 Corners;
    public Vector4 First, Second;

    /// <summary>Which clip of the list holds, -1 for none.</summary>
    public int Clip;

    /// <summary>Its picture, text or first triangle in the list.</summary>
    public int Reference;
    public int Count;
}
