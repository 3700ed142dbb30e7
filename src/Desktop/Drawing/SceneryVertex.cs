using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Drawing;

/// <summary>What a corner of scenery shows. Where it is and where its surface looks lie in rows of their own, which are searched for every picture.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct SceneryVertex
{
    public Vector2 Place;
    public uint Color;
}
