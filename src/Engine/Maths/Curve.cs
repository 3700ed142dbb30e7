/*
 * Evaluates a piecewise cubic whose points carry their own slopes on either side. Evaluate walks
 * the points from the first to find the span around the input, so they must be given in ascending
 * order of At; nothing here sorts them.
 */
namespace Corvane.Engine;

/// <summary>A smooth line through authored points. Before the first and after the last it stays level.</summary>
public sealed class Curve(params Curve.Point[] points)
{
    public readonly record struct Point(float At, float Value, float SlopeIn, float SlopeOut);

    /// <summary>From 0 at 0 to 1 at 1.</summary>
    public static readonly Curve Linear = new(new Point(0f, 0f, 1f, 1f), new Point(1f, 1f, 1f, 1f));

    private readonly Point[] _points = points;

    public IReadOnlyList<Point> Points => _points;

    /// <summary>A line through points that bends evenly in each.</summary>
    public static Curve Through(params ReadOnlySpan<(float At, float Value)> points)
    {
        var shaped = new Point[points.Length];
        for (int i = 0; i < points.Length; i++)
        {
            (float At, float Value) before = points[Math.Max(i - 1, 0)];
            (float At, float Value) after = points[Math.Min(i + 1, points.Length - 1)];
            // The slope runs from neighbour to neighbour, and an end point stands in for its own
            // missing one: (0, 0), (1, 1), (2, 4) get slopes 1, 2 and 3.
            float slope = after.At > before.At ? (after.Value - before.Value) / (after.At - before.At) : 0f;
            shaped[i] = new Point(points[i].At, points[i].Value, slope, slope);
        }

        return new Curve(shaped);
    }

    public float Evaluate(float at)
    {
        if (_points.Length == 0)
        {
            return 0f;
        }

        // Written as a negation so that NaN also lands on the first value.
        if (!(at > _points[0].At))
        {
            return _points[0].Value;
        }

        for (int i = 1; i < _points.Length; i++)
        {
            Point to = _points[i];
            // Passing over equality keeps length above zero even where two points share an At; the
            // later one then counts.
            if (at >= to.At)
            {
                continue;
            }

            Point from = _points[i - 1];
            float length = to.At - from.At;
            float t = (at - from.At) / length;
            float t2 = t * t;
            float t3 = t2 * t;
            // Slopes are per unit of At while t runs from 0 to 1, hence the factor length.
            return (2f * t3 - 3f * t2 + 1f) * from.Value + (t3 - 2f * t2 + t) * length * from.SlopeOut
                + (3f * t2 - 2f * t3) * to.Value + (t3 - t2) * length * to.SlopeIn;
        }

        return _points[^1].Value;
    }
}
