using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.People;

/// <summary>A corner of a resting person; a shade below 0 has no outline.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct PersonVertex
{
    public Vector3 Position;
    public sbyte NormalX, NormalY, NormalZ, Shade;
    public ushort PlaceX, PlaceY;
    public uint Bones;
    public uint Weights;
}
