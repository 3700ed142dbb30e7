/*
 * Holds a fixed set of line drawings, made once when the class is first used. A drawing is a list
 * of strokes and a stroke a row of points to be joined, with y pointing up; a closed shape repeats
 * its first point. One method composes each drawing from points written out and from Box and Ring,
 * which work out theirs, Ring by way of At.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>What children draw on the road, each drawing as strokes in metres around its middle.</summary>
internal static class Chalk
{
    /// <summary>
    /// The arrays are shared by whoever reads them, so a change to a point would stay for the rest
    /// of the run.
    /// </summary>
    public static readonly Vector2[][][] Drawings = [Hopscotch(), Fish(), Sun(), Boat(), Kite(), Flower(), House(), Cat()];

    private static Vector2[][] Hopscotch()
    {
        const float Side = 0.46f;
        List<Vector2[]> strokes = [];
        float y = -1.5f;
        // Each number is how many squares lie side by side in that row. Six rows of 0.46 m lead
        // from -1.5 to 1.26, where the half circle closes the court.
        foreach (int wide in (ReadOnlySpan<int>)[1, 1, 2, 1, 2, 1])
        {
            strokes.Add(Box(-Side * wide / 2f, y, Side * wide, Side));
            if (wide == 2)
            {
                // A double row is one wide box, parted by this line.
                strokes.Add([new(0f, y), new(0f, y + Side)]);
            }

            y += Side;
        }

        strokes.Add(Ring(new(0f, y), Side, Side * 0.8f, 0f, 180f));
        return [.. strokes];
    }

    /// <summary>
    /// The body stays open between 340 and 20 degrees. Its ends, at about (0.8, 0.14) and (0.8,
    /// -0.14), are where the tail begins and ends.
    /// </summary>
    private static Vector2[][] Fish() =>
    [
        Ring(Vector2.Zero, 0.85f, 0.42f, 20f, 340f), [new(0.8f, 0.14f), new(1.25f, 0.42f), new(1.12f, 0f), new(1.25f, -0.42f), new(0.8f, -0.14f)], Ring(new(-0.5f, 0.1f), 0.07f, 0.07f),
        Ring(new(-0.45f, 0f), 0.3f, 0.36f, -60f, 60f), Ring(new(0.1f, 0f), 0.16f, 0.2f, -70f, 70f), Ring(new(0.38f, 0f), 0.14f, 0.16f, -70f, 70f), Ring(new(-1.15f, 0.35f), 0.08f, 0.08f), Ring(new(-1.3f, 0.65f), 0.12f, 0.12f),
    ];

    /// <summary>
    /// The arc from 200 to 340 degrees is the lower part of a ring, a smile. Ten rays start 0.14 m
    /// outside the face and are long and short in turn.
    /// </summary>
    private static Vector2[][] Sun() =>
    [
        Ring(Vector2.Zero, 0.5f, 0.5f), Ring(new(-0.17f, 0.12f), 0.05f, 0.07f), Ring(new(0.17f, 0.12f), 0.05f, 0.07f), Ring(new(0f, -0.02f), 0.26f, 0.24f, 200f, 340f),
        .. Enumerable.Range(0, 10).Select(static i => (Vector2[])[At(i * 36f, 0.64f), At(i * 36f, i % 2 == 0 ? 1.05f : 0.88f)]),
    ];

    /// <summary>
    /// The five lower half circles are 0.5 m wide and 0.5 m apart, so they join into one line of
    /// waves.
    /// </summary>
    private static Vector2[][] Boat() =>
    [
        [new(-1f, -0.15f), new(-0.65f, -0.6f), new(0.65f, -0.6f), new(1f, -0.15f), new(-1f, -0.15f)], [new(0f, -0.15f), new(0f, 1.15f), new(0.8f, 0.05f), new(0f, 0.05f)], [new(-0.1f, 0.95f), new(-0.6f, 0.05f), new(-0.1f, 0.05f)],
        .. Enumerable.Range(0, 5).Select(static i => Ring(new(-1f + i * 0.5f, -0.72f), 0.25f, 0.13f, 180f, 360f)),
    ];

    private static Vector2[][] Kite() =>
    [
        [new(0f, 1.1f), new(0.55f, 0.45f), new(0f, -0.35f), new(-0.55f, 0.45f), new(0f, 1.1f)], [new(0f, 1.1f), new(0f, -0.35f)], [new(-0.55f, 0.45f), new(0.55f, 0.45f)],
        [new(0f, -0.35f), new(0.2f, -0.6f), new(-0.1f, -0.85f), new(0.2f, -1.1f), new(0f, -1.35f)], [new(0.02f, -0.5f), new(0.36f, -0.62f), new(0.3f, -0.46f), new(0.02f, -0.62f)], [new(-0.1f, -0.95f), new(0.2f, -1.02f), new(0.16f, -0.86f), new(-0.1f, -1.06f)],
    ];

    /// <summary>
    /// Six petals of 0.21 m sit 0.42 m from the middle and 60 degrees apart, which makes neighbours
    /// just touch.
    /// </summary>
    private static Vector2[][] Flower() =>
    [
        Ring(new(0f, 0.5f), 0.2f, 0.2f), .. Enumerable.Range(0, 6).Select(static i => Ring(new Vector2(0f, 0.5f) + At(i * 60f, 0.42f), 0.21f, 0.21f)),
        [new(0f, -0.14f), new(0.06f, -0.6f), new(0f, -1.1f)], Ring(new(0.3f, -0.62f), 0.25f, 0.12f), Ring(new(-0.25f, -0.82f), 0.25f, 0.12f),
    ];

    /// <summary>
    /// The chimney is left open below: its feet at (0.45, 0.62) and (0.65, 0.46) end on the slope
    /// of the roof.
    /// </summary>
    private static Vector2[][] House() =>
    [
        Box(-0.7f, -0.7f, 1.4f, 0.95f), [new(-0.9f, 0.25f), new(0f, 1f), new(0.9f, 0.25f), new(-0.9f, 0.25f)], Box(-0.5f, -0.7f, 0.36f, 0.62f), Box(0.12f, -0.35f, 0.4f, 0.36f), [new(0.32f, -0.35f), new(0.32f, 0.01f)],
        [new(0.45f, 0.62f), new(0.45f, 1.05f), new(0.65f, 1.05f), new(0.65f, 0.46f)], Ring(new(0.75f, 1.25f), 0.12f, 0.09f), Ring(new(1f, 1.45f), 0.17f, 0.12f),
    ];

    private static Vector2[][] Cat() =>
    [
        Ring(new(0f, -0.45f), 0.5f, 0.62f), Ring(new(0f, 0.4f), 0.36f, 0.32f), [new(-0.34f, 0.5f), new(-0.3f, 0.95f), new(-0.08f, 0.71f)], [new(0.34f, 0.5f), new(0.3f, 0.95f), new(0.08f, 0.71f)],
        Ring(new(-0.13f, 0.45f), 0.04f, 0.06f), Ring(new(0.13f, 0.45f), 0.04f, 0.06f), [new(-0.16f, 0.3f), new(-0.6f, 0.36f)], [new(0.16f, 0.3f), new(0.6f, 0.36f)], [new(0.46f, -0.7f), new(0.85f, -0.7f), new(0.98f, -0.35f), new(0.8f, -0.1f)],
    ];

    /// <summary>
    /// Starts at the lower left and returns there, so four sides take five points.
    /// </summary>
    private static Vector2[] Box(float x, float y, float wide, float high) => [new(x, y), new(x + wide, y), new(x + wide, y + high), new(x, y + high), new(x, y)];

    /// <summary>
    /// Gives an arc of an ellipse, with wide and high as radii; degrees count from the right and
    /// upwards.
    /// </summary>
    private static Vector2[] Ring(Vector2 middle, float wide, float high, float from = 0f, float to = 360f)
    {
        // A full ring has 16 pieces if it is wider than 0.3 m in radius, otherwise 8, and an arc
        // its share of them. The smile of the sun would get 3 and is raised to 4, so that it still
        // looks round.
        int pieces = Math.Max(4, (int)((to - from) / 360f * (wide > 0.3f ? 16f : 8f)));
        // There is one point more than pieces, since both ends belong to the arc.
        return [.. Enumerable.Range(0, pieces + 1).Select(i => middle + At(from + (to - from) * i / pieces, 1f) * new Vector2(wide, high))];
    }

    private static Vector2 At(float degrees, float away)
    {
        (float sin, float cos) = MathF.SinCos(degrees * MathF.PI / 180f);
        return new Vector2(cos, sin) * away;
    }
}
