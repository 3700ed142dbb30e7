using System.Numerics;

namespace Corvane.ContentBuilder.Town;

/// <summary>A number for every metre of the ground, smooth in between: a height, or the distance to an edge.</summary>
public sealed class Field(int left, int bottom, int width, int depth)
{
    public readonly float[] Values = new float[width * depth];

    /// <summary>The first column's x and the first row's z.</summary>
    public int Left { get; } = left;

    public int Bottom { get; } = bottom;

    public int Width { get; } = width;

    public int Depth { get; } = depth;

    public ref float this[int x, int z] => ref Values[(Math.Clamp(z, Bottom, Bottom + Depth - 1) - Bottom) * Width + Math.Clamp(x, Left, Left + Width - 1) - Left];

    public void Fill(Func<Vector2, float> value) => Parallel.For(0, Depth, row =>
    {
        for (int column = 0; column < Width; column++)
        {
            Values[row * Width + column] = value(new Vector2(Left + column, Bottom + row));
        }
    });

    public float Sample(float x, float z)
    {
        x = Math.Clamp(x - Left, 0f, Width - 1.001f);
        z = Math.Clamp(z - Bottom, 0f, Depth - 1.001f);
        int column = (int)x, row = (int)z;
        float u = x - column, v = z - row;
        int at = row * Width + column;
        float low = Values[at] + (Values[at + 1] - Values[at]) * u;
        float high = Values[at + Width] + (Values[at + Width + 1] - Values[at + Width]) * u;
        return low + (high - low) * v;
    }

    public float Sample(Vector2 at) => Sample(at.X, at.Y);

    /// <summary>The upward direction of the surface, when the field holds heights.</summary>
    public Vector3 Normal(float x, float z)
    {
        const float Reach = 0.6f;
        return Vector3.Normalize(new Vector3(Sample(x - Reach, z) - Sample(x + Reach, z), 2f * Reach, Sample(x, z - Reach) - Sample(x, z + Reach)));
    }
}
