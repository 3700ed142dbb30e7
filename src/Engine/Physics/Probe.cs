using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>What is moved through the world to feel for things: a sphere, a capsule or a turned box.</summary>
internal struct Probe
{
    /// <summary>A probe nearer than this touches.</summary>
    public const float TouchingGap = 1e-4f;

    private const int MostSteps = 32;

    public Vector3 Center;

    /// <summary>From the centre to one end of a capsule's inner line.</summary>
    public Vector3 HalfLine;
    public float Radius;

    public static Probe Sphere(Vector3 center, float radius) => new() { Center = center, Radius = radius };

    public static Probe Capsule(Vector3 from, Vector3 to, float radius) =>
        new() { Center = (from + to) * 0.5f, HalfLine = (to - from) * 0.5f, Radius = radius };

    public readonly Vector3 Reach => Vector3.Abs(HalfLine) + new Vector3(Radius);

    /// <summary>How far the probe's surface is from a piece that is seen from the probe's centre.</summary>
    public readonly float Gap(in Solid seen, Vector3 moved, out Vector3 point, out Vector3 normal) =>
        seen.Gap(moved - HalfLine, moved + HalfLine, out point, out normal) - Radius;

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
