using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>An upright rectangle in interface units; y grows upwards.</summary>
public readonly record struct Area(float Left, float Bottom, float Width, float Height)
{
    public float Right => Left + Width;

    public float Top => Bottom + Height;

    public Vector2 Center => new(Left + Width * 0.5f, Bottom + Height * 0.5f);

    public Vector2 Size => new(Width, Height);

    public static Area Between(Vector2 a, Vector2 b)
    {
        Vector2 least = Vector2.Min(a, b);
        Vector2 size = Vector2.Abs(b - a);
        return new Area(least.X, least.Y, size.X, size.Y);
    }

    public bool Contains(Vector2 point) => point.X >= Left && point.X < Right && point.Y >= Bottom && point.Y < Top;

    public bool Overlaps(Area other) => Left < other.Right && other.Left < Right && Bottom < other.Top && other.Bottom < Top;

    /// <summary>What both have in common; without size where they don't meet.</summary>
    public Area Common(Area other)
    {
        float left = MathF.Max(Left, other.Left);
        float bottom = MathF.Max(Bottom, other.Bottom);
        return new Area(left, bottom, MathF.Max(0f, MathF.Min(Right, other.Right) - left), MathF.Max(0f, MathF.Min(Top, other.Top) - bottom));
    }

    /// <summary>The smallest that both lie in.</summary>
    public Area With(Area other) => Between(Vector2.Min(new Vector2(Left, Bottom), new Vector2(other.Left, other.Bottom)), Vector2.Max(new Vector2(Right, Top), new Vector2(other.Right, other.Top)));

    public Area Grow(float by) => new(Left - by, Bottom - by, Width + 2f * by, Height + 2f * by);

    /// <summary>The part that is left after taking away from each side.</summary>
    public Area Inside(Edges edges) =>
        new(Left + edges.Left, Bottom + edges.Bottom, Width - edges.Left - edges.Right, Height - edges.Bottom - edges.Top);
}
