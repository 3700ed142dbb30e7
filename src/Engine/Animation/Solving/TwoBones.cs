using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>An arm or a leg: two bones that reach for a point and bend towards a direction.</summary>
internal static class TwoBones
{
    private static readonly float s_smallestFold = MathF.Cos(39f * Maths.DegreesToRadians);

    /// <summary>Places the middle joint and the end of a limb.</summary>
    /// <param name="end">The goal; afterwards where the limb really ends, since nothing is ever stretched.</param>
    /// <param name="soft">From this share of the full length on, the limb straightens ever more slowly.</param>
    /// <param name="pole">Where the middle joint points; afterwards at right angles to the limb.</param>
    public static Vector3 Bend(Vector3 start, ref Vector3 end, float upper, float lower, float soft, ref Vector3 pole)
    {
        Vector3 way = end - start;
        float distance = way.Length();
        Vector3 along = distance > Maths.SmallestLength ? way / distance : -Vector3.UnitY;
        float full = upper + lower;
        float near = full * soft;
        if (distance > near)
        {
            float rest = full - near;
            distance = full - rest * MathF.Exp((near - distance) / rest);
        }

        float folded = MathF.Sqrt(upper * upper + lower * lower - 2f * upper * lower * s_smallestFold);
        distance = MathF.Max(distance, folded);
        end = start + along * distance;

        pole -= along * Vector3.Dot(pole, along);
        pole = Maths.Normalize(pole);
        if (pole == Vector3.Zero)
        {
            pole = Maths.Normalize(Vector3.Cross(along, MathF.Abs(along.X) < 0.9f ? Vector3.UnitX : Vector3.UnitY));
        }

        float foot = (distance * distance + upper * upper - lower * lower) / (2f * distance);
        float height = MathF.Sqrt(MathF.Max(0f, upper * upper - foot * foot));
        return start + along * foot + pole * height;
    }

    /// <summary>Turns the middle joint about the line from start to end just far enough to lift it to a height.</summary>
    /// <param name="outward">The way it turns where both ways are equal.</param>
    public static void KeepAbove(float height, Vector3 start, Vector3 end, ref Vector3 middle, ref Vector3 pole, Vector3 outward)
    {
        if (middle.Y >= height)
        {
            return;
        }

        Vector3 along = Maths.Normalize(end - start);
        Vector3 centre = start + along * Vector3.Dot(middle - start, along);
        float radius = Vector3.Distance(middle, centre);
        Vector3 side = Vector3.Cross(along, pole);
        float steepest = MathF.Sqrt(pole.Y * pole.Y + side.Y * side.Y);
        if (radius * steepest < 1e-4f)
        {
            return;
        }

        float top = MathF.Atan2(side.Y, pole.Y);
        float room = MathF.Acos(Math.Clamp((height - centre.Y) / (radius * steepest), -1f, 1f));
        float one = WithinHalf(top + room), other = WithinHalf(top - room);
        bool isOutward = Vector3.Dot(side, outward) * one > 0f;
        float angle = MathF.Abs(MathF.Abs(one) - MathF.Abs(other)) < 0.02f ? (isOutward ? one : other) : MathF.Abs(one) < MathF.Abs(other) ? one : other;
        pole = pole * MathF.Cos(angle) + side * MathF.Sin(angle);
        middle = centre + pole * radius;
    }

    private static float WithinHalf(float angle) => angle > MathF.PI ? angle - MathF.Tau : angle < -MathF.PI ? angle + MathF.Tau : angle;
}
