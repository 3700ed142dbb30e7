/*
 * Finds where two stretches of line come nearest, by solving for both as endless lines and then
 * clamping to their ends.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

internal static class Lines
{
    /// <summary>The distance between two stretches of line, either of which may be a point, and where they are nearest.</summary>
    public static float Nearest(Vector3 a, Vector3 b, Vector3 c, Vector3 d, out Vector3 onFirst, out Vector3 onSecond) =>
        MathF.Sqrt(NearestSquared(a, b, c, d, out onFirst, out onSecond));

    /// <summary>
    /// Shares s and t run from 0 to 1 along the first and second stretch. From (0, 0, 0) to (4, 0,
    /// 0) and from (1, 2, 0) to (1, 5, 0), s is 36 / 144 = 0.25 and t would be -6 / 9, so t becomes
    /// 0 and the result is 4.
    /// </summary>
    public static float NearestSquared(Vector3 a, Vector3 b, Vector3 c, Vector3 d, out Vector3 onFirst, out Vector3 onSecond)
    {
        Vector3 first = b - a;
        Vector3 second = d - c;
        Vector3 between = a - c;
        float firstSquared = first.LengthSquared();
        float secondSquared = second.LengthSquared();
        float secondOffset = Vector3.Dot(second, between);
        float s = 0f;
        float t;
        if (firstSquared <= 1e-12f)
        {
            t = secondSquared <= 1e-12f ? 0f : Maths.Clamp01(secondOffset / secondSquared);
        }
        else
        {
            float firstOffset = Vector3.Dot(first, between);
            if (secondSquared <= 1e-12f)
            {
                t = 0f;
                s = Maths.Clamp01(-firstOffset / firstSquared);
            }
            else
            {
                float both = Vector3.Dot(first, second);
                float spread = firstSquared * secondSquared - both * both;
                // Parallel stretches have no single nearest pair, so s stays 0 and t follows from
                // it.
                if (spread > 1e-7f * firstSquared * secondSquared)
                {
                    s = Maths.Clamp01((both * secondOffset - firstOffset * secondSquared) / spread);
                }

                t = (both * s + secondOffset) / secondSquared;
                // Once t is clamped, the old s no longer fits and is found again for that end.
                if (t < 0f)
                {
                    t = 0f;
                    s = Maths.Clamp01(-firstOffset / firstSquared);
                }
                else if (t > 1f)
                {
                    t = 1f;
                    s = Maths.Clamp01((both - firstOffset) / firstSquared);
                }
            }
        }

        onFirst = a + first * s;
        onSecond = c + second * t;
        return (onFirst - onSecond).LengthSquared();
    }
}
