using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Desktop.Drawing;

/// <summary>Where the surface looks at a corner, as the graphics card reads it.</summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly struct Facing
{
    private readonly sbyte _x, _y, _z, _spare;

    public Facing(Vector3 way)
    {
        Vector3 n = way * sbyte.MaxValue;
        (_x, _y, _z, _spare) = ((sbyte)MathF.Round(n.X), (sbyte)MathF.Round(n.Y), (sbyte)MathF.Round(n.Z), 0);
    }

    public Vector3 Way => new Vector3(_x, _y, _z) / sbyte.MaxValue;
}
