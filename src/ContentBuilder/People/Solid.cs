using System.Numerics;
using System.Runtime.CompilerServices;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Distance functions in millimetres, negative inside, and the ways to melt them together.
/// </summary>
internal static class Solid
{
    /// <summary>Both solids, with a soft transition of the given width.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Join(float a, float b, float blend)
    {
        float h = MathF.Max(blend - MathF.Abs(a - b), 0f) / blend;
        return MathF.Min(a, b) - h * h * blend * 0.25f;
    }

    /// <summary>What lies in both.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Common(float a, float b, float blend) => -Join(-a, -b, blend);

    /// <summary>The first without the second.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Cut(float a, float b, float blend) => -Join(-a, b, blend);

    public static float Ellipsoid(Vector3 p, Vector3 center, Vector3 radii)
    {
        Vector3 q = (p - center) / radii;
        float k0 = q.Length();
        float k1 = (q / radii).Length();
        return k1 < 1e-6f ? -MathF.Min(radii.X, MathF.Min(radii.Y, radii.Z)) : k0 * (k0 - 1f) / k1;
    }

    /// <summary>A bar with round ends of two radii.</summary>
    public static float Bar(Vector3 p, Vector3 a, Vector3 b, float radiusA, float radiusB)
    {
        Vector3 ab = b - a;
        float t = Share(Vector3.Dot(p - a, ab) / ab.LengthSquared());
        return Vector3.Distance(p, a + ab * t) - (radiusA + (radiusB - radiusA) * t);
    }

    public static float Block(Vector3 p, Vector3 center, Vector3 half, float round)
    {
        Vector3 q = Vector3.Abs(p - center) - half + new Vector3(round);
        return Vector3.Max(q, Vector3.Zero).Length() + MathF.Min(MathF.Max(q.X, MathF.Max(q.Y, q.Z)), 0f) - round;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Smooth(float from, float to, float value)
    {
        float t = Share((value - from) / (to - from));
        return t * t * (3f - 2f * t);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static float Share(float t) => t > 0f ? (t < 1f ? t : 1f) : 0f;
}
