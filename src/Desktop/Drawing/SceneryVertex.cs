using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Drawing;

/// <summary>A corner of scenery as the graphics card reads it.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct SceneryVertex
{
    public Vector3 Position;
    public sbyte NormalX, NormalY, NormalZ, Spare;
    public Vector2 Place;
    public uint Color;
}
