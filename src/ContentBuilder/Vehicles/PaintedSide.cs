using System.Numerics;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Vehicles;

/// <summary>A flat piece of a vehicle's side on which things are painted one above the other, in metres from the middle of its lower edge, as somebody sees them who stands before it.</summary>
internal sealed class PaintedSide
{
    private const float Layer = 0.0025f;

    private readonly SolidBuilder _solids;
    private readonly Vector3 _lowLeft, _lowRight, _highRight, _highLeft, _away;

    public PaintedSide(SolidBuilder solids, Vector3 lowLeft, Vector3 lowRight, Vector3 highRight, Vector3 highLeft)
    {
        (_solids, _lowLeft, _lowRight, _highRight, _highLeft) = (solids, lowLeft, lowRight, highRight, highLeft);
        _away = Maths.Normalize(Vector3.Cross(highLeft - lowLeft, lowRight - lowLeft)) * Layer;
        Wide = (lowRight - lowLeft).Length();
        High = (highLeft - lowLeft).Length();
    }

    public float Wide { get; }

    public float High { get; }

    /// <summary>How much of it shines in the evening.</summary>
    public float Glow { get; init; }

    /// <summary>What everything is mixed with that lies behind glass.</summary>
    public Color Air { get; init; }

    public float AirShare { get; init; }

    /// <summary>Whether it is drawn with as few corners as it takes.</summary>
    public bool IsCoarse { get; init; }

    /// <summary>Without dents, in either direction. Whatever would reach over the edge ends there.</summary>
    public void Shape(int layer, Color color, bool isShiny, params ReadOnlySpan<Vector2> outline)
    {
        float area = 0f;
        for (int i = 0; i < outline.Length; i++)
        {
            (Vector2 a, Vector2 b) = (outline[i], outline[(i + 1) % outline.Length]);
            area += a.X * b.Y - b.X * a.Y;
        }

        _solids.Paint = new VehiclePaint(Color.Lerp(color, Air, AirShare), isShiny, Glow);
        for (int i = 1; i + 1 < outline.Length; i++)
        {
            _solids.Triangle(At(outline[0], layer), At(outline[area < 0f ? i + 1 : i], layer), At(outline[area < 0f ? i : i + 1], layer));
        }

        _solids.Leave();
    }

    public void Box(int layer, string color, float left, float low, float right, float high) =>
        Shape(layer, Color.Parse(color), false, new(left, low), new(right, low), new(right, high), new(left, high));

    /// <summary>A box with round corners.</summary>
    public void Rounded(int layer, string color, float left, float low, float right, float high, float radius, bool isShiny = false)
    {
        int steps = IsCoarse ? 1 : 3;
        Span<Vector2> outline = stackalloc Vector2[4 * (steps + 1)];
        for (int corner = 0, at = 0; corner < 4; corner++)
        {
            var middle = new Vector2(corner is 0 or 3 ? right - radius : left + radius, corner < 2 ? high - radius : low + radius);
            for (int step = 0; step <= steps; step++)
            {
                (float sine, float cosine) = MathF.SinCos((corner + step / (float)steps) * MathF.PI / 2f);
                outline[at++] = middle + new Vector2(cosine, sine) * radius;
            }
        }

        Shape(layer, Color.Parse(color), isShiny, outline);
    }

    public void Oval(int layer, string color, float x, float y, float wide, float high, float from = 0f, float to = 1f)
    {
        int corners = IsCoarse ? 6 : wide > 0.1f ? 18 : wide > 0.03f ? 12 : 7;
        Span<Vector2> outline = stackalloc Vector2[corners];
        for (int i = 0; i < corners; i++)
        {
            (float sine, float cosine) = MathF.SinCos((from + (to - from) * i / (to - from < 1f ? corners - 1f : corners)) * MathF.Tau);
            outline[i] = new Vector2(x + cosine * wide, y + sine * high);
        }

        Shape(layer, Color.Parse(color), false, outline);
    }

    /// <summary>A brush stroke from one point to another.</summary>
    public void Stroke(int layer, string color, Vector2 from, Vector2 to, float thick)
    {
        Vector2 along = Maths.Normalize(to - from) * (thick / 2f), side = new(-along.Y, along.X);
        Shape(layer, Color.Parse(color), false, from - side, to - side, to + side, from + side);
    }

    private Vector3 At(Vector2 at, int layer)
    {
        float u = Math.Clamp(at.X / Wide + 0.5f, 0f, 1f), v = Math.Clamp(at.Y / High, 0f, 1f);
        return Vector3.Lerp(Vector3.Lerp(_lowLeft, _lowRight, u), Vector3.Lerp(_highLeft, _highRight, u), v) + _away * layer;
    }
}
