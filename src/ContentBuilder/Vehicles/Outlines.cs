/*
 * Smooths curves and cuts flat outlines into triangles. Refine inserts points by a Catmull-Rom
 * spline, worked out separately for each number of a point. Fill tests corners with IsEar, which
 * asks Side where points lie, and yields indices into the outline as they are asked for, so the
 * outline must stay unchanged until the last is read.
 */
using System.Numerics;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>Curves through points, and what lies within them.</summary>
internal static class Outlines
{
    /// <summary>Puts points between those of a curve that passes through all of them.</summary>
    public static List<float[]> Refine(IReadOnlyList<float[]> points, int between, bool isClosed = false)
    {
        if (between <= 0 || points.Count < 3)
        {
            return [.. points];
        }

        List<float[]> line = [];
        int count = points.Count, last = isClosed ? count : count - 1;
        for (int i = 0; i < last; i++)
        {
            float[] a = At(i - 1), b = At(i), c = At(i + 1), d = At(i + 2);
            for (int step = 0; step <= between; step++)
            {
                // t stays below 1, because t = 1 is the next point, which the next round adds at
                // step 0. Four points with 2 between give 3 * 3 + 1 = 10 if open and 12 if closed.
                float t = step / (between + 1f);
                line.Add([.. b.Select((value, k) => 0.5f * (2f * value + (c[k] - a[k]) * t + (2f * a[k] - 5f * value + 4f * c[k] - d[k]) * t * t + (3f * value - a[k] - 3f * c[k] + d[k]) * t * t * t))]);
            }
        }

        if (!isClosed)
        {
            line.Add(points[^1]);
        }

        return line;

        float[] At(int i) => isClosed ? points[(i + count) % count] : points[Math.Clamp(i, 0, count - 1)];
    }

    /// <summary>Cuts an outline that runs counter-clockwise into triangles, ear by ear.</summary>
    public static IEnumerable<(int A, int B, int C)> Fill(Vector2[] outline)
    {
        List<int> left = [.. Enumerable.Range(0, outline.Length)];
        while (left.Count > 3)
        {
            int ear = left.FindIndex(corner => IsEar(outline, left, left.IndexOf(corner)));
            // If no ear is found, FindIndex gives -1 and corner 0 is cut instead, so the loop
            // still ends.
            ear = Math.Max(ear, 0);
            yield return Cut(left, ear);
            left.RemoveAt(ear);
        }

        yield return (left[0], left[1], left[2]);
    }

    private static (int A, int B, int C) Cut(List<int> left, int ear) => (left[(ear + left.Count - 1) % left.Count], left[ear], left[(ear + 1) % left.Count]);

    private static bool IsEar(Vector2[] outline, List<int> left, int ear)
    {
        (int ia, int ib, int ic) = Cut(left, ear);
        (Vector2 a, Vector2 b, Vector2 c) = (outline[ia], outline[ib], outline[ic]);
        // A positive Side means a left turn. Another corner right on the triangle's edge gives 0
        // and blocks the ear.
        return Side(a, b, c) > 0f && left.TrueForAll(other => other == ia || other == ib || other == ic
            || Side(a, b, outline[other]) < 0f || Side(b, c, outline[other]) < 0f || Side(c, a, outline[other]) < 0f);
    }

    private static float Side(Vector2 a, Vector2 b, Vector2 p) => (b.X - a.X) * (p.Y - a.Y) - (b.Y - a.Y) * (p.X - a.X);
}
