using System.Numerics;
using Corvane.Engine;

namespace Corvane.Desktop.Drawing;

/// <summary>Tells what lies outside a picture.</summary>
public static class Frustum
{
    /// <summary>Whether a box may touch the picture: not all its corners lie beyond one and the same edge.</summary>
    public static bool Sees(in Matrix4x4 toCube, in Box box)
    {
        int beyond = 63;
        for (int i = 0; i < 8 && beyond != 0; i++)
        {
            Vector4 p = Vector4.Transform(new Vector3((i & 1) == 0 ? box.Min.X : box.Max.X, (i & 2) == 0 ? box.Min.Y : box.Max.Y, (i & 4) == 0 ? box.Min.Z : box.Max.Z), toCube);
            beyond &= (p.X < -p.W ? 1 : 0) | (p.X > p.W ? 2 : 0) | (p.Y < -p.W ? 4 : 0) | (p.Y > p.W ? 8 : 0) | (p.Z < -p.W ? 16 : 0) | (p.Z > p.W ? 32 : 0);
        }

        return beyond == 0;
    }
}
