using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>Triangles without pictures or bones: what the mesher makes and the simplifier reduces.</summary>
internal sealed record Surface(Vector3[] Points, int[] Triangles)
{
    /// <summary>Without the walls of hollows that nobody can look into, as between a shirt and the jacket over it.</summary>
    public Surface WithoutHollows()
    {
        int[] parents = [.. Enumerable.Range(0, Points.Length)];
        for (int t = 0; t < Triangles.Length; t += 3)
        {
            parents[Root(Triangles[t])] = Root(Triangles[t + 1]);
            parents[Root(Triangles[t + 1])] = Root(Triangles[t + 2]);
        }

        // Walls of a hollow look inward: as a solid it would have less than nothing in it.
        double[] volumes = new double[Points.Length];
        for (int t = 0; t < Triangles.Length; t += 3)
        {
            volumes[Root(Triangles[t])] -= Vector3.Dot(Points[Triangles[t]], Vector3.Cross(Points[Triangles[t + 1]], Points[Triangles[t + 2]]));
        }

        return this with { Triangles = [.. Enumerable.Range(0, Triangles.Length).Where(i => volumes[Root(Triangles[i - i % 3])] > 0d).Select(i => Triangles[i])] };

        int Root(int point)
        {
            while (parents[point] != point)
            {
                point = parents[point] = parents[parents[point]];
            }

            return point;
        }
    }

    /// <summary>The part where a measure is positive; triangles on its border are cut there.</summary>
    public Surface Where(Func<Vector3, float> measure)
    {
        float[] measures = [.. Points.Select(measure)];
        var points = new List<Vector3>(Points);
        var triangles = new List<int>(Triangles.Length);
        var cuts = new Dictionary<(int, int), int>();
        var kept = new List<int>(4);
        for (int t = 0; t < Triangles.Length; t += 3)
        {
            kept.Clear();
            for (int k = 0; k < 3; k++)
            {
                (int from, int to) = (Triangles[t + k], Triangles[t + (k + 1) % 3]);
                if (measures[from] > 0f)
                {
                    kept.Add(from);
                }

                if (measures[from] > 0f != measures[to] > 0f)
                {
                    kept.Add(Cut(Math.Min(from, to), Math.Max(from, to)));
                }
            }

            for (int k = 2; k < kept.Count; k++)
            {
                triangles.AddRange([kept[0], kept[k - 1], kept[k]]);
            }
        }

        return new Surface([.. points], [.. triangles]);

        int Cut(int a, int b)
        {
            if (!cuts.TryGetValue((a, b), out int number))
            {
                (Vector3 inside, Vector3 outside) = measures[a] > 0f ? (Points[a], Points[b]) : (Points[b], Points[a]);
                for (int i = 0; i < 10; i++)
                {
                    Vector3 middle = (inside + outside) / 2f;
                    (inside, outside) = measure(middle) > 0f ? (middle, outside) : (inside, middle);
                }

                cuts[(a, b)] = number = points.Count;
                points.Add(inside);
            }

            return number;
        }
    }
}
