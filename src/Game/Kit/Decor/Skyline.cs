using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Kit.Decor;

/// <summary>The town at dusk as cut paper: rows of shop houses, lit windows, wires. It stands behind the title and where there is no world yet.</summary>
public sealed class Skyline : Graphic
{
    private const int Rows = 3;
    private const float WireSag = 46f;

    public Color Sky { get; set; } = Color.Parse("43233F");

    public Color Horizon { get; set; } = Color.Parse("D8674A");

    public Color Near { get; set; } = Color.Parse("1B1220");

    /// <summary>What hangs behind the houses, printed in dots of the second colour; nothing while it is clear.</summary>
    public Color Sun { get; set; } = Palette.Yellow.WithAlpha(0f);

    public Color SunDots { get; set; } = Color.Parse("EF8F2E");

    /// <summary>Another number makes another street.</summary>
    public int Seed { get; set; } = 4;

    protected override void Draw(Painter painter)
    {
        Area area = Rectangle.Area;
        painter.Box(area, Sky, Horizon, Vector4.Zero);
        if (Sun.A > 0f)
        {
            float size = area.Height * 0.62f;
            var disc = new Area(area.Left + area.Width * 0.7f - size * 0.5f, area.Bottom + area.Height * 0.27f, size, size);
            painter.Box(disc, Sun, size * 0.5f);
            painter.Dots(disc, SunDots, 30f, new Vector2(0f, 1f), size * 0.5f);
        }

        for (int row = 0; row < Rows; row++)
        {
            DrawRow(painter, area, row);
        }

        painter.Box(area with { Height = area.Height * 0.34f }, Near.WithAlpha(0f), Near, Vector4.Zero);
    }

    private void DrawRow(Painter painter, Area area, int row)
    {
        float share = (row + 1f) / Rows;
        Color wall = Color.Lerp(Horizon, Near, 0.18f + 0.66f * share);
        Color light = Color.Lerp(Palette.Yellow, wall, 0.25f + 0.2f * row);
        float ground = area.Bottom + area.Height * (0.30f - 0.16f * row);
        float scale = 0.55f + 0.32f * row;
        uint roof = painter.Pack(Color.Lerp(wall, Near, 0.25f));
        Span<Point> gable = stackalloc Point[3];
        Vector2 lastPole = default;
        int house = 0;
        for (float x = area.Left - 60f * scale; x < area.Right; house++)
        {
            float width = (130f + 90f * Pick(row, house, 1)) * scale;
            float height = (150f + 170f * Pick(row, house, 2)) * scale;
            var body = new Area(x, area.Bottom, width - 4f * scale, ground + height - area.Bottom);
            Color haze = Color.Lerp(wall, Horizon, 0.22f);
            painter.Box(body, wall, haze, Vector4.Zero);
            if (Pick(row, house, 3) > 0.45f)
            {
                gable[0] = new Point(new Vector2(x - 12f * scale, body.Top), roof);
                gable[1] = new Point(new Vector2(x + width * 0.5f, body.Top + 52f * scale), roof);
                gable[2] = new Point(new Vector2(x + width + 8f * scale, body.Top), roof);
                painter.Triangles(gable);
            }
            else
            {
                painter.Box(new Area(x - 5f * scale, body.Top - 8f * scale, width + 6f * scale, 14f * scale), Color.Lerp(wall, Near, 0.25f));
            }

            for (int i = 0; i < 6; i++)
            {
                if (Pick(row, house, 10 + i) > 0.62f)
                {
                    float left = x + (0.14f + 0.28f * (i % 3)) * width;
                    float bottom = ground + height * (0.66f - 0.36f * (i / 3));
                    painter.Box(new Area(left, bottom, 22f * scale, 30f * scale), light, Color.Lerp(light, wall, 0.4f), Vector4.Zero);
                }
            }

            if (house % 3 == 1)
            {
                var pole = new Vector2(x, body.Top + 70f * scale);
                painter.Box(new Area(pole.X - 3f * scale, area.Bottom, 6f * scale, pole.Y + 14f * scale - area.Bottom), Near);
                painter.Box(new Area(pole.X - 26f * scale, pole.Y - 4f * scale, 52f * scale, 5f * scale), Near);
                if (lastPole != default)
                {
                    DrawWire(painter, lastPole, pole, scale);
                    DrawWire(painter, lastPole + new Vector2(18f * scale, 4f), pole + new Vector2(18f * scale, 4f), scale * 1.25f);
                }

                lastPole = pole;
            }

            x += width;
        }
    }

    /// <summary>A hanging wire as thin triangles.</summary>
    private void DrawWire(Painter painter, Vector2 from, Vector2 to, float scale)
    {
        const int pieces = 14;
        Span<Point> points = stackalloc Point[pieces * 6];
        uint color = painter.Pack(Near);
        float half = 1.1f * scale;
        for (int i = 0; i < pieces; i++)
        {
            Vector2 a = At(i / (float)pieces);
            Vector2 b = At((i + 1f) / pieces);
            var up = new Vector2(0f, half);
            points[i * 6] = new Point(a - up, color);
            points[i * 6 + 1] = new Point(a + up, color);
            points[i * 6 + 2] = new Point(b + up, color);
            points[i * 6 + 3] = new Point(a - up, color);
            points[i * 6 + 4] = new Point(b + up, color);
            points[i * 6 + 5] = new Point(b - up, color);
        }

        painter.Triangles(points);

        Vector2 At(float t) => Vector2.Lerp(from, to, t) - new Vector2(0f, WireSag * scale * 4f * t * (1f - t));
    }

    /// <summary>The same number for the same house, 0 to 1.</summary>
    private float Pick(int row, int house, int what)
    {
        uint hash = (uint)(Seed * 7919 + row * 104729 + house * 1299709 + what * 15485863);
        hash ^= hash >> 15;
        hash *= 0x2C1B3C6D;
        hash ^= hash >> 12;
        hash *= 0x297A2D39;
        hash ^= hash >> 15;
        return (hash & 0xFFFF) / 65536f;
    }
}
