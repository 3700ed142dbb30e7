using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town;

/// <summary>Where a thing stands and which way it is turned (degrees, clockwise seen from above).</summary>
/// <param name="Lean">Degrees to its left, as on a side stand.</param>
public readonly record struct Pose(Vector3 Origin, float Yaw, float Lean = 0f)
{
    public static readonly Pose None = new(Vector3.Zero, 0f);

    private (float Sin, float Cos) Turn => MathF.SinCos(Yaw * Maths.DegreesToRadians);

    public Vector3 Point(Vector3 local) => Origin + Direction(local);

    public Vector3 Direction(Vector3 local)
    {
        if (Lean != 0f)
        {
            (float side, float up) = MathF.SinCos(Lean * Maths.DegreesToRadians);
            local = new Vector3(local.X * up - local.Y * side, local.Y * up + local.X * side, local.Z);
        }

        (float sin, float cos) = Turn;
        return new Vector3(local.X * cos + local.Z * sin, local.Y, local.Z * cos - local.X * sin);
    }

    /// <summary>Where a point of the world lies in this pose's own space, were it upright.</summary>
    public Vector3 Local(Vector3 point)
    {
        (float sin, float cos) = Turn;
        Vector3 away = point - Origin;
        return new Vector3(away.X * cos - away.Z * sin, away.Y, away.X * sin + away.Z * cos);
    }

    /// <summary>A pose given in this one's own space.</summary>
    public Pose Then(Vector3 origin, float yaw = 0f) => new(Point(origin), Yaw + yaw);
}
