/*
 * Draws repeatable pseudo-random numbers from one 64-bit state, which Seed sets and Next advances.
 * Numbers, picks, points and shuffles all come down to Next, so the order and count of calls
 * decide what later calls return. Noise stands apart: it is static, hashes grid corners and leaves
 * the state alone.
 */
using System.Numerics;

namespace Corvane.Engine;

/// <summary>A source of chance that gives the same series for the same seed.</summary>
public sealed class Chance
{
    private ulong _state;

    public Chance(ulong seed) => Seed(seed);

    public void Seed(ulong seed)
    {
        _state = seed * 6364136223846793005UL + 1442695040888963407UL;
        Next();
    }

    /// <summary>0 up to, never reaching, 1.</summary>
    public float Value => (Next() >> 8) * (1f / (1 << 24));

    public float Between(float from, float to) => from + (to - from) * Value;

    /// <summary>A whole number from <paramref name="from"/> up to, without, <paramref name="to"/>.</summary>
    public int Whole(int from, int to) => to <= from ? from : from + (int)(((ulong)Next() * (ulong)((long)to - from)) >> 32);

    /// <summary>A whole number, both ends included.</summary>
    public int WholeThrough(int from, int through) => Whole(from, through + 1);

    /// <summary>
    /// Value stays below 1, so a share of 1 always happens and 0 never does.
    /// </summary>
    public bool Happens(float share) => Value < share;

    /// <summary>
    /// The list needs at least one item: for an empty one Whole returns 0, which is no valid index.
    /// </summary>
    public T Pick<T>(IReadOnlyList<T> list) => list[Whole(0, list.Count)];

    public Vector2 InDisc()
    {
        float angle = Value * MathF.Tau;
        // The root spreads points evenly by area: a Value of 0.25 gives radius 0.5, which encloses
        // a quarter of the disc.
        float radius = MathF.Sqrt(Value);
        return new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * radius;
    }

    public Vector3 OnSphere()
    {
        // Equal slices of height cover equal areas of a sphere, so an even height gives an even
        // spread.
        float y = Between(-1f, 1f);
        float angle = Value * MathF.Tau;
        float level = MathF.Sqrt(Math.Max(0f, 1f - y * y));
        return new Vector3(level * MathF.Cos(angle), y, level * MathF.Sin(angle));
    }

    public void Shuffle<T>(IList<T> list)
    {
        for (int i = list.Count - 1; i > 0; i--)
        {
            // With i itself included an item may stay put, which every order needs to be possible.
            int other = Whole(0, i + 1);
            (list[i], list[other]) = (list[other], list[i]);
        }
    }

    /// <summary>Smooth noise over the plane, 0 to 1, the same for everybody.</summary>
    public static float Noise(float x, float y)
    {
        // Floor keeps negative places right: -0.25 lies in cell -1 with u = 0.75.
        float cellX = MathF.Floor(x);
        float cellY = MathF.Floor(y);
        float u = x - cellX;
        float v = y - cellY;
        // Flat at 0 and 1, so neighbouring cells join without a crease.
        u = u * u * u * (u * (u * 6f - 15f) + 10f);
        v = v * v * v * (v * (v * 6f - 15f) + 10f);
        int ix = (int)cellX;
        int iy = (int)cellY;
        float fx = x - cellX;
        float fy = y - cellY;
        float top = Mix(Slope(ix, iy, fx, fy), Slope(ix + 1, iy, fx - 1f, fy), u);
        float bottom = Mix(Slope(ix, iy + 1, fx, fy - 1f), Slope(ix + 1, iy + 1, fx - 1f, fy - 1f), u);
        // At whole coordinates the mix is 0, which gives 0.5.
        return Maths.Clamp01(0.5f + 0.7f * Mix(top, bottom, v));
    }

    private static float Mix(float a, float b, float t) => a + (b - a) * t;

    private static float Slope(int x, int y, float dx, float dy)
    {
        uint hash = (uint)x * 0x9E3779B1u ^ (uint)y * 0x85EBCA77u;
        hash ^= hash >> 15;
        hash *= 0x2C1B3C6Du;
        hash ^= hash >> 12;
        float angle = hash * (MathF.Tau / uint.MaxValue);
        return MathF.Cos(angle) * dx + MathF.Sin(angle) * dy;
    }

    private uint Next()
    {
        ulong old = _state;
        _state = old * 6364136223846793005UL + 1442695040888963407UL;
        // The result comes from the state before the step; its top five bits choose the rotation,
        // 0 to 31.
        uint mixed = (uint)(((old >> 18) ^ old) >> 27);
        return BitOperations.RotateRight(mixed, (int)(old >> 59));
    }
}
