using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Songs;

/// <summary>Round things that lie on the carpet: seen from above at a slant they are flat.</summary>
internal static class RoundThings
{
    /// <summary>How high they are, as a share of their width.</summary>
    public const float Flatness = 0.62f;

    private const int Sides = 16;

    public static void Disc(Painter painter, Vector2 middle, float radius, Color color) => Star(painter, middle, radius, 1f, Sides, color);

    /// <param name="depth">Where its inner corners are, as a share of the radius.</param>
    public static void Star(Painter painter, Vector2 middle, float radius, float depth, int spikes, Color color)
    {
        Span<Point> points = stackalloc Point[spikes * 6];
        uint ink = painter.Pack(color);
        for (int i = 0; i < spikes * 2; i++)
        {
            points[i * 3] = new Point(middle, ink);
            points[i * 3 + 1] = new Point(middle + Corner(i), ink);
            points[i * 3 + 2] = new Point(middle + Corner(i + 1), ink);
        }

        painter.Triangles(points);

        Vector2 Corner(int index)
        {
            (float sine, float cosine) = MathF.SinCos(index * MathF.PI / spikes);
            return new Vector2(sine, cosine * Flatness) * (index % 2 == 0 ? radius : radius * depth);
        }
    }
}
