namespace Corvane.Desktop.Drawing;

/// <summary>From where a triangle of scenery can be seen.</summary>
internal enum TriangleKind
{
    OneSided,

    /// <summary>Leaves.</summary>
    TwoSided,

    /// <summary>Wires get their thickness only while they are drawn.</summary>
    Wire,
}
