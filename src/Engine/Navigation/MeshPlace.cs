using System.Numerics;

namespace Corvane.Engine.Navigation;

/// <summary>A point on a navigation mesh.</summary>
internal readonly record struct MeshPlace(int Triangle, Vector3 Position)
{
    public static readonly MeshPlace None = new(-1, default);

    public bool IsReal => Triangle >= 0;
}
