/*
 * Holds bounds as two corners and grows, tests and transforms them by value. Bounds are gathered
 * by starting from Empty and taking minima and maxima part by part, so the order of points does
 * not matter. Transformed alone asks IsEmpty first.
 */
using System.Numerics;

namespace Corvane.Engine;

/// <summary>A box along the axes.</summary>
public readonly record struct Box(Vector3 Min, Vector3 Max)
{
    /// <summary>A box that holds nothing; growing it by points gives their bounds.</summary>
    public static readonly Box Empty = new(new Vector3(float.PositiveInfinity), new Vector3(float.NegativeInfinity));

    public Vector3 Center => (Min + Max) * 0.5f;

    public Vector3 Size => Max - Min;

    /// <summary>
    /// Only X is compared, which is enough for Empty; a flat box with equal ends is not empty.
    /// </summary>
    public bool IsEmpty => Min.X > Max.X;

    public static Box Around(Vector3 center, Vector3 size) => new(center - size * 0.5f, center + size * 0.5f);

    public static Box Of(ReadOnlySpan<Vector3> points)
    {
        Box box = Empty;
        foreach (Vector3 point in points)
        {
            box = box.Grown(point);
        }

        return box;
    }

    public Box Grown(Vector3 point) => new(Vector3.Min(Min, point), Vector3.Max(Max, point));

    public Box Grown(Box other) => new(Vector3.Min(Min, other.Min), Vector3.Max(Max, other.Max));

    public Box Grown(float by) => new(Min - new Vector3(by), Max + new Vector3(by));

    public bool Contains(Vector3 p) =>
        p.X >= Min.X && p.Y >= Min.Y && p.Z >= Min.Z && p.X <= Max.X && p.Y <= Max.Y && p.Z <= Max.Z;

    /// <summary>
    /// Ends are included, so boxes that merely touch overlap.
    /// </summary>
    public bool Overlaps(Box other) =>
        Min.X <= other.Max.X && Max.X >= other.Min.X && Min.Y <= other.Max.Y && Max.Y >= other.Min.Y && Min.Z <= other.Max.Z && Max.Z >= other.Min.Z;

    public Vector3 ClosestPoint(Vector3 p) => Vector3.Clamp(p, Min, Max);

    /// <summary>The bounds of this box after a transformation.</summary>
    public Box Transformed(in Matrix4x4 matrix)
    {
        // The centre of Empty is infinity minus infinity, which is NaN and would spoil the result.
        if (IsEmpty)
        {
            return this;
        }

        Vector3 center = Vector3.Transform(Center, matrix);
        Vector3 half = Size * 0.5f;
        // Absolute values add up the farthest reach per axis without visiting eight corners: half
        // sizes (1, 2, 3) after a quarter turn about Y give (3, 2, 1).
        Vector3 extent = new(
            MathF.Abs(matrix.M11) * half.X + MathF.Abs(matrix.M21) * half.Y + MathF.Abs(matrix.M31) * half.Z,
            MathF.Abs(matrix.M12) * half.X + MathF.Abs(matrix.M22) * half.Y + MathF.Abs(matrix.M32) * half.Z,
            MathF.Abs(matrix.M13) * half.X + MathF.Abs(matrix.M23) * half.Y + MathF.Abs(matrix.M33) * half.Z);
        return new Box(center - extent, center + extent);
    }
}
