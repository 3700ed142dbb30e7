using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.People;

/// <summary>A corner of a person where his bones have brought it, as the shader reads it.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct MovedVertex
{
    public Vector3 World;

    /// <summary>The same corner of his outline.</summary>
    public Vector3 Ink;
    public short NormalX, NormalY, NormalZ, Shade;

    /// <summary>In his picture.</summary>
    public uint Place;

    /// <summary>How far along the ways of the light that wanders over him.</summary>
    public Vector2 OnBody;
}
