using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>The shape of a sweep: a sphere, a capsule or a turned box.</summary>
internal struct Probe
{
    /// <summary>A probe nearer than this touches.</summary>
    public const float TouchingGap = 1e-4f;

    private const int MostSteps = 32;

    /// <summary>A box's edges are rounded this much; distances between rounded bodies have exact directions.</summary>
    private const float BoxRounding = 0.005f;

    public Vector3 Center;

    /// <summary>From the centre to one end of a capsule's inner line.</summary>
    public Vector3 HalfLine;
    public float Radius;
    private Vector3 _half;
    private Quaternion _turn;

    public static Probe Sphere(Vector3 center, float radius) => new() { Center = center, Radius = radius };

    public static Probe Capsule(Vector3 from, Vector3 to, float radius) =>
        new() { Center = (from + to) * 0.5f, HalfLine = (to - from) * 0.5f, Radius = radius };

    public static Probe Box(Vector3 center, Vector3 halfSize, Quaternion turn)
    {
        float rounding = MathF.Min(BoxRounding, 0.5f * MathF.Min(halfSize.X, MathF.Min(halfSize.Y, halfSize.Z)));
        return new Probe { Center = center, Radius = rounding, _half = halfSize - new Vector3(rounding), _turn = turn };
    }

    /// <summary>The sweep shape of a collider. A hull is swept as the box around it.</summary>
    public static Probe Of(in Solid solid) => solid.Kind switch
    {
        SolidKind.Capsule => Capsule(solid.A, solid.B, solid.Radius),
        SolidKind.Box => Box(solid.A, solid.B, solid.Turn),
        _ => Box(solid.Bounds.Center, solid.Bounds.Size * 0.5f, Quaternion.Identity),
    };

    private readonly bool IsBox => _half.X > 0f;

    public readonly Vector3 Reach =>
        (IsBox ? Solid.Box(Vector3.Zero, _half, _turn, default).Bounds.Max : Vector3.Abs(HalfLine)) + new Vector3(Radius);

    /// <summary>Distance between the probe's surface and a shape given relative to the probe's centre.</summary>
    public readonly float Gap(in Solid seen, Vector3 moved, out Vector3 point, out Vector3 normal)
    {
        if (!IsBox)
        {
            return seen.Gap(moved - HalfLine, moved + HalfLine, out point, out normal) - Radius;
        }

        float gap = ConvexGap.Between(Solid.Box(Vector3.Zero, _half, _turn, default), moved, seen, out point, out normal);
        point += normal * seen.Radius;
        return gap - Radius - seen.Radius;
    }

    /// <summary>Whether it stays on one side of a triangle's plane all along a way: the cheapest reason not to look closer.</summary>
    public readonly bool StaysOff(in Solid seen, Vector3 from, Vector3 way, float gap)
    {
        if (seen.Kind != SolidKind.Triangle)
        {
            return false;
        }

        float reach = gap + Radius + (IsBox
            ? Vector3.Dot(Vector3.Abs(Vector3.Transform(seen.Face, Quaternion.Conjugate(_turn))), _half)
            : MathF.Abs(Vector3.Dot(seen.Face, HalfLine)));
        float start = Vector3.Dot(seen.Face, from - seen.A);
        float end = start + Vector3.Dot(seen.Face, way);
        return (start > reach && end > reach) || (start < -reach && end < -reach);
    }

    /// <summary>
    /// Finds where a moving probe comes as near as <paramref name="gap"/> to a piece. The distance between convex bodies is
    /// a convex function of the way, so steps along its slope approach the place from before and never jump over it.
    /// </summary>
    public readonly bool Sweep(in Solid seen, Vector3 direction, float length, float gap, float from, out float distance, out Vector3 point, out Vector3 normal)
    {
        distance = from;
        float left = Gap(seen, direction * distance, out point, out normal) - gap;
        for (int step = 0; step < MostSteps && left > 1e-5f; step++)
        {
            float speed = -Vector3.Dot(direction, normal);
            if (speed <= 1e-6f)
            {
                return false;
            }

            distance += left / speed;
            if (distance > length)
            {
                return false;
            }

            left = Gap(seen, direction * distance, out point, out normal) - gap;
        }

        return left <= 1e-3f;
    }
}
