/*
 * Measures distances to closed outlines and builds rectangles as outlines, with corners in the
 * order lower left, lower right, upper right, upper left before any turn.
 */
using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>Closed outlines.</summary>
public static class Shape
{
    /// <summary>The distance to an outline, negative inside.</summary>
    public static float Distance(IReadOnlyList<Vector2> outline, Vector2 p)
    {
        float best = float.MaxValue;
        bool inside = false;
        // Starting at the last point includes the closing edge, so the first point need not be
        // repeated. An empty outline throws.
        Vector2 a = outline[^1];
        for (int i = 0; i < outline.Count; i++)
        {
            Vector2 b = outline[i], edge = b - a;
            // The lower bound avoids dividing by zero when two neighbouring points are equal.
            float t = Maths.Clamp01(Vector2.Dot(p - a, edge) / MathF.Max(edge.LengthSquared(), 1e-6f));
            best = MathF.Min(best, (a + edge * t - p).LengthSquared());
            // Counts edges to the right of the point; an odd number means inside. The first test
            // also rules out level edges, whose division would fail.
            if (a.Y > p.Y != b.Y > p.Y && p.X < a.X + (b.X - a.X) * (p.Y - a.Y) / (b.Y - a.Y))
            {
                inside = !inside;
            }

            a = b;
        }

        return inside ? -MathF.Sqrt(best) : MathF.Sqrt(best);
    }

    public static Vector2[] Rectangle(Vector2 a, Vector2 b) =>
        [new(MathF.Min(a.X, b.X), MathF.Min(a.Y, b.Y)), new(MathF.Max(a.X, b.X), MathF.Min(a.Y, b.Y)), new(MathF.Max(a.X, b.X), MathF.Max(a.Y, b.Y)), new(MathF.Min(a.X, b.X), MathF.Max(a.Y, b.Y))];

    /// <summary>A rectangle that is turned clockwise.</summary>
    public static Vector2[] Rectangle(Vector2 middle, Vector2 size, float yaw)
    {
        Vector2 up = Compass.Direction(yaw) * size.Y / 2f, right = Compass.Direction(yaw + 90f) * size.X / 2f;
        return [middle - right - up, middle + right - up, middle + right + up, middle - right + up];
    }
}
