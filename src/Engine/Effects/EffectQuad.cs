using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Effects;

/// <summary>A drawn piece of an effect: four free corners, and what of which picture lies between them.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct EffectQuad
{
    public Vector3 A, B, C, D;

    /// <summary>Where the corners lie in the picture's cell, from −1 to 1.</summary>
    public Vector2 PlaceA, PlaceB, PlaceC, PlaceD;

    /// <summary>The cell, how much of it is gone, the rim's width, and how much nearer to the eye it counts.</summary>
    public Vector4 Form;

    /// <summary>Softness of the edge, glow, and strength.</summary>
    public Vector3 Light;

    public uint Paint, Core, Rim;
}
