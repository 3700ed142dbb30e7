using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Plan;

/// <summary>A line through the town, measured in metres from its first point. A closed one runs on past its end.</summary>
public sealed class Route
{
    private readonly float[] _passed;

    public Route(IEnumerable<Vector2> points, bool closed)
    {
        List<Vector2> all = [.. points];
        if (closed)
        {
            all.Add(all[0]);
        }

        Points = all;
        Closed = closed;
        _passed = new float[all.Count];
        for (int i = 1; i < all.Count; i++)
        {
            _passed[i] = _passed[i - 1] + (all[i] - all[i - 1]).Length();
        }

        Length = _passed[^1];
    }

    /// <summary>A closed line ends with its first point.</summary>
    public IReadOnlyList<Vector2> Points { get; }

    public bool Closed { get; }

    public float Length { get; }

    /// <summary>How far a corner of the line lies from its start.</summary>
    public float Passed(int point) => _passed[point];

    public Vector2 At(float distance)
    {
        int i = Piece(ref distance);
        float length = _passed[i + 1] - _passed[i];
        return length > 0f ? Vector2.Lerp(Points[i], Points[i + 1], (distance - _passed[i]) / length) : Points[i];
    }

    public Vector2 Along(float distance)
    {
        int i = Piece(ref distance);
        return Maths.Normalize(Points[i + 1] - Points[i]);
    }

    /// <summary>To the right of someone who walks along the line.</summary>
    public Vector2 Right(float distance)
    {
        Vector2 along = Along(distance);
        return new Vector2(along.Y, -along.X);
    }

    /// <summary>The place on the line that is nearest to a point, and how far away it is.</summary>
    public (float Passed, float Distance) Nearest(Vector2 point)
    {
        float best = float.MaxValue, passed = 0f;
        for (int i = 0; i + 1 < Points.Count; i++)
        {
            Vector2 piece = Points[i + 1] - Points[i];
            float squared = piece.LengthSquared();
            float t = squared > 0f ? Maths.Clamp01(Vector2.Dot(point - Points[i], piece) / squared) : 0f;
            float distance = (Points[i] + piece * t - point).LengthSquared();
            if (distance < best)
            {
                best = distance;
                passed = _passed[i] + t * (_passed[i + 1] - _passed[i]);
            }
        }

        return (passed, MathF.Sqrt(best));
    }

    /// <summary>The same line moved to its right (or left, when negative); corners stay sharp.</summary>
    public Route Moved(float right)
    {
        var moved = new List<Vector2>();
        int count = Closed ? Points.Count - 1 : Points.Count;
        for (int i = 0; i < count; i++)
        {
            Vector2? before = i > 0 ? Points[i] - Points[i - 1] : Closed ? Points[i] - Points[count - 1] : null;
            Vector2? after = i + 1 < Points.Count ? Points[i + 1] - Points[i] : null;
            Vector2 a = Maths.Normalize(before ?? after!.Value), b = Maths.Normalize(after ?? before!.Value);
            Vector2 sideA = new(a.Y, -a.X), sideB = new(b.Y, -b.X), sum = Maths.Normalize(sideA + sideB);
            moved.Add(Points[i] + sum * (right / MathF.Max(0.4f, Vector2.Dot(sum, sideA))));
        }

        return new Route(moved, Closed);
    }

    private int Piece(ref float distance)
    {
        distance = Closed ? ((distance % Length) + Length) % Length : Math.Clamp(distance, 0f, Length);
        int i = 0;
        while (i + 2 < _passed.Length && distance > _passed[i + 1])
        {
            i++;
        }

        return i;
    }
}
