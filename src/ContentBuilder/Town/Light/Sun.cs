using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Light;

/// <summary>Where the sun, or the moon, stands in a period of the day, and the linear colour of its light.</summary>
/// <param name="Yaw">Clockwise from north.</param>
/// <param name="Height">Degrees above the horizon.</param>
public readonly record struct Sun(float Yaw, float Height, Vector3 Light)
{
    /// <summary>In the order of the light layers of a mesh.</summary>
    public static readonly IReadOnlyList<Sun> Periods =
    [
        new(158f, 37f, new Vector3(1.75f, 1.45f, 1.02f)),
        new(238f, 52f, new Vector3(2.10f, 1.89f, 1.47f)),
        new(301f, 16f, new Vector3(2.90f, 1.33f, 0.46f)),
        new(140f, 48f, new Vector3(0.09f, 0.14f, 0.30f)),
    ];

    /// <summary>Points to the sun.</summary>
    public Vector3 Direction => Vector3.Transform(Vector3.UnitZ, Maths.Turn(Yaw, -Height));
}
