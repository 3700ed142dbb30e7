/*
 * Turns the plan's directions into degrees and unit vectors, and vectors back into degrees.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>Directions as the plan writes them: a compass letter or degrees clockwise from north.</summary>
public static class Compass
{
    private static readonly string[] Letters = ["N", "NE", "E", "SE", "S", "SW", "W", "NW"];

    public static float Yaw(string text, PlanLine line)
    {
        // Letters stand 45 degrees apart, so SE at index 3 gives 135. Only capitals match, and
        // degrees are returned as written, without wrapping at 360.
        int index = Array.IndexOf(Letters, text);
        return index >= 0 ? index * 45f : PlanLine.IsNumber(text) ? line.Parse(text) : throw line.Fault($"'{text}' is no direction; write N, NE, E ... or degrees.");
    }

    public static Vector2 Direction(string text, PlanLine line) => Direction(Yaw(text, line));

    public static Vector2 Direction(float yaw)
    {
        (float sin, float cos) = MathF.SinCos(yaw * Maths.DegreesToRadians);
        // Sine comes first because 0 is north: 0 gives (0, 1) and 90 gives (1, 0).
        return new Vector2(sin, cos);
    }

    public static float Yaw(Vector2 direction) => Maths.Yaw(new Vector3(direction.X, 0f, direction.Y));
}
